import { isOwnerAdminRole } from '../../../common/people/roles'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { revokeLocalAdminSession } from '../till/single-device'
import type { UserRow } from './pin-hash'
import { refreshCurrentOperator, userById } from './view'

const noOwnerLeft =
  'A loja precisa de ao menos um proprietário ou administrador ativo e com PIN próprio. Nenhum cadastro foi alterado.'

/**
 * Every change of the people who work here runs in this, by whatever road it comes. One that would leave nobody to
 * administer the shop is undone: no one could give that right back. Whoever is at the till goes on as the record now
 * says, here and on the page, or back to the PIN screen.
 */
export function changePeople<Result>(change: () => Result, refusal: Error = new Error(noOwnerLeft)): Result {
  const result = state.db
    .transaction(() => {
      const done = change()
      if (!ownerRemains()) throw refusal
      return done
    })
    .immediate()
  const operator = state.currentOperator
  const row = userById(operator?.id)
  if (row?.active === 1 && !row.deleted_at) refreshCurrentOperator()
  else if (operator && !operator.maintenance)
    revokeLocalAdminSession('Este acesso foi removido pelo administrador no Host.')
  return result
}

/** One who can log in: a PIN that two people share lets in neither of them, and what is no digest lets in nobody. */
function ownerRemains(): boolean {
  return statement<Pick<UserRow, 'role'>>(
    state.db,
    `SELECT role FROM users WHERE active = 1 AND COALESCE(deleted_at, '') = '' AND length(pin_hash) = 64
     GROUP BY pin_hash HAVING COUNT(*) = 1`,
  )
    .all()
    .some(({ role }) => isOwnerAdminRole(role))
}
