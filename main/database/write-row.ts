import type { Db } from './connection'
import type { RowOf, Table } from './schema/table'
import { statement } from './statements'

/** Stores one row and answers with its id. Columns that are left out take their defaults. */
export function insertRow<T extends Table>(db: Db, table: T, row: Partial<RowOf<T>>): number {
  const columns = Object.keys(row)
  const sql = `INSERT INTO ${table.name} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`
  return Number(statement(db, sql).run(...Object.values(row)).lastInsertRowid)
}

/** Changes the named columns of one row. */
export function updateRow<T extends Table>(db: Db, table: T, id: number, row: Partial<RowOf<T>>): void {
  const set = Object.keys(row).map(column => `${column} = @${column}`)
  statement(db, `UPDATE ${table.name} SET ${set.join(', ')} WHERE id = @id`).run({ ...row, id })
}

/** The last number that a table has given, be it to a row that is gone or that a restored copy lacks. */
export const lastId = (db: Db, table: Table): number =>
  statement<number>(db, 'SELECT seq FROM sqlite_sequence WHERE name = ?').pluck().get(table.name) ?? 0
