import type { TeamMember } from '../../common/people/team-goals'
import { hostIdMap } from '../computer/host-ids'
import { deviceRoleState } from '../computer/role'
import type { users, vendors } from '../database/schema/shop'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { state } from '../frame/state'

export type VendorRow = RowOf<typeof vendors>
/** A vendor's own row still holds the goal that was kept there before goals had months. */
export type Member = TeamMember & { vendor?: VendorRow }

export const isTerminal = (): boolean => deviceRoleState().role === 'terminal'

/** Everybody who sells: the employees, then the vendors. */
export function teamMembers(): Member[] {
  const { db } = state
  type User = Pick<RowOf<typeof users>, 'id' | 'name' | 'username' | 'active'>
  const keyOf = vendorKeys()
  return [
    ...statement<User>(db, 'SELECT id, name, username, active FROM users ORDER BY id')
      .all()
      .map((user): Member => ({ key: `user:${user.username}`, ...user, kind: 'user' })),
    ...statement<VendorRow>(db, 'SELECT * FROM vendors ORDER BY id')
      .all()
      .map((vendor): Member => {
        const { id, name, active } = vendor
        return { key: keyOf(id), id, name, active, kind: 'vendor', vendor }
      }),
  ]
}

export const withoutVendorRow = ({ vendor: _, ...member }: Member): TeamMember => member

/** A terminal numbers its vendors itself. Goals and links name them by the Host's numbers. */
function vendorKeys(): (id: number) => string {
  if (!isTerminal()) return id => `vendor:${id}`
  const hostIds = new Map<number, string>()
  for (const [hostId, localId] of Object.entries(hostIdMap().vendors ?? {})) hostIds.set(Number(localId), hostId)
  return id => `vendor:${hostIds.get(id) ?? `local-${id}`}`
}
