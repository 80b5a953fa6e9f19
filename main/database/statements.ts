import type { Statement } from 'better-sqlite3'
import type { Db } from './connection'

/** A busy till with its exchange needs some four hundred; the least used ones give way. */
const mostStatements = 800
const prepared = new WeakMap<Db, Map<string, Statement>>()

/**
 * The prepared statement of a text, compiled once per connection. It answers with rows, whatever its last user asked it for
 * (`pluck`, `raw`).
 */
export function statement<Row = unknown, Binds extends unknown[] = unknown[]>(
  db: Db,
  sql: string,
): Statement<Binds, Row> {
  let known = prepared.get(db)
  if (!known) {
    known = new Map()
    prepared.set(db, known)
  }
  const found = known.get(sql) ?? db.prepare(sql)
  if (found.reader) found.pluck(false).raw(false)
  // The last one in is the last one used.
  known.delete(sql)
  known.set(sql, found)
  if (known.size > mostStatements) known.delete(known.keys().next().value!)
  return found as Statement<Binds, Row>
}
