/*
 * Fills what is missing in sales, their items and their payments, using SQL put together from
 * small text helpers. repairSales reads from the settings how far an earlier run came, runs the
 * statements in turn on the rows above that id, and stores the new position at the end. The order
 * of the list matters: net revenue and net profit come last because they read the cost, tax and
 * fee totals that the statements before them fill.
 */
import { businessTimezone } from '../frame/clock'
import { getSetting, setSetting } from '../frame/settings'
import { rebuildBusinessTimestamps } from './business-times'
import type { Db } from './connection'
import { statement } from './statements'

/**
 * The setting holds the highest sale id, a bar, and then the zone, fingerprint and hardware hash
 * under which the sales were looked at.
 */
const marker = 'sales_repaired_up_to'

/**
 * NULL, an empty text and one of spaces alone all count as blank.
 */
const blank = (column: string) => `TRIM(COALESCE(${column}, '')) = ''`

/** A random identity of version 4. */
const uuid = `LOWER(HEX(RANDOMBLOB(4)) || '-' || HEX(RANDOMBLOB(2)) || '-4' || SUBSTR(HEX(RANDOMBLOB(2)), 2) || '-' ||
  SUBSTR('89ab', (RANDOM() & 3) + 1, 1) || SUBSTR(HEX(RANDOMBLOB(2)), 2) || '-' || HEX(RANDOMBLOB(6)))`

/**
 * cash_session_id is that of the sale being updated, so this fits only statements on sales.
 * Without a session, or with a blank value in it, the result is NULL and a COALESCE around it
 * moves on.
 */
const session = (column: string) =>
  `NULLIF(TRIM((SELECT c.${column} FROM cash_sessions c WHERE c.id = cash_session_id)), '')`
const setting = (key: string) => `(SELECT value FROM settings WHERE key = '${key}')`
/**
 * The sale's own value wins, then that of its cash session, then this computer's setting, and last
 * an empty text.
 */
const originOr = (column: string, ownColumn: string, key: string) =>
  `${column} = COALESCE(NULLIF(TRIM(${column}), ''), ${session(ownColumn)}, ${setting(key)}, '')`
/**
 * A sale without a session fingerprint counts as made here. One from another computer does not,
 * and so never receives this computer's hardware hash.
 */
const madeHere = `COALESCE(${session('device_fingerprint')}, ${setting('device_fingerprint')}) = ${setting('device_fingerprint')}`

/**
 * Also bound to statements on sales, through sales.id. A sale without rows in the table gives 0
 * rather than NULL.
 */
const sumOf = (table: string, value: string) =>
  `ROUND(COALESCE((SELECT SUM(${value}) FROM ${table} WHERE sale_id = sales.id), 0), 2)`

/** What a sale from an earlier version, an import or another computer may lack. Each takes the id to start after. */
const repairs = [
  `UPDATE sales SET sync_uuid = ${uuid} WHERE id > ? AND ${blank('sync_uuid')}`,
  `UPDATE sales SET
     ${originOr('origin_device_fingerprint', 'device_fingerprint', 'device_fingerprint')},
     ${originOr('origin_device_name', 'device_name', 'device_name')},
     ${originOr('origin_register_code', 'register_code', 'device_register_code')},
     origin_hardware_hash = CASE WHEN ${blank('origin_hardware_hash')} AND ${madeHere}
       THEN COALESCE(${setting('device_hardware_hash')}, '') ELSE COALESCE(origin_hardware_hash, '') END
   WHERE id > ? AND (${blank('origin_device_fingerprint')} OR ${blank('origin_device_name')}
     OR ${blank('origin_register_code')} OR (${blank('origin_hardware_hash')} AND ${madeHere}))`,
  `UPDATE sale_items SET variant_cloud_sync_key = COALESCE((SELECT v.cloud_sync_key FROM product_variants v
     WHERE v.id = variant_id AND v.product_id = sale_items.product_id), '')
   WHERE sale_id > ? AND variant_id IS NOT NULL AND ${blank('variant_cloud_sync_key')}`,
  `UPDATE sale_payments SET net_amount = ROUND(amount - COALESCE(fee_amount, 0), 2)
   WHERE sale_id > ? AND net_amount = 0 AND amount > 0`,
  // A sale that nobody paid by a recorded method was paid in full by the one it names.
  `INSERT INTO sale_payments (sale_id, payment_method_id, method_code, method_name, amount, received_amount, net_amount,
     provider, external_payment_id, status, created_at)
   SELECT s.id, m.id, s.code, COALESCE(m.name, s.code), s.paid, s.paid, s.paid, COALESCE(m.provider, 'manual'),
     s.external_payment_id, 'approved', s.created_at
   FROM (SELECT id, external_payment_id, created_at, COALESCE(NULLIF(TRIM(payment_method), ''), 'custom') AS code,
           CASE WHEN TYPEOF(total) IN ('real', 'integer') THEN total ELSE 0 END AS paid
         FROM sales WHERE id > ?) s
   LEFT JOIN payment_methods m ON m.code = s.code
   WHERE NOT EXISTS (SELECT 1 FROM sale_payments p WHERE p.sale_id = s.id)`,
  'UPDATE sales SET gross_total = total WHERE id > ? AND gross_total = 0 AND total > 0',
  `UPDATE sales SET product_cost_total = ${sumOf('sale_items', 'cost * quantity')} WHERE id > ? AND product_cost_total = 0`,
  `UPDATE sales SET tax_total = ${sumOf('sale_items', 'tax_amount')} WHERE id > ? AND tax_total = 0`,
  `UPDATE sales SET payment_fee_total = ${sumOf('sale_payments', 'fee_amount')} WHERE id > ? AND payment_fee_total = 0`,
  `UPDATE sales SET
     net_revenue = ROUND(total - payment_fee_total - tax_total, 2),
     net_profit = ROUND(total - product_cost_total - payment_fee_total - tax_total, 2)
   WHERE id > ? AND net_revenue = 0 AND total > 0`,
]

/**
 * Completes the sales that came since the last opening. A shop has hundreds of thousands of them, so those that were
 * once looked at are left alone until the shop's zone or this computer's identity changes.
 */
export function repairSales(db: Db): void {
  // SQLite keeps the highest id ever given out here, and deleting sales does not lower it. Before
  // the first sale there is no row, hence the 0.
  const newest = Number(db.prepare("SELECT seq FROM sqlite_sequence WHERE name = 'sales'").pluck().get() ?? 0)
  const under = [businessTimezone(), getSetting('device_fingerprint'), getSetting('device_hardware_hash')].join(' ')
  const [checked = '', checkedUnder = ''] = getSetting(marker).split('|')
  const rewriteTimes = getSetting('business_timezone_repair_version') !== '2'
  if (checked === String(newest) && checkedUnder === under && !rewriteTimes) return

  // With 1200 checked and 1250 newest, only 1201 and later are looked at. If the newest is 900,
  // the position belongs to another state of the data and all sales are taken again, as they are
  // after a change of identity.
  const after = checkedUnder === under && Number(checked) <= newest ? Number(checked) : 0
  rebuildBusinessTimestamps(businessTimezone(), rewriteTimes, rewriteTimes ? 0 : after)
  for (const repair of repairs) statement(db, repair).run(after)
  setSetting('business_timezone_repair_version', '2')
  // Written last: if a statement throws, the old position stays and the next opening takes the
  // same sales again.
  setSetting(marker, `${newest}|${under}`)
}
