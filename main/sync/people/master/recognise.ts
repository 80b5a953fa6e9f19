import { documentOf } from '../../../../common/documents'
import { type Fields, textOf } from '../../../../common/fields'
import type { Db } from '../../../database/connection'
import type { Work } from '../../../database/in-pieces'
import { statement } from '../../../database/statements'
import type { MasterKind } from './travel'

type Local = { id: number; madeAt: string; document: string; isOwn: boolean }

const pageRows = 400

/**
 * Finds the records that stand here for rows of the Host whose ids nobody knows yet: after a change of Host, all of them.
 * Each record stands for one row. Those that were made in the same moment come first, so that of two people with one name
 * each keeps their own debts.
 */
export function* recognise(
  db: Db,
  kind: MasterKind,
  unknown: ReadonlyMap<string, Fields>,
  taken: Set<number>,
): Work<Map<string, number>> {
  const found = new Map<string, number>()
  if (!unknown.size) return found
  const free = yield* freeRecords(db, kind, taken)
  if (!free.size) return found
  for (const copiesOnly of [true, false]) {
    let looked = 0
    for (const [hostId, row] of unknown) {
      if (++looked % pageRows === 0) yield
      if (found.has(hostId)) continue
      const match = matching(free, kind, row, taken, copiesOnly)
      if (!match) continue
      taken.add(match)
      found.set(hostId, match)
    }
  }
  return found
}

/** By their signs, the records that stand for no row of the Host. */
function* freeRecords(db: Db, kind: MasterKind, taken: ReadonlySet<number>): Work<Map<string, Local[]>> {
  const free = new Map<string, Local[]>()
  const { name } = kind.table
  const page = `SELECT id, created_at, ${kind.signColumns.join(', ')}, ${kind.isOwn ?? 'FALSE'} AS own
    FROM ${name} WHERE id > ? ORDER BY id LIMIT ${pageRows}`
  for (let after = 0; ; ) {
    const rows = statement<Fields & { id: number }>(db, page).all(after)
    for (const row of rows) {
      after = row.id
      if (taken.has(row.id)) continue
      const local = {
        id: row.id,
        madeAt: textOf(row.created_at),
        document: documentOf(row.document),
        isOwn: row.own === 1,
      }
      for (const { by } of kind.signs(row)) {
        const key = JSON.stringify(by)
        const others = free.get(key)
        if (others) others.push(local)
        else free.set(key, [local])
      }
    }
    if (rows.length < pageRows) return free
    yield
  }
}

function matching(
  free: ReadonlyMap<string, Local[]>,
  kind: MasterKind,
  row: Fields,
  taken: ReadonlySet<number>,
  copiesOnly: boolean,
): number | undefined {
  const madeAt = textOf(row.created_at)
  const document = documentOf(row.document)
  for (const { by, unsure } of kind.signs(row)) {
    const match = free.get(JSON.stringify(by))?.find(local => {
      if (taken.has(local.id)) return false
      // One name, two documents: two people.
      if (document && local.document && document !== local.document) return false
      return (madeAt !== '' && local.madeAt === madeAt) || (!copiesOnly && !unsure && !local.isOwn)
    })
    if (match) return match.id
  }
  return undefined
}
