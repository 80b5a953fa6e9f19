import { textOf } from '../../../common/fields'
import { hostIdMap, saveHostIds } from '../../computer/host-ids'
import { users } from '../../database/schema/shop'
import { statement } from '../../database/statements'
import { differs, type StoredColumns, storedColumns } from '../../database/stored-columns'
import { insertRow, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'

/** One of the Host's people, PIN and rights included. */
export type HostOperator = { [column: string]: unknown }

export const hostOperatorId = (row: HostOperator): string => textOf(row.sourceMasterId ?? row.id)

type List = {
  /** Whoever isn't on it doesn't work here any more. */
  exact?: boolean
  /** Its numbers are those of the Host whose copy is here. */
  isNumbered?: boolean
}

/**
 * Takes over the Host's people. Local ids differ from the Host's, so a person is remembered by the Host's id, and found by
 * name at first. Part of the caller's transaction.
 */
export function replaceOperators(
  rows: readonly HostOperator[],
  { exact = true, isNumbered = true }: List = {},
): number {
  const known = isNumbered ? { ...hostIdMap().users } : {}
  const received: Record<string, number> = {}
  const present = new Set<number>()
  const listed = new Set(rows.map(hostOperatorId))
  // Whoever an exact list no longer names may be on it by another number.
  const taken = new Set(
    Object.entries(known)
      .filter(([hostId]) => !exact || listed.has(hostId))
      .map(([, id]) => id),
  )
  // Whoever left has given the login name back: it may be somebody else's in the same list.
  const left = (row: HostOperator) => row.active === 0 || row.active === false
  for (const row of [...rows.filter(left), ...rows.filter(row => !left(row))]) {
    if (!textOf(row.name)) continue
    const hostId = hostOperatorId(row)
    const id = storeOperator(row, existingId(known[hostId]) ?? sameOperator(row, taken))
    taken.add(id)
    present.add(id)
    if (hostId) received[hostId] = id
  }
  if (exact)
    statement(
      state.db,
      'UPDATE users SET active = 0 WHERE active <> 0 AND id NOT IN (SELECT value FROM json_each(?))',
    ).run(JSON.stringify([...present]))
  if (isNumbered) saveHostIds('users', exact ? received : { ...known, ...received })
  return present.size
}

/** Those who are no longer on the Host's list. Part of the caller's transaction. */
export function dismissOperators(hostIds: readonly string[]): void {
  const known = { ...hostIdMap().users }
  for (const hostId of hostIds) {
    const id = known[hostId]
    if (id) updateRow(state.db, users, id, { active: 0, updated_at: now() })
    delete known[hostId]
  }
  if (hostIds.length) saveHostIds('users', known)
}

const existingId = (id: number | undefined) =>
  statement<{ id: number }>(state.db, 'SELECT id FROM users WHERE id = ?').get(id ?? null)?.id

/** Nobody who stands for another of the Host's people. */
function sameOperator(row: HostOperator, taken: ReadonlySet<number>): number | undefined {
  const find = (condition: string, ...values: string[]) =>
    statement<{ id: number }>(state.db, `SELECT id FROM users WHERE ${condition} ORDER BY id`)
      .all(...values)
      .find(({ id }) => !taken.has(id))?.id
  const username = textOf(row.username)
  if (username) return find('username = ? COLLATE NOCASE', username)
  const email = textOf(row.email)
  return (
    (email && find('email = ? COLLATE NOCASE', email)) ||
    find('name = ? COLLATE NOCASE AND role = ? COLLATE NOCASE', textOf(row.name), textOf(row.role) || 'cashier')
  )
}

/** A field that the Host left out keeps its value or its default, and a person who is the same already isn't written. */
function storeOperator(row: HostOperator, id: number | undefined): number {
  const { db } = state
  const wanted = storedColumns(users, row)
  // Two people may have exchanged their login names at the Host.
  if (wanted.username !== undefined)
    statement(db, "UPDATE users SET username = username || '#' || id WHERE username = ? AND id <> ?").run(
      wanted.username,
      id ?? 0,
    )
  if (id) {
    const stored = statement<StoredColumns>(db, 'SELECT * FROM users WHERE id = ?').get(id)!
    if (differs(stored, wanted)) updateRow(db, users, id, wanted)
    return id
  }
  return insertRow(db, users, {
    username: `host-${hostOperatorId(row)}`,
    pin_hash: '',
    created_at: now(),
    updated_at: now(),
    ...wanted,
  })
}
