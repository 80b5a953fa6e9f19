import { textOf } from '../../../../common/fields'
import { HostIds, takeFormerRecords } from '../../../computer/host-ids'
import type { Db } from '../../../database/connection'
import { inPieces, type Work } from '../../../database/in-pieces'
import type { RowOf, Table } from '../../../database/schema/table'
import { statement } from '../../../database/statements'
import type { StoredColumns } from '../../../database/stored-columns'
import { updateRow } from '../../../database/write-row'
import { now } from '../../../frame/clock'
import { state } from '../../../frame/state'
import type { MasterKind } from './travel'

/** Hears of each record that was taken over: as it was, where it was here, and what the Host says of it. */
export type Taken = (before: StoredColumns | undefined, now: StoredColumns) => void

/** Of a whole list: what came from the Host and is missing there. */
export function* retireMissing(
  db: Db,
  kind: MasterKind,
  ids: HostIds,
  received: ReadonlySet<string>,
  taken: Taken,
): Work<void> {
  const gone = (yield* ids.all()).filter(([hostId]) => !received.has(hostId))
  yield
  if (kind.sharesTable) {
    const retire = retiring(db, kind, taken)
    const present = yield* ids.records(received)
    yield* inPieces(db, gone, ([, id]) => {
      if (!present.has(id)) retire(id)
    })
    yield* retireFormer(db, kind, ids, retire)
  }
  for (const [hostId] of gone) ids.forget(hostId)
  if (!kind.sharesTable)
    statement(
      db,
      `UPDATE ${kind.table.name} SET active = 0 WHERE active <> 0 AND id NOT IN (SELECT value FROM json_each(?))`,
    ).run(JSON.stringify([...(yield* ids.records())]))
}

/** What only the former Host had. Whoever owes something here stays, and so does this computer's own. */
function* retireFormer(db: Db, kind: MasterKind, ids: HostIds, retire: (id: number) => void): Work<void> {
  const former = takeFormerRecords(kind.table.name)
  if (!former.length) return
  const present = yield* ids.records()
  const { name } = kind.table
  const isFree = statement(
    db,
    `SELECT 1 FROM ${name} WHERE id = ? AND NOT (${kind.isOwn ?? 'FALSE'}) AND NOT (${kind.staysWithoutHost ?? 'FALSE'})`,
  )
  yield* inPieces(
    db,
    former.filter(id => !present.has(id)),
    id => {
      if (isFree.get(id)) retire(id)
    },
  )
}

/** What the Host names as gone. */
export function* retireRemoved(kind: MasterKind, hostIds: unknown, taken: Taken): Work<void> {
  if (!Array.isArray(hostIds) || !hostIds.length) return
  const ids = new HostIds(kind.table.name)
  const retire = retiring(state.db, kind, taken)
  yield* inPieces(state.db, hostIds.map(textOf), hostId => {
    const id = ids.get(hostId)
    if (id !== undefined) retire(id)
    ids.forget(hostId)
  })
  yield* ids.save()
}

function retiring(db: Db, { table, retiredBy }: MasterKind, taken: Taken) {
  const stored = statement<StoredColumns>(db, `SELECT * FROM ${table.name} WHERE id = ?`)
  return (id: number): void => {
    const before = stored.get(id)
    const stamp = now()
    const mark: StoredColumns = { [retiredBy ?? 'active']: retiredBy ? stamp : 0, updated_at: stamp }
    updateRow(db, table, id, mark as Partial<RowOf<Table>>)
    taken(before, mark)
  }
}
