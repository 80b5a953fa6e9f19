/*
 * Turns an administrator's PIN into a permission to install once. Issuing checks the person and
 * keeps a grant under a random token; consuming takes the grant out and checks company, time and
 * role. The caller carries that grant to the launch, where the same three things are checked
 * again. Grants are held in memory, so they end with the program.
 */
import { randomUUID } from 'node:crypto'
import { isExactOwnerAdminRole } from '../../common/people/roles'
import { activeUsersByPin, type UserRow } from '../access/operators/pin-hash'
import { assertOperatorPinTenant } from '../database/companies/pin-company'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { tenantRequestContext } from '../frame/tenant-context'
import type { UpdateAuthorizationGrant } from './records'

type Person = Pick<UserRow, 'id' | 'role' | 'active'>
type Lookup = { byPin(pin: unknown): Person | undefined; byId(id: number): Person | undefined }

const grantMs = 10 * 60_000
const askAgain = 'Autorize a atualização com o PIN do administrador novamente.'

/**
 * Also narrows the type, so callers may read the person's id afterwards. Nobody found fails at the
 * first comparison, before the role is read.
 */
const mayUpdate = (person: Person | undefined): person is Person =>
  person?.active === 1 && isExactOwnerAdminRole(person.role.toLowerCase())

/** An installation closes the till, so each one needs an administrator's PIN: it becomes a token that works once. */
export function createUpdateAuthorization(identity: () => string, people: Lookup, clock = () => Date.now()) {
  // A grant leaves by being consumed or by forgetting them all; one that has merely expired stays
  // here until then, but no longer passes.
  const grants = new Map<string, UpdateAuthorizationGrant>()
  return {
    issue(pin: unknown): { token: string } {
      const person = people.byPin(pin)
      if (!mayUpdate(person))
        throw new Error('Somente o proprietário ou administrador pode atualizar o PDV. Informe o PIN administrativo.')
      const token = randomUUID()
      // Company and end are fixed now and frozen: a PIN typed at 12:00:00 serves until 12:10:00,
      // and only for the company open at that moment.
      grants.set(token, Object.freeze({ identity: identity(), userId: person.id, expires: clock() + grantMs }))
      return { token }
    },

    /** Whatever comes of it, the token is spent. */
    consume(token: unknown): UpdateAuthorizationGrant {
      const grant = grants.get(String(token ?? ''))
      // Deleting comes before the checks, so a token that fails one of them cannot be tried again.
      // A missing token is looked up as an empty text, which no random UUID equals.
      grants.delete(String(token ?? ''))
      if (!grant || grant.identity !== identity() || grant.expires < clock()) throw new Error(askAgain)
      // The grant holds only the person's id, so role and activity are read anew and a demotion
      // since the PIN counts.
      if (!mayUpdate(people.byId(grant.userId))) throw new Error('A autorização administrativa não está mais ativa.')
      return grant
    },

    forget: () => grants.clear(),
  }
}

/**
 * As text, two contexts compare by content; as objects they would differ at each call.
 */
const companyIdentity = () => JSON.stringify(tenantRequestContext())

const personById = (id: number): Person | undefined =>
  statement<Person>(state.db, "SELECT id, role, active FROM users WHERE id = ? AND COALESCE(deleted_at, '') = ''").get(
    id,
  )

export const updateAuthorization = createUpdateAuthorization(companyIdentity, {
  byPin(pin) {
    if (!state.databaseOpen) return undefined
    assertOperatorPinTenant()
    if (typeof pin !== 'string' || !/^\d{4,8}$/.test(pin)) return undefined
    const found = activeUsersByPin(pin)
    // A PIN shared by two people doesn't tell who typed it, so it counts as unknown.
    return found.length === 1 ? found[0] : undefined
  },
  byId(id) {
    if (!state.databaseOpen) return undefined
    assertOperatorPinTenant()
    return personById(id)
  },
})

export const forgetUpdateGrants = (): void => updateAuthorization.forget()

/** Stands directly before the launch: between PIN and launch lie a download, a backup and perhaps a change of company. */
export function assertUpdateLaunchAllowed(_targetVersion: string, grant: UpdateAuthorizationGrant | null): void {
  if (!grant || grant.identity !== companyIdentity() || grant.expires < Date.now()) throw new Error(askAgain)
  if (!state.databaseOpen || !mayUpdate(personById(grant.userId)))
    throw new Error('Somente o proprietário ou administrador pode atualizar o PDV.')
}
