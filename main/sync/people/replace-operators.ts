import { textOf } from '../../../common/fields'
import { changePeople } from '../../access/operators/change-people'
import { hostIdMap, saveHostIds } from '../../computer/host-ids'
import { users } from '../../database/schema/shop'
import { statement } from '../../database/statements'
import { differs, type StoredColumns, storedColumns } from '../../database/stored-columns'
import { insertRow, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { Failure } from '../../frame/failure'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { revisionOf } from './master/contract'

/** One of the Host's people, PIN and rights included. */
export type HostOperator = { [column: string]: unknown }

export const hostOperatorId = (row: HostOperator): string => textOf(row.sourceMasterId ?? row.id)

/** The Host's people and PINs: every terminal holds exactly these. */
export type OperatorState = { ready?: unknown; revision?: unknown; operators?: unknown; operatorHash?: unknown }

export const operatorsOf = (state: OperatorState): HostOperator[] =>
  Array.isArray(state.operators) ? state.operators.filter(row => typeof row === 'object' && row !== null) : []

type OperatorsApplied = { ok: true; revision: number; operators: number; operatorHash: unknown }

/**
 * Replaces this computer's people by the Host's. A list that would lock everybody out is refused whole. One that comes by
 * itself doesn't say whose numbers it holds: after a change of Host the cloud still has the former one's for a while.
 */
export function applyAccountOperatorState(
  operatorState: OperatorState,
  isNumbered = getSetting('host_master_numbered_by') !== '' &&
    getSetting('host_master_numbered_by') === getSetting('host_device_id'),
): OperatorsApplied {
  const revision = revisionOf(operatorState.revision)
  const rows = operatorsOf(operatorState)
  if (operatorState.ready !== true || !revision || !rows.length)
    throw new Failure(
      'HOST_INITIAL_UPLOAD_PENDING',
      'O Host ainda não terminou o primeiro envio de funcionários e PINs. Abra o Host, conecte-o ao Cloud e aguarde a confirmação.',
    )

  const operators = changePeople(() => replaceOperators(rows, { isNumbered }), nobodyInCharge())

  setSetting('first_admin_pin_pending', '0')
  setSetting('first_admin_pin_provision_state', 'synced_account')
  setSetting('host_operators_ready', '1')
  setSetting('host_operators_revision', revision)
  setSetting('host_operators_synced_at', now())
  return { ok: true, revision, operators, operatorHash: operatorState.operatorHash }
}

const nobodyInCharge = () =>
  new Failure(
    'OPERATOR_RESPONSE_INVALID',
    'A lista de funcionários recebida do Cloud não tem um proprietário ou administrador ativo e com PIN próprio. Os acessos deste caixa continuam como estavam.',
  )

/** Takes over single changes of the Host's people. Null where there is no word of them. */
export function changeOperators(changed: unknown, removed: unknown): number | null {
  if (!Array.isArray(changed)) return null
  const rows = operatorsOf({ operators: changed })
  const gone = Array.isArray(removed) ? removed.map(textOf) : []
  if (!rows.length && !gone.length) return 0
  const operators = changePeople(() => {
    const count = replaceOperators(rows, { exact: false })
    dismissOperators(gone)
    return count
  }, nobodyInCharge())
  return operators
}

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
function replaceOperators(rows: readonly HostOperator[], { exact = true, isNumbered = true }: List = {}): number {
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
function dismissOperators(hostIds: readonly string[]): void {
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
