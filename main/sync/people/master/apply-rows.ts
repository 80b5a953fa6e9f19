import { type Fields, textOf } from '../../../../common/fields'
import { isRecord } from '../../../../common/json'
import { type HostIdMap, HostIds, hostIdMap, hostIdOf, localIdOf } from '../../../computer/host-ids'
import type { Db } from '../../../database/connection'
import { inPieces, type Work } from '../../../database/in-pieces'
import type { RowOf, Table } from '../../../database/schema/table'
import { statement } from '../../../database/statements'
import { differs, type StoredColumns, storedColumns } from '../../../database/stored-columns'
import { insertRow, updateRow } from '../../../database/write-row'
import { now } from '../../../frame/clock'
import { messageOf } from '../../../frame/failure'
import { appendRuntimeLog } from '../../../frame/runtime-log'
import { state } from '../../../frame/state'
import { recognise } from './recognise'
import { retireMissing, type Taken } from './retire-rows'
import type { MasterKind } from './travel'

type AnyRow = Partial<RowOf<Table>>
type HostRow = { hostId: string; row: Fields }

/**
 * Takes over rows of one table, and answers how many. Only what differs is written. An exact list is all that the Host has:
 * what came from it and is missing there is retired.
 */
export function* applyHostMasterRows(kind: MasterKind, rows: unknown, exact: boolean, taken: Taken): Work<number> {
  if (!Array.isArray(rows) || (!rows.length && !exact)) return 0
  const { db } = state
  const { name } = kind.table
  const ids = new HostIds(name)
  const { received, wanted, purged } = yield* sorted(kind, rows)
  const stored = statement<StoredColumns>(db, `SELECT * FROM ${name} WHERE id = ?`)
  yield* inPieces(db, purged, hostId => {
    const before = stored.get(ids.get(hostId) ?? null)
    if (before) {
      kind.purge?.(Number(before.id))
      taken(before, {})
    }
    ids.forget(hostId)
  })

  const exists = statement<{ id: number }>(db, `SELECT id FROM ${name} WHERE id = ?`)
  const unknown = new Map<string, Fields>()
  for (const [index, { hostId, row }] of wanted.entries()) {
    if (index % pageRows === 0) yield
    const id = ids.get(hostId)
    if (id !== undefined && exists.get(id)) continue
    ids.forget(hostId)
    unknown.set(hostId, row)
  }
  if (unknown.size)
    // A Host that was put back from an older copy may know a record by another number than before.
    for (const [hostId, id] of yield* recognise(db, kind, unknown, yield* ids.records(exact ? received : undefined)))
      ids.set(hostId, id)

  const write = rowWriter(db, kind, ids, taken)
  let applied = 0
  yield* inPieces(db, wanted, row => {
    if (write(row)) applied++
  })
  if (kind.tree) yield* inPieces(db, wanted, row => placeUnderParent(db, kind.table.name, ids, row))
  if (exact) yield* retireMissing(db, kind, ids, received, taken)
  yield* ids.save()
  return applied
}

const pageRows = 1000

function* sorted(kind: MasterKind, rows: readonly unknown[]) {
  const received = new Set<string>()
  const wanted: HostRow[] = []
  const purged: string[] = []
  for (const [index, row] of rows.entries()) {
    if (index % pageRows === 0) yield
    const hostId = isRecord(row) ? hostIdOf(row) : ''
    if (!isRecord(row) || !hostId) continue
    received.add(hostId)
    if (row.purged === true && kind.purge) purged.push(hostId)
    else if (textOf(row[kind.label])) wanted.push({ hostId, row })
  }
  return { received, wanted, purged }
}

function rowWriter(db: Db, kind: MasterKind, ids: HostIds, taken: Taken) {
  const { table } = kind
  const everyId = hostIdMap()
  const stored = statement<StoredColumns>(db, `SELECT * FROM ${table.name} WHERE id = ?`)
  return ({ hostId, row }: HostRow): boolean => {
    const id = ids.get(hostId)
    const current = id === undefined ? undefined : stored.get(id)
    try {
      const values = valuesOf(kind, everyId, row, current)
      if (!Object.keys(values).length) return false
      if (kind.unique) makeRoom(db, table.name, kind.unique, values[kind.unique], id)
      const made: StoredColumns = { created_at: now(), updated_at: now(), ...values }
      if (!current) ids.made(hostId, insertRow(db, table, made as AnyRow))
      else if (differs(current, values)) updateRow(db, table, id!, values as AnyRow)
      taken(current, values)
      return true
    } catch (error) {
      if (!String((error as { code?: unknown }).code).startsWith('SQLITE_CONSTRAINT')) throw error
      // One record that this computer cannot hold must not keep all others away.
      appendRuntimeLog(`Cadastro ${table.name} ${hostId} do Host não aplicado: ${messageOf(error)}`)
      return false
    }
  }
}

function valuesOf(kind: MasterKind, ids: HostIdMap, row: Fields, current: StoredColumns | undefined): StoredColumns {
  const values = storedColumns(kind.table, row)
  for (const [column, table] of Object.entries(kind.references ?? {}))
    if (column in values) values[column] = localIdOf(ids, table, row[column])
  for (const column of kind.ownLinks ?? []) delete values[column]
  // Its parent may come later in the list.
  if (kind.tree) delete values.parent_id
  return (current && kind.withOwn?.(values, current)) ?? values
}

/**
 * Two records may have exchanged a name at the Host, or one got that of another which is gone. Whoever still has it here
 * gives it back, and gets their own with their row of the list.
 */
function makeRoom(db: Db, table: string, column: string, value: unknown, id = 0): void {
  if (value === undefined) return
  statement(
    db,
    `UPDATE ${table} SET ${column} = ${column} || '#' || id, active = 0 WHERE ${column} = ? AND id <> ?`,
  ).run(value, id)
}

function placeUnderParent(db: Db, table: string, ids: HostIds, { hostId, row }: HostRow): void {
  if (!('parent_id' in row) && !('sourceParentId' in row)) return
  const id = ids.get(hostId)
  const parent = ids.get(textOf(row.parent_id) || textOf(row.sourceParentId)) ?? null
  statement(db, `UPDATE ${table} SET parent_id = @parent WHERE id = @id AND parent_id IS NOT @parent`).run({
    id,
    parent: parent === id ? null : parent,
  })
}
