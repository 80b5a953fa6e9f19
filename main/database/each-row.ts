import type { Db } from './connection'
import { statement } from './statements'

type Take = (...columns: never[]) => void

const ready = new WeakSet<Db>()
let takes: Take | null = null

/**
 * Hands every row that a query finds to a function, column by column. Over hundreds of thousands of rows this takes a
 * quarter of the time that the database needs to group them, or this program to fetch them.
 */
export function eachRow(db: Db, columns: string, from: string, values: object, take: Take): void {
  if (!ready.has(db)) {
    const step = (_: unknown, ...row: unknown[]) => void takes!(...(row as never[]))
    db.aggregate('pdv_each_row', { start: null, step, varargs: true })
    ready.add(db)
  }
  const before = takes
  takes = take
  try {
    statement(db, `SELECT pdv_each_row(${columns}) ${from}`).get(values)
  } finally {
    takes = before
  }
}
