import type { Db } from '../../database/connection'
import { define } from '../../database/schema/define'
import { hostCopyOf, withHostCopy } from '../../database/schema/history-names'
import { fiscalDocuments, saleItems, salePayments, sales } from '../../database/schema/sales'
import { cashSessions } from '../../database/schema/stock'
import { orderSql } from '../../reports/recognition'
import { installListOf } from '../list/schema'

/** The tables that the Host has a copy of, by their names. */
const copied = [sales, salePayments, saleItems, cashSessions, fiscalDocuments]
export const copiedTables = [...copied.map(({ name }) => name), 'sales_sums']

const ofSale = [salePayments, saleItems, fiscalDocuments].map(({ name }) => hostCopyOf(name))

/** The copied sales and their payments net of returns, as reports count them. */
export const countedCopies = { sales: 'host_counted_sales544', payments: 'host_counted_payments544' }
const counted = [
  ...['status', 'total', 'subtotal', 'gross_total', 'discount', 'surcharge_amount', 'product_cost_total'],
  ...['payment_fee_total', 'tax_total', 'net_revenue', 'net_profit'],
]

/** The sales list reads the copies as it reads this computer's own sales, so they have the same indexes and sums. */
export function installHostHistory(db: Db): void {
  installListOf(db, hostCopyOf)
  for (const { name, columns } of copied) installView(db, name, Object.keys(columns))
  installView(
    db,
    'sales_sums',
    db.prepare<[], string>("SELECT name FROM pragma_table_info('sales_sums')").pluck().all(),
  )

  const [copies, payments] = [hostCopyOf('sales'), hostCopyOf('sale_payments')]
  define(db, 'INDEX', `${copies}_counted`, `ON ${copies} (id) WHERE counted IS NOT NULL`)
  // What is no order is few among very many.
  define(
    db,
    'INDEX',
    `${copies}_without_order`,
    `ON ${copies} (business_date, created_at, status, total, sale_type, sale_origin) WHERE NOT ${orderSql('')}`,
  )
  define(db, 'INDEX', `${copies}_number`, `ON ${copies} (number)`)
  define(db, 'INDEX', `${copies}_orders`, `ON ${copies} (online_order_id) WHERE online_order_id <> ''`)
  // People have other numbers at each register. A user's name is the same everywhere.
  const operator = `COALESCE((SELECT id FROM users WHERE username = s.operator_username),
    (SELECT MIN(id) FROM users WHERE name = s.operator_name)) AS operator_id`
  const figures = Object.keys(sales.columns).map(name =>
    counted.includes(name)
      ? `IIF(s.counted IS NULL, s.${name}, s.counted ->> '$.${name}') AS ${name}`
      : name === 'operator_id'
        ? operator
        : `s.${name}`,
  )
  define(db, 'VIEW', countedCopies.sales, `AS SELECT ${figures.join(', ')} FROM ${copies} s`)
  const left = "IIF(s.counted IS NULL OR s.total = 0, 1, (s.counted ->> '$.total') / s.total)"
  define(
    db,
    'VIEW',
    countedCopies.payments,
    `AS SELECT p.sale_id, p.method_name, p.method_code, p.amount * ${left} AS amount, p.fee_amount * ${left} AS fee_amount
     FROM ${copies} s JOIN ${payments} p ON p.sale_id = s.id`,
  )

  // A sale that a phone made is copied first and stored here a little later: from then on it is this computer's own.
  const copy = `SELECT id FROM ${hostCopyOf('sales')} WHERE sync_uuid = NEW.sync_uuid`
  const give = `WHEN EXISTS (${copy}) BEGIN
    ${ofSale.map(table => `DELETE FROM ${table} WHERE sale_id IN (${copy});`).join(' ')}
    DELETE FROM ${hostCopyOf('sales')} WHERE sync_uuid = NEW.sync_uuid; END`
  define(db, 'TRIGGER', 'host_history544_stored', `AFTER INSERT ON sales ${give}`)
  define(db, 'TRIGGER', 'host_history544_named', `AFTER UPDATE OF sync_uuid ON sales ${give}`)
}

function installView(db: Db, table: string, columns: readonly string[]): void {
  const list = columns.join(', ')
  const body = `SELECT ${list} FROM ${table} UNION ALL SELECT ${list} FROM ${hostCopyOf(table)}`
  define(db, 'VIEW', withHostCopy(table), `AS ${body}`)
}
