import { type Fields, numberOf, textOf } from '../../common/fields'
import { grouped } from '../../common/grouped'
import { toCents } from '../../common/money'
import { restaurantTableItems, restaurantTables, tablePartialPayments } from '../database/schema/service'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import type { Source } from '../sync/people/master/travel'
import { unlinked } from './rows'
import { billsInWords, hasBill, letGoOfBills, takeOverBills } from './take-over'
import type { RestaurantTable } from './types'

type Row = Fields & { id: number; table_id: number }

const itemColumns = `id, table_id, product_id, item_name, product_cloud_sync_key, product_barcode, product_sku, variant_id,
  variant_cloud_sync_key, variant_name, variant_sku, variant_barcode, quantity, unit, fraction_mode, unit_price, total, notes,
  created_at, waiter_name, sent_to_kitchen_at, remote_order_id, fraction_preset_id, returnable_charge, returnable_source_product_id`
const paymentColumns = `id, table_id, method_code, method_name, amount, received_amount, change_amount, payer_name,
  operator_name, created_at`

const tablesAtOnce = 15

/** The tables of a restaurant with what stands on them and what is paid of it, as phones and the cloud show them. */
function* tablesWithBills() {
  const tables = statement<RestaurantTable>(
    state.db,
    'SELECT * FROM restaurant_tables WHERE active = 1 ORDER BY sort_order, name, id',
  ).all()
  // On a full evening they hold thousands of dishes.
  for (let at = 0; at < tables.length; at += tablesAtOnce) {
    const some = tables.slice(at, at + tablesAtOnce)
    const rowsOf = (columns: string, from: string, order: string): Map<string, Row[]> => {
      const ofThem = `${from} AND table_id IN (SELECT value FROM json_each(?)) ORDER BY ${order}`
      const rows = statement<Row>(state.db, `SELECT ${columns} FROM ${ofThem}`).all(
        JSON.stringify(some.map(({ id }) => id)),
      )
      return new Map(grouped(rows, row => String(row.table_id)))
    }
    const items = rowsOf(itemColumns, "restaurant_table_items WHERE status = 'open'", 'created_at, id')
    const payments = rowsOf(paymentColumns, `table_partial_payments WHERE ${unlinked}`, 'id')
    yield some.map(table => withBill(table, items.get(String(table.id)) ?? [], payments.get(String(table.id)) ?? []))
  }
}

function withBill(table: RestaurantTable, ordered: Row[], paid: Row[]) {
  const items = ordered.map(item => ({
    ...item,
    sourceMasterId: String(item.id),
    catalogKey: textOf(item.product_cloud_sync_key),
    unitPriceCents: toCents(numberOf(item.unit_price)),
    totalCents: toCents(numberOf(item.total)),
  }))
  const partialPayments = paid.map(payment => ({
    ...payment,
    sourceMasterId: String(payment.id),
    amountCents: toCents(numberOf(payment.amount)),
  }))
  const itemsTotalCents = items.reduce((sum, { totalCents }) => sum + totalCents, 0)
  const serviceChargeCents = toCents(table.service_charge_amount)
  const originalTotalCents = Math.max(0, itemsTotalCents + serviceChargeCents)
  const paidCents = partialPayments.reduce((sum, { amountCents }) => sum + amountCents, 0)
  const remainingCents = Math.max(0, originalTotalCents - paidCents)
  return {
    ...table,
    sourceMasterId: String(table.id),
    items,
    partialPayments,
    itemsTotalCents,
    serviceChargeCents,
    originalTotalCents,
    paidCents,
    remainingCents,
    totalCents: remainingCents,
    status: remainingCents > 0 || items.length ? 'occupied' : textOf(table.status) || 'available',
    openedByOperatorId: textOf(table.opened_by_operator_id),
    openedByDeviceId: textOf(table.opened_by_device_id),
    openedByDeviceName: textOf(table.opened_by_device_name),
    openedByOperatorName: textOf(table.opened_by_operator_name) || textOf(table.waiter_name),
    openedSource: textOf(table.opened_source) || 'windows',
  }
}

export const tableSource: Source = {
  section: 'restaurantTables',
  madeOf: [restaurantTables, restaurantTableItems, tablePartialPayments],
  read: tablesWithBills,
  inherit: {
    takeOver: takeOverBills,
    isServed: rows => rows.some(hasBill),
    inWords: billsInWords,
    letGo: letGoOfBills,
  },
}
