import type { Db } from '../database/connection'
import { state } from '../frame/state'
import { reportViews } from './reports/views'

const connections = new WeakMap<Db, Db>()

/**
 * Where reports read sales: each as it stands after the returns of its goods. Everything else is the open database
 * itself. Name the tables after FROM and JOIN; one that follows a comma is read as it is stored.
 */
export function reportDb(): Db {
  const { db } = state
  let reports = connections.get(db)
  if (!reports) {
    reports = reportConnection(db)
    connections.set(db, reports)
  }
  return reports
}

/** One for each database: statements are compiled once for each connection. */
const reportConnection = (db: Db): Db =>
  Object.create(db, { prepare: { value: (sql: string) => db.prepare(reportQuery(sql)) } })

export function reportQuery(sql: string): string {
  if (!/^\s*(SELECT|WITH)\b/i.test(sql)) return sql
  return sql.replace(
    /\b(FROM|JOIN)(\s+)(sales|sale_items|sale_payments)\b/gi,
    (_, word: string, space: string, table: string) =>
      word + space + reportViews[table.toLowerCase() as keyof typeof reportViews],
  )
}
