/*
 * Applies the same status, tags or limit to a list of customers with a single UPDATE. Input is
 * first reduced to clean ids and to values in which null means "leave as it is"; COALESCE in the
 * statement then keeps the stored value for each null.
 */
import { numberOf, positive, textOf } from '../../../common/fields'
import { byRight, onHost } from '../../access/guards'
import { scheduleOperationalSync } from '../../changes/schedule'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'

type CustomerBulkUpdate = {
  ids?: unknown
  /** What is left out, or empty, stays as it is. Tags take the place of those that a customer has. */
  changes?: { active?: unknown; tags?: unknown; credit_limit?: unknown }
}

/**
 * Zero and false count as given, so a limit of 0 or a status of 0 gets through.
 */
const given = (value: unknown): boolean => value !== undefined && value !== null && value !== ''

/** Changes status, tags or limit of many customers at once. */
export const bulkUpdateCustomers = byRight(
  'customers',
  onHost('Os clientes', update),
  'Seu funcionário não tem permissão para alterar este cadastro.',
)

function update({ ids, changes }: CustomerBulkUpdate = {}): { ok: true; count: number } {
  // Ids that numberOf turns into 0 drop out and repeated ones count once: [0, 'x', 3, 3, 99]
  // becomes [3, 99].
  const chosen = [...new Set(Array.isArray(ids) ? ids.map(numberOf) : [])].filter(id => id !== 0)
  if (!chosen.length) throw new Error('Selecione ao menos um cliente.')
  const { active, tags, credit_limit } = changes ?? {}
  // What Number reads as 0 switches a customer off, the text '0' included; another given value
  // switches them on.
  const values = {
    active: given(active) ? (Number(active) === 0 ? 0 : 1) : null,
    tags: textOf(tags).slice(0, 250) || null,
    limit: given(credit_limit) ? positive(credit_limit) : null,
  }
  if (Object.values(values).every(value => value === null)) throw new Error('Escolha ao menos uma alteração.')

  const count = state.db.transaction(() => {
    // Counts the rows that were updated, so an id without a customer adds nothing. The ids travel
    // as one JSON parameter, whatever their number.
    const { changes: changed } = statement(
      state.db,
      `UPDATE customers SET active = COALESCE(@active, active), tags = COALESCE(@tags, tags),
         credit_limit = COALESCE(@limit, credit_limit), updated_at = @stamp
       WHERE id IN (SELECT value FROM json_each(@ids))`,
    ).run({ ...values, stamp: now(), ids: JSON.stringify(chosen) })
    audit(state.currentOperator?.id, 'customers.bulk_update', { ids: chosen, fields: Object.keys(changes ?? {}) })
    return changed
  })()
  scheduleOperationalSync('da edição em massa de clientes')
  return { ok: true, count }
}
