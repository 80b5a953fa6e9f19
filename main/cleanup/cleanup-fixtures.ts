import type { Db } from '../database/connection'
import type { Table } from '../database/schema/table'
import { tables } from '../database/schema/tables'

const moment = '2026-07-01T10:00:00.000Z'

/** Where it depends on a column whether a row is about a customer. */
const ofCustomers: Readonly<Record<string, string>> = {
  'cash_movements.counterparty_type': 'customer',
  'internal_consumptions.subject_type': 'customer',
  'company_whatsapp_pending.status': 'pending',
  'reminders.source': 'credit_debt',
}

/** What the shop has of its own accord. */
const begun = ['settings', 'users']

/**
 * One row in each table that the program has, whoever added it: all texts say "Ana", and all numbers are 1, so that each
 * row belongs to the customer, the sale and the product that the other tables have.
 */
export function fillEachTable(db: Db): void {
  db.pragma('foreign_keys = OFF')
  for (const table of tables) if (!begun.includes(table.name)) fill(db, table)
  const kept = db
    .prepare<[], string>("SELECT name FROM sqlite_master WHERE type = 'table' AND name LIKE 'finance_history_%'")
    .pluck()
    .all()
  for (const name of kept) db.exec(`INSERT INTO ${name} SELECT * FROM ${name.replace('finance_history_', '')}`)
  db.pragma('foreign_keys = ON')
}

function fill(db: Db, { name, columns }: Table): void {
  const values = Object.entries(columns).map(([column, definition]) => {
    if (!definition.startsWith('TEXT')) return 1
    if (/_(at|on)$/.test(column)) return moment
    if (/json|^details?$|payload/.test(column)) return '{}'
    return ofCustomers[`${name}.${column}`] ?? /IN \('(\w+)'/.exec(definition)?.[1] ?? 'Ana'
  })
  db.prepare(
    `INSERT OR REPLACE INTO ${name} (${Object.keys(columns).join()}) VALUES (${values.map(() => '?').join()})`,
  ).run(...values)
}
