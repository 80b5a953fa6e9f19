/*
 * Answers what happened at one table lately. The items brought are limited by hours, while the
 * sales are limited by number and may be older. Each sale is read with its own items and payments.
 * Nothing is written.
 */
import { type Fields, idOf } from '../../../common/fields'
import type { saleItems, salePayments, sales } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import type { RestaurantTable, TableItem } from '../types'
import { readTable } from './list'
import { wholeBetween } from './numbers'

type Addition = Pick<
  TableItem,
  | 'id'
  | 'product_id'
  | 'variant_name'
  | 'quantity'
  | 'total'
  | 'notes'
  | 'status'
  | 'created_at'
  | 'updated_at'
  | 'waiter_name'
> & { name: string; price: number }

/**
 * The same list makes the query and the type of its rows, so a column added here reaches both.
 */
const saleColumns = [
  ...(['id', 'number', 'total', 'subtotal', 'discount', 'payment_method', 'payment_status', 'status'] as const),
  ...(['operator_name', 'customer_name', 'created_at', 'business_date', 'business_time'] as const),
]
const paymentColumns = [
  ...(['method_name', 'method_code', 'amount', 'received_amount', 'change_amount'] as const),
  ...(['status', 'created_at', 'payer_name'] as const),
]
type Item = Pick<RowOf<typeof saleItems>, 'id' | 'variant_name' | 'quantity' | 'unit' | 'total' | 'table_added_at'> & {
  name: string
  price: number
}
type TableSale = Pick<RowOf<typeof sales>, (typeof saleColumns)[number]> & {
  items: Item[]
  payments: Pick<RowOf<typeof salePayments>, (typeof paymentColumns)[number]>[]
}
type TableHistory = {
  table: Pick<RestaurantTable, 'id' | 'code' | 'name'>
  hours: number
  generatedAt: string
  additions: Addition[]
  sales: TableSale[]
}

/** What was brought to a table lately, and how its last guests paid. */
export function tableHistory(asked: Fields = {}): TableHistory {
  if (!idOf(asked.id)) throw new Error('Mesa inválida.')
  // Only an active table is found, so an archived one is refused with the second message.
  const table = readTable(asked)
  if (!table) throw new Error('Mesa não encontrada.')
  const { id, code, name } = table
  // From one hour up to 90 days, with five hours where nothing is asked.
  const hours = wholeBetween(1, 2160, asked.hours, 5)
  // The query compares created_at as text, which works only while stored stamps have this same ISO
  // form. Five hours back from 12:00 gives 07:00.
  const since = new Date(Date.now() - hours * 3_600_000).toISOString()
  // Items of every status are shown, also those already paid for; beyond 300 the oldest are
  // dropped.
  const additions = statement<Addition>(
    state.db,
    `SELECT id, product_id, item_name AS name, variant_name, quantity, unit_price AS price, total, notes, status, created_at, updated_at,
       waiter_name
     FROM restaurant_table_items WHERE table_id = ? AND created_at >= ? ORDER BY created_at DESC, id DESC LIMIT 300`,
  ).all(id, since)
  return {
    table: { id, code, name },
    ...{ hours, generatedAt: now(), additions },
    sales: salesOf(id, wholeBetween(1, 20, asked.saleLimit, 5)),
  }
}

/**
 * Sales that stand for partial payments are left out, as are cancelled ones. Each sale costs two
 * more queries, so at most twenty are read.
 */
const salesOf = (tableId: number, most: number): TableSale[] =>
  statement<Omit<TableSale, 'items' | 'payments'>>(
    state.db,
    `SELECT ${saleColumns.join(', ')} FROM sales
     WHERE table_id = ? AND status NOT IN ('cancelled', 'table_partial') ORDER BY created_at DESC, id DESC LIMIT ?`,
  )
    .all(tableId, most)
    .map(sale => ({ ...sale, items: itemsOf(sale.id), payments: paymentsOf(sale.id) }))

/**
 * Name and price are those stored with the sale, whatever the product is called today.
 */
const itemsOf = (saleId: number) =>
  statement<Item>(
    state.db,
    `SELECT id, description AS name, variant_name, quantity, unit, unit_price AS price, total, table_added_at
     FROM sale_items WHERE sale_id = ? ORDER BY id`,
  ).all(saleId)

/**
 * A cancelled payment isn't shown, though its sale is.
 */
const paymentsOf = (saleId: number) =>
  statement<TableSale['payments'][number]>(
    state.db,
    `SELECT ${paymentColumns.join(', ')} FROM sale_payments WHERE sale_id = ? AND status <> 'cancelled' ORDER BY id`,
  ).all(saleId)
