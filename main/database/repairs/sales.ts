import { businessTimezone } from '../../frame/clock'
import { getSetting, setSetting } from '../../frame/settings'
import type { Db } from '../connection'
import { installShopClock, lacksBusinessTime } from './business-times'

const marker = 'sales_repaired_up_to'

const blank = (column: string) => `TRIM(COALESCE(${column}, '')) = ''`

/** A random identity of version 4. */
const uuid = `LOWER(HEX(RANDOMBLOB(4)) || '-' || HEX(RANDOMBLOB(2)) || '-4' || SUBSTR(HEX(RANDOMBLOB(2)), 2) || '-' ||
  SUBSTR('89ab', (RANDOM() & 3) + 1, 1) || SUBSTR(HEX(RANDOMBLOB(2)), 2) || '-' || HEX(RANDOMBLOB(6)))`

const session = (column: string) =>
  `NULLIF(TRIM((SELECT c.${column} FROM cash_sessions c WHERE c.id = cash_session_id)), '')`
const setting = (key: string) => `(SELECT value FROM settings WHERE key = '${key}')`
const originOr = (column: string, ownColumn: string, key: string) =>
  `COALESCE(NULLIF(TRIM(${column}), ''), ${session(ownColumn)}, ${setting(key)}, '')`
const madeHere = `COALESCE(${session('device_fingerprint')}, ${setting('device_fingerprint')}) = ${setting('device_fingerprint')}`

const sumOf = (table: string, value: string) =>
  `ROUND(COALESCE((SELECT SUM(${value}) FROM ${table} WHERE sale_id = sales.id), 0), 2)`
const orSum = (column: string, sum: string) => `CASE ${column} WHEN 0 THEN ${sum} ELSE ${column} END`
const unearned = 'net_revenue = 0 AND total > 0'

/** What a sale from an earlier version, an import or another computer may lack, with its right value. */
const facts = {
  sync_uuid: `CASE WHEN ${blank('sync_uuid')} THEN ${uuid} ELSE sync_uuid END`,
  origin_device_fingerprint: originOr('origin_device_fingerprint', 'device_fingerprint', 'device_fingerprint'),
  origin_device_name: originOr('origin_device_name', 'device_name', 'device_name'),
  origin_register_code: originOr('origin_register_code', 'register_code', 'device_register_code'),
  origin_hardware_hash: `CASE WHEN ${blank('origin_hardware_hash')} AND ${madeHere}
    THEN COALESCE(${setting('device_hardware_hash')}, '') ELSE COALESCE(origin_hardware_hash, '') END`,
  gross_total: 'CASE WHEN gross_total = 0 AND total > 0 THEN total ELSE gross_total END',
  product_cost_total: orSum('product_cost_total', sumOf('sale_items', 'cost * quantity')),
  tax_total: orSum('tax_total', sumOf('sale_items', 'tax_amount')),
  payment_fee_total: orSum('payment_fee_total', sumOf('sale_payments', 'fee_amount')),
}
/** What follows from these. */
const results = {
  business_date: 'CASE WHEN clock IS NULL THEN business_date ELSE SUBSTR(clock, 1, 10) END',
  business_time: 'CASE WHEN clock IS NULL THEN business_time ELSE SUBSTR(clock, 12) END',
  business_timezone: '@zone',
  net_revenue: `CASE WHEN ${unearned} THEN ROUND(total - payment_fee_total - tax_total, 2) ELSE net_revenue END`,
  net_profit: `CASE WHEN ${unearned} THEN ROUND(total - product_cost_total - payment_fee_total - tax_total, 2)
    ELSE net_profit END`,
}
const columns = [...Object.keys(facts), ...Object.keys(results)]
const listed = (values: Record<string, string>) => Object.entries(values).map(([name, value]) => `${value} AS ${name}`)

const repairs = [
  `UPDATE sale_items SET variant_cloud_sync_key = COALESCE((SELECT v.cloud_sync_key FROM product_variants v
     WHERE v.id = variant_id AND v.product_id = sale_items.product_id), '')
   WHERE sale_id > @after AND variant_id IS NOT NULL AND ${blank('variant_cloud_sync_key')}`,
  `UPDATE sale_payments SET net_amount = ROUND(amount - COALESCE(fee_amount, 0), 2)
   WHERE sale_id > @after AND net_amount = 0 AND amount > 0`,
  // A sale that nobody paid by a recorded method was paid in full by the one it names.
  `INSERT INTO sale_payments (sale_id, payment_method_id, method_code, method_name, amount, received_amount, net_amount,
     provider, external_payment_id, status, created_at)
   SELECT s.id, m.id, s.code, COALESCE(m.name, s.code), s.paid, s.paid, s.paid, COALESCE(m.provider, 'manual'),
     s.external_payment_id, 'approved', s.created_at
   FROM (SELECT id, external_payment_id, created_at, COALESCE(NULLIF(TRIM(payment_method), ''), 'custom') AS code,
           CASE WHEN TYPEOF(total) IN ('real', 'integer') THEN total ELSE 0 END AS paid
         FROM sales WHERE id > @after) s
   LEFT JOIN payment_methods m ON m.code = s.code
   WHERE NOT EXISTS (SELECT 1 FROM sale_payments p WHERE p.sale_id = s.id)`,
  // All at once: writing hundreds of thousands of sales is what takes long, so each is written a single time.
  `WITH known AS MATERIALIZED (
     SELECT id, total, net_revenue, net_profit, business_date, business_time, ${listed(facts)},
       CASE WHEN @everyTime OR ${lacksBusinessTime} THEN shop_clock(created_at, @zone) END AS clock
     FROM sales WHERE id > CASE WHEN @everyTime THEN 0 ELSE @after END)
   UPDATE sales SET ${columns.map(column => `${column} = whole.${column}`)}
   FROM (SELECT id, ${Object.keys(facts)}, ${listed(results)} FROM known) whole
   WHERE whole.id = sales.id AND (${columns.map(column => `sales.${column}`)}) IS NOT (${columns.map(column => `whole.${column}`)})`,
]

/**
 * Completes the sales that came since the last opening. A shop has hundreds of thousands of them, so those that were
 * once looked at are left alone until the shop's zone or this computer's identity changes.
 */
export const repairSales = (db: Db): void => repair(db, false)

/** The same for every sale, with its day and time on the shop's clock computed anew. */
export const repairEverySale = (db: Db): void => repair(db, true)

function repair(db: Db, everyTime: boolean): void {
  const newest = Number(db.prepare("SELECT seq FROM sqlite_sequence WHERE name = 'sales'").pluck().get() ?? 0)
  const zone = businessTimezone()
  const under = [zone, getSetting('device_fingerprint'), getSetting('device_hardware_hash')].join(' ')
  const [checked = '', checkedUnder = ''] = getSetting(marker).split('|')
  if (checked === String(newest) && checkedUnder === under && !everyTime) return

  installShopClock(db)
  const after = checkedUnder === under && Number(checked) <= newest ? Number(checked) : 0
  const complete = () => {
    for (const repair of repairs) db.prepare(repair).run({ after, zone, everyTime: everyTime ? 1 : 0 })
  }
  if (!after && newest > 10_000) withoutIndexes(db, complete)
  else complete()
  setSetting(marker, `${newest}|${under}`)
}

/** Writing all sales of some years takes half the time when their indexes are made anew afterwards. */
function withoutIndexes(db: Db, work: () => void): void {
  const indexes = db
    .prepare<[], { name: string; sql: string }>(
      "SELECT name, sql FROM sqlite_master WHERE type = 'index' AND tbl_name = 'sales' AND sql IS NOT NULL",
    )
    .all()
  for (const { name } of indexes) db.exec(`DROP INDEX "${name}"`)
  work()
  for (const { sql } of indexes) db.exec(sql)
}
