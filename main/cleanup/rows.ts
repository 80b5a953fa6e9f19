import { statement } from '../database/statements'
import { state } from '../frame/state'
import { tableExists } from '../frame/values'

/* Conditions are texts of this folder; only their values come from outside. */

export function cleanupCount(table: string, condition = 'TRUE', ...values: unknown[]): number {
  if (!tableExists(table)) return 0
  return statement<{ count: number }>(state.db, `SELECT count(*) AS count FROM ${table} WHERE ${condition}`).get(
    ...values,
  )!.count
}

type Link = { child: string; column: string; required: number }

/** Who refers to a table, the tables of the verticals included. */
const linksTo = (table: string): Link[] =>
  statement<Link>(
    state.db,
    `SELECT m.name AS child, f."from" AS "column", c."notnull" OR c.pk AS required
     FROM sqlite_master m, pragma_foreign_key_list(m.name) f, pragma_table_info(m.name) c
     WHERE m.type = 'table' AND f."table" = ? AND c.name = f."from"`,
  ).all(table)

/**
 * Every deleted row is looked for in each table that could refer to it, and without an index that reads the whole table
 * anew: hours for a few years of sales. The missing indexes last as long as the work, inside its transaction.
 */
export function withLinkIndexes<Result>(work: () => Result): Result {
  const { db } = state
  const missing = db
    .prepare<[], Link>(
      `SELECT DISTINCT m.name AS child, f."from" AS "column" FROM sqlite_master m, pragma_foreign_key_list(m.name) f
       WHERE m.type = 'table' AND f."table" NOT IN ('users', 'payment_methods') AND NOT EXISTS (
         SELECT 1 FROM pragma_index_list(m.name) i, pragma_index_info(i.name) c
         WHERE c.seqno = 0 AND c.name = f."from" AND NOT i.partial)`,
    )
    .all()
    .map(({ child, column }) => ({ name: `cleanup_${child}_${column}`, on: `${child} (${column})` }))
  for (const { name, on } of missing) db.exec(`CREATE INDEX ${name} ON ${on}`)
  const result = work()
  for (const { name } of missing) db.exec(`DROP INDEX ${name}`)
  return result
}

type Deletion = {
  /** What merely refers to the rows goes with them, instead of losing the link. */
  withLinked?: boolean
}

/**
 * Deletes rows and whatever cannot stand without them, from the leaves up, so that the database's checks stay on. What
 * can do without them loses only the link.
 */
export function deleteTableRows(
  table: string,
  condition = 'TRUE',
  values: readonly unknown[] = [],
  { withLinked = false }: Deletion = {},
): number {
  if (!tableExists(table)) return 0
  const { db } = state
  for (const { child, column, required } of linksTo(table)) {
    const linked = `${column} IN (SELECT id FROM ${table} WHERE ${condition})`
    if (child !== table && (required || withLinked)) deleteTableRows(child, linked, values, { withLinked })
    else statement(db, `UPDATE ${child} SET ${column} = NULL WHERE ${linked}`).run(...values)
  }
  return statement(db, `DELETE FROM ${table} WHERE ${condition}`).run(...values).changes
}
