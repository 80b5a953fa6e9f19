import { type Fields, idOf, isSet, listOf, numberOf, textOf } from '../../common/fields'
import { currency, roundCurrency } from '../../common/money'
import { emitSyncedDataUpdated } from '../changes/data-updated'
import { restaurantTableItems, restaurantTables, tablePartialPayments } from '../database/schema/service'
import { statement } from '../database/statements'
import { insertRow, updateRow } from '../database/write-row'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { tableOfCode } from './board/furnish'
import { openBalance, serviceFor, unlinkedPartials } from './open-bill'
import { namedTable } from './phone/named-table'
import { unlinked } from './rows'
import { resolveSourceItem } from './source-items'
import type { RestaurantTable } from './types'

/* The open bills of a former Host that won't return, from its last copy in the cloud. */

export const hasBill = ({ items, partialPayments }: Fields): boolean =>
  listOf(items).length + listOf(partialPayments).length > 0

export function billsInWords(rows: readonly Fields[]): string {
  const bills = rows.filter(hasBill)
  const open = currency(bills.reduce((cents, { remainingCents }) => cents + numberOf(remainingCents), 0) / 100)
  return bills.length === 1
    ? `1 mesa aberta, com ${open} a receber`
    : `${bills.length} mesas abertas, com ${open} a receber`
}

export function takeOverBills(rows: readonly Fields[], copiedAt: string): void {
  const stamp = now()
  for (const row of rows) {
    const known = tableHere(row)
    // A database that was put back has these very tables, as they were when its copy was made.
    const isSame = known !== undefined && known.created_at === row.created_at
    if (isSame) closeBill(known.id, listOf(row.partialPayments), copiedAt, stamp)
    if (hasBill(row)) takeBill(known ?? newTable(row, stamp), row, stamp)
    else if (isSame && known.status !== 'available' && !openBalance(known.id).consumed) free(known.id, stamp)
  }
}

/** Guests who went on at the new Host pay there. What was brought after the copy that it has stays here. */
export function letGoOfBills(madeAt: readonly string[], copiedAt: string): void {
  const stamp = now()
  const served = statement<number>(
    state.db,
    `SELECT id FROM restaurant_tables WHERE created_at IN (SELECT value FROM json_each(@madeAt)) AND id IN (
       SELECT table_id FROM restaurant_table_items WHERE status = 'open' AND created_at <= @copiedAt
       UNION SELECT table_id FROM table_partial_payments WHERE ${unlinked} AND created_at <= @copiedAt)`,
  )
    .pluck()
    .all({ madeAt: JSON.stringify(madeAt), copiedAt }) as number[]
  for (const table of served) {
    closeBill(table, [], copiedAt, stamp)
    const { consumed } = openBalance(table)
    if (consumed) updateRow(state.db, restaurantTables, table, { total: consumed, updated_at: stamp })
    else free(table, stamp)
  }
  if (served.length) emitSyncedDataUpdated({ source: 'former-host', scopes: ['tables'] })
}

const tableHere = ({ code, name }: Fields): RestaurantTable | undefined =>
  namedTable({ tableCode: code, tableName: name }) ?? tableOfCode(textOf(code))

function newTable({ code, name, capacity, sort_order }: Fields, stamp: string): RestaurantTable {
  insertRow(state.db, restaurantTables, {
    ...{ code: textOf(code), name: textOf(name), capacity: numberOf(capacity) || 4, sort_order: numberOf(sort_order) },
    ...{ created_at: stamp, updated_at: stamp },
  })
  return tableOfCode(textOf(code))!
}

/** What was brought before the Host's copy was made is in it, as it was last, or was paid since. */
function closeBill(table: number, parts: readonly Fields[], copiedAt: string, stamp: string): void {
  const older = { table, copiedAt, stamp, still: JSON.stringify(parts.map(part => part.created_at)) }
  statement(
    state.db,
    `UPDATE restaurant_table_items SET status = 'completed', updated_at = @stamp
     WHERE table_id = @table AND status = 'open' AND created_at <= @copiedAt`,
  ).run(older)
  statement(
    state.db,
    `UPDATE table_partial_payments SET status = 'completed', final_sale_id = COALESCE(partial_sale_id, id), updated_at = @stamp
     WHERE table_id = @table AND ${unlinked} AND created_at <= @copiedAt AND created_at NOT IN (SELECT value FROM json_each(@still))`,
  ).run(older)
}

const free = (table: number, stamp: string) =>
  updateRow(state.db, restaurantTables, table, {
    ...{ status: 'available', customer_name: '', total: 0, opened_at: '', service_charge_amount: 0, updated_at: stamp },
  })

/** Guests who were served here meanwhile sit at the same table: it is one bill. */
function takeBill(table: RestaurantTable, row: Fields, stamp: string): void {
  const { db } = state
  const given = (name: keyof RestaurantTable) => textOf(row[name]) || textOf(table[name])
  takeItems(table.id, listOf(row.items), stamp)
  for (const part of listOf(row.partialPayments)) takePart(table.id, part, stamp)
  const { consumed, paid } = openBalance(table.id)
  const service = { ...table, service_charge_percent: numberOf(row.service_charge_percent) }
  const service_charge_amount = serviceFor(
    { ...service, service_charge_amount: numberOf(row.service_charge_amount) },
    consumed,
  )
  updateRow(db, restaurantTables, table.id, {
    ...{ active: 1, status: 'occupied', total: Math.max(0, roundCurrency(consumed - paid)) },
    ...{
      customer_name: given('customer_name'),
      waiter_name: given('waiter_name'),
      opened_at: given('opened_at') || stamp,
    },
    ...{ opened_by_operator_name: given('opened_by_operator_name'), opened_source: given('opened_source') },
    ...{ service_charge_enabled: isSet(row.service_charge_enabled) ? 1 : 0 },
    ...{ service_charge_percent: service.service_charge_percent, service_charge_amount },
    ...{ content_revision: table.content_revision + 1, updated_at: stamp },
  })
}

function takeItems(table_id: number, items: readonly Fields[], stamp: string): void {
  /** By the former Host's number of a product, the one here. */
  const products = new Map<number, number | null>()
  for (const { product_id: theirs, ...item } of items) {
    const { product } = resolveSourceItem(item)
    products.set(idOf(theirs), product?.id ?? null)
    const text = (name: string) => textOf(item[name])
    insertRow(state.db, restaurantTableItems, {
      ...{ table_id, product_id: product?.id ?? null, item_name: text('item_name') || 'Item' },
      ...{ product_cloud_sync_key: text('product_cloud_sync_key'), product_barcode: text('product_barcode') },
      ...{ product_sku: text('product_sku'), quantity: numberOf(item.quantity), unit: text('unit') || 'UN' },
      ...{ unit_price: numberOf(item.unit_price), total: numberOf(item.total), notes: text('notes') },
      ...{ fraction_mode: text('fraction_mode'), fraction_preset_id: text('fraction_preset_id') },
      ...{ variant_cloud_sync_key: text('variant_cloud_sync_key'), variant_name: text('variant_name') },
      ...{ variant_sku: text('variant_sku'), variant_barcode: text('variant_barcode') },
      // A phone that has heard no answer sends its order again.
      remote_order_id: text('remote_order_id'),
      returnable_charge: isSet(item.returnable_charge) ? 1 : 0,
      returnable_source_product_id: products.get(idOf(item.returnable_source_product_id)) ?? null,
      // The kitchen got it from the former Host.
      ...{ waiter_name: text('waiter_name'), sent_to_kitchen_at: text('sent_to_kitchen_at') || stamp },
      ...{ created_at: text('created_at') || stamp, updated_at: stamp },
    })
  }
}

/** Its money lies in the drawer of whoever received it. */
function takePart(table_id: number, part: Fields, stamp: string): void {
  if (unlinkedPartials(table_id).some(({ created_at }) => created_at === part.created_at)) return
  const text = (name: string) => textOf(part[name])
  const method = statement<number>(state.db, 'SELECT id FROM payment_methods WHERE code = ?')
  insertRow(state.db, tablePartialPayments, {
    ...{ table_id, payment_method_id: method.pluck().get(text('method_code')) ?? null },
    ...{ method_code: text('method_code'), method_name: text('method_name'), amount: numberOf(part.amount) },
    ...{ received_amount: numberOf(part.received_amount), change_amount: numberOf(part.change_amount) },
    ...{ payer_name: text('payer_name'), operator_name: text('operator_name') },
    ...{ created_at: text('created_at') || stamp, updated_at: stamp },
  })
}
