import { type Fields, idOf, listOf, numberOf, textOf } from '../../common/fields'
import { isRecord, parsed, recordOf } from '../../common/json'
import { dishName } from '../../common/selling/kitchen'
import { isReturnableSaleCharge } from '../../common/selling/line-kinds'
import { amountOf, orderLine } from '../../common/selling/order-line'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import type { SaleLine } from '../sale/sale-line'

/** What the kitchen needs to know of a sale or an order. Made anew for each ticket, never stored. */
export type KitchenOrder = {
  id: number | string
  /** The big title of the ticket. */
  number: string
  source: string
  fulfillment: string
  customerName: string
  customerPhone: string
  shippingAddress: string
  tableName: string
  createdAt: string
  notes: string
  paymentStatus: string
  paymentTiming: string
  paymentMethod: string
  paymentCollectedBy: string
  paymentCollectedMethod: string
  total: number
  items: KitchenItem[]
}

export type KitchenItem = { name: string; quantity: number; unit: string; notes: string; total: number }

/** A stored sale, or an order as whoever took it holds it. With both, the sale counts. */
export type KitchenOrderRequest = {
  saleId?: number
  /** Of a sale that was made just now: what was typed for the kitchen is stored with no sale. */
  saleLines?: readonly SaleLine[]
  order?: Fields
  source?: string
}

export function kitchenOrderData({ saleId, saleLines, order, source = 'local' }: KitchenOrderRequest): KitchenOrder {
  return saleId ? ofSale(saleId, saleLines, source) : ofOrder(order ?? {}, source)
}

/** The lines of an order however they came: as a list, inside a record, or as JSON. */
export function parseKitchenItems(value: unknown): Fields[] {
  if (Array.isArray(value)) return listOf(value)
  if (isRecord(value)) return listOf(value.items ?? value.rows)
  return typeof value === 'string' && value ? parseKitchenItems(parsed(value)) : []
}

function ofSale(saleId: number, saleLines: readonly SaleLine[] | undefined, source: string): KitchenOrder {
  const sale = statement<Fields>(state.db, 'SELECT * FROM sales WHERE id = ?').get(saleId)
  if (!sale) throw new Error('Venda não encontrada para impressão da cozinha.')
  const tableName = statement<string>(state.db, 'SELECT name FROM restaurant_tables WHERE id = ?')
    .pluck()
    .get(idOf(sale.table_id))
  return {
    id: saleId,
    number: textOf(sale.number) || `VENDA ${saleId}`,
    source,
    fulfillment: textOf(sale.fulfillment_type) || 'in_store',
    // Others may sit at the table by now: their name is no help.
    customerName: textOf(sale.customer_name) || 'Balcão',
    customerPhone: '',
    shippingAddress: '',
    tableName: textOf(tableName),
    createdAt: textOf(sale.created_at) || now(),
    notes: textOf(sale.notes),
    paymentStatus: 'paid',
    paymentTiming: 'now',
    paymentMethod: '',
    paymentCollectedBy: '',
    paymentCollectedMethod: '',
    total: numberOf(sale.total),
    items: saleLines ? saleLines.filter(line => !isReturnableSaleCharge(line)).map(ofLine) : storedItems(saleId),
  }
}

const ofLine = (line: SaleLine): KitchenItem => ({
  name: dishName(line.name, line, line.product),
  quantity: line.quantity,
  unit: line.unit,
  notes: textOf(line.notes),
  total: line.total,
})

const storedItems = (saleId: number): KitchenItem[] =>
  statement<Fields>(state.db, 'SELECT * FROM sale_items WHERE sale_id = ? ORDER BY id')
    .all(saleId)
    .map(item => ({
      name: textOf(item.description) || `Item ${item.id}`,
      quantity: numberOf(item.quantity) || 1,
      unit: textOf(item.unit) || 'UN',
      notes: textOf(item.notes),
      total: numberOf(item.total),
    }))

/** The first of these fields that says something. */
const first = (record: Fields, ...names: string[]): string => {
  const name = names.find(name => record[name] !== 0 && textOf(record[name]))
  return name ? textOf(record[name]) : ''
}

const addressParts = ['street', 'number', 'complement', 'neighborhood', 'city', 'state', 'zip']

/** Each source of orders has its own words for the same thing. */
function ofOrder(order: Fields, source: string): KitchenOrder {
  const customer = recordOf(order.customer)
  const id = first(order, 'id', 'order_id')
  const tableNumber = first(order, 'table_number')
  const items = parseKitchenItems(
    order.items ?? order.order_items ?? order.items_json ?? order.products ?? order.cart_json,
  )
  return {
    id,
    number: first(order, 'order_number', 'number') || `PEDIDO ${id}`,
    source,
    fulfillment: first(order, 'fulfillment', 'fulfillment_type', 'delivery_type') || 'delivery',
    customerName: first(order, 'customer_name') || first(customer, 'name') || first(order, 'name') || 'Cliente',
    customerPhone: first(order, 'customer_phone') || first(customer, 'phone'),
    shippingAddress:
      first(order, 'shipping_address') ||
      addressParts
        .map(part => first(order, `shipping_${part}`))
        .filter(Boolean)
        .join(' • '),
    tableName: first(order, 'table_name') || (tableNumber && `Mesa ${tableNumber}`),
    createdAt: first(order, 'created_at', 'createdAt') || now(),
    notes: first(order, 'notes', 'observations', 'customer_notes', 'order_notes'),
    paymentStatus: first(order, 'payment_status', 'collection_status', 'status'),
    paymentTiming: first(order, 'payment_timing'),
    paymentMethod: first(order, 'payment_detail_method', 'payment_method'),
    paymentCollectedBy: first(order, 'payment_collected_by'),
    paymentCollectedMethod: first(order, 'payment_collected_method'),
    total: amountOf(order, ['total'], ['total_cents']),
    items: items.map((item, at) => {
      const { name, variant_name, quantity, unit, notes, total } = orderLine(item, `Item ${at + 1}`)
      return { name: dishName(name, { ...item, variant_name }), quantity, unit, notes, total }
    }),
  }
}
