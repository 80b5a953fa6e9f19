import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { fillEachTable } from './cleanup-fixtures'
import { withLinkIndexes } from './rows'
import { cleanupCustomers, cleanupEverything, cleanupSalesBetween } from './scopes'

let shop: Shop
beforeEach(async () => {
  shop = await openShop()
  fillEachTable(shop.db)
})
afterEach(() => shop.close())

const names = (sql: string, ...values: string[]) =>
  shop.db
    .prepare<string[], string>(sql)
    .pluck()
    .all(...values)
const tables = () =>
  names("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY name")
/** Columns of these names in which a row still says this, but for those of tables that are left out. */
function columnsSaying(value: string | number, isAsked: (column: string) => boolean, but: readonly string[] = []) {
  const says = (table: string, column: string) =>
    shop.db.prepare(`SELECT 1 FROM ${table} WHERE ${column} = ?`).get(value) !== undefined
  return tables()
    .filter(table => !but.includes(table))
    .flatMap(table =>
      names('SELECT name FROM pragma_table_info(?)', table)
        .filter(column => isAsked(column) && says(table, column))
        .map(column => `${table}.${column}`),
    )
}
const wipe = (work: () => unknown) => shop.db.transaction(() => withLinkIndexes(work))()

const person = /(^|_)(name|person|phone|whatsapp|email|document|address|neighborhood|zip_code|plate|vin|birth_date)$/
const staff =
  /^(operator|waiter|mechanic|technician|driver|employee|professional|seller|authorized|\w+_by|\w+_by_operator)_name$/
const thing = /^((\w+_)?(product|variant|item|component|service|method|device|network|store)|supplier|issuer)_name$/
/** Whom and what the shop works with: none of their columns is about a customer. */
const ofTheShop = [
  ...['vendors', 'suppliers', 'purchase_invoices', 'gas_drivers522', 'gas_routes522', 'gas_order_items522'],
  ...['products', 'product_variants', 'categories', 'payment_methods', 'petshop_service_plans'],
  ...['service_membership_plans', 'petshop_contract_templates', 'business_operations', 'operation_areas'],
  ...['autoparts_stock_locations'],
]

test('no column keeps who a customer was, whichever table it was copied to', () => {
  wipe(cleanupCustomers)
  const isPersonal = (column: string) => person.test(column) && !staff.test(column) && !thing.test(column)
  expect(columnsSaying('Ana', isPersonal, ofTheShop)).toEqual([
    // What a table is called, and which sale or order took goods off the shelf.
    ...['restaurant_tables.name', 'stock_counted_away.document'],
  ])
})

test('no row names a sale that was removed', () => {
  wipe(() => cleanupSalesBetween('', 'Z'))
  // Other registers count their own sales, and the money of purged debts stays.
  const elsewhere = tables().filter(table => /^(host|finance_history)_/.test(table))
  expect(columnsSaying(1, column => /(^|_)sale_id$/.test(column), elsewhere)).toEqual([
    // By these a sale that comes back finds its return and its repair.
    ...['sale_return_financials447.sale_id', 'technical_service_orders.removed_sale_id'],
  ])
})

test('an emptied shop has rows only where it keeps them', () => {
  wipe(cleanupEverything)
  const kept = tables().filter(table => shop.db.prepare(`SELECT 1 FROM ${table}`).get())
  expect(kept).toEqual(
    [
      // The company, its people, its rules, and who did what.
      ...['settings', 'users', 'payment_methods', 'business_operations', 'operation_areas', 'business_profile_history'],
      ...['petshop_notification_rules', 'technical_service_preferences', 'operator_sessions', 'audit_logs'],
      'sale_discount_authorizations',
      // What others have yet to hear, and by which they find their records here.
      ...['support_outbox', 'storefront_told_products', 'host_master_sent_rows', 'host_master_new_ids'],
      'branch_events514',
      // Of use once the goods come back out of a copy.
      'opened_products',
      // The database's own marks.
      ...['local_query_revisions452', 'pos_search_changes', 'combo_dirty523'],
    ].sort(),
  )
})
