import type { Fields } from '../../../../../common/fields'
import type { Db } from '../../../../database/connection'
import { statement } from '../../../../database/statements'
import type { Changes, SentRow, Source, TableSource, Watched } from '../travel'

/** What may have changed of a list: ids of rows, or all of them. */
export function touched(source: Source, changes: Changes): readonly number[] | 'all' {
  if (!('table' in source)) return source.madeOf.some(({ name }) => changes.has(name)) ? 'all' : []
  const own = [...(changes.get(source.table.name) ?? [])]
  const others = source.madeOf?.rowsWith(changes) ?? []
  return others.length ? [...new Set([...own, ...others])] : own
}

/** The tables that a list is read from. */
export const watchedBy = (source: Source): Watched =>
  'table' in source
    ? { [source.table.name]: sentColumns(source), ...source.madeOf?.watched }
    : Object.fromEntries(source.madeOf.map(({ name }) => [name, []]))

/** What every register works out for itself may change all day. A row that is read in its own way may say more of it. */
const sentColumns = ({ table, without, read }: TableSource): readonly string[] =>
  without && !read ? Object.keys(table.columns).filter(column => !without.includes(column)) : []

/** Gives the named rows of a list, or all, a few at a time. */
export function* rowsOf(db: Db, source: Source, ids: readonly number[] | 'all'): Iterable<readonly SentRow[]> {
  if (!('table' in source)) {
    yield* source.read()
    return
  }
  const read = reader(db, source)
  const { rowId = `${source.table.name}.id`, purged } = source
  if (ids !== 'all') {
    const missing = new Set(ids.map(String))
    // One evening's reminders are thousands. The oldest come first, for later ones name them.
    const inOrder = ids.toSorted((one, other) => one - other)
    for (let from = 0; from < ids.length; from += pageRows) {
      const some = JSON.stringify(inOrder.slice(from, from + pageRows))
      const rows = read(`${rowId} IN (SELECT value FROM json_each(?)) ORDER BY ${rowId}`, some)
      for (const { sourceMasterId } of rows) missing.delete(sourceMasterId)
      yield rows
    }
    if (missing.size && purged) yield purged().filter(({ sourceMasterId }) => missing.has(sourceMasterId))
    return
  }
  for (let after = 0, left = source.most; left > 0; ) {
    const rows = read(`${rowId} > ? ORDER BY ${rowId} LIMIT ?`, after, Math.min(left, pageRows))
    if (!rows.length) break
    after = Number(rows.at(-1)!.sourceMasterId)
    left -= rows.length
    yield rows
  }
  if (purged) yield purged()
}

const pageRows = 100

/** Reads rows as they travel: each under its id here, without what every register works out for itself. */
function reader(db: Db, { table: { name }, without = [], read }: TableSource) {
  const plain = (condition: string, ...values: unknown[]) =>
    statement<Fields>(db, `SELECT ${name}.* FROM ${name} WHERE ${condition}`).all(...values)
  return (condition: string, ...values: unknown[]): SentRow[] =>
    (read ?? plain)(condition, ...values).map(row => {
      const sent: Record<string, unknown> = { ...row }
      for (const column of without) delete sent[column]
      return { ...sent, sourceMasterId: String(row.sourceMasterId ?? row.id) }
    })
}
