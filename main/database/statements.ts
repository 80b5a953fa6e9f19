import type { Statement } from 'better-sqlite3'
import type { Db } from './connection'

const mostStatements = 128
const prepared = new WeakMap<Db, Map<string, Statement>>()

/** The prepared statement of a text, compiled once per connection. Values are read anew at every run. */
export function statement<Row = unknown, Binds extends unknown[] = unknown[]>(
  db: Db,
  sql: string,
): Statement<Binds, Row> {
  let known = prepared.get(db)
  if (!known) {
    known = new Map()
    prepared.set(db, known)
  }
  let found = known.get(sql)
  if (!found) {
    found = db.prepare(sql)
    known.set(sql, found)
    if (known.size > mostStatements) known.delete(known.keys().next().value!)
  }
  return found as Statement<Binds, Row>
}
