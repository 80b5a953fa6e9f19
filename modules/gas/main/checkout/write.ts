import { textOf } from '../../../../common/fields'
import { toCents } from '../../../../common/money'
import { lineTotal } from '../../../../common/pricing/totals'
import { portionOf } from '../../../../common/selling/kitchen'
import { deliveryReservations } from '../../../../main/database/schema/deliveries'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { state } from '../../../../main/frame/state'
import type { SaleLine } from '../../../../main/sale/sale-line'
import { noteEvent } from '../orders/events'
import { type OrderLine, writeLines } from '../orders/lines'
import { writeOrder } from '../orders/write'
import type { DeliveryOrderRow } from '../records'
import { deliveryStock524 } from '../stock/units'
import { type PricedCheckout, snapshotOf } from './snapshot'
import type { DeliveryData } from './validate'

type Written = {
  data: DeliveryData
  priced: PricedCheckout
  /** How it is to be paid. */
  terms: Pick<DeliveryOrderRow, 'payment_timing' | 'method_code' | 'method_name' | 'change_for_cents'>
  /** What the cart said besides. */
  choices: Parameters<typeof snapshotOf>[2]
  /** The order that changes, or the request that makes one. */
  order: Pick<DeliveryOrderRow, 'id' | 'version'> | string
  /** The sale that has paid it already. */
  saleId?: number
  stamp: string
}

/** Writes an order from the till with its lines and what it holds of the stock; gives its id. Part of a transaction. */
export function writeCheckout({ data, priced, terms, choices, order, saleId, stamp }: Written): number {
  const { customer, notes, scheduledAt } = data
  const id = writeOrder(
    {
      customer_id: customer.id,
      customer_json: JSON.stringify(customer),
      ...terms,
      subtotal_cents: toCents(priced.subtotal),
      fee_cents: toCents(priced.fee),
      discount_cents: toCents(priced.discount),
      total_cents: toCents(priced.total),
      notes,
      scheduled_at: scheduledAt,
      checkout_json: JSON.stringify(snapshotOf(priced, customer, choices)),
    },
    order,
    stamp,
  )
  writeLines(id, priced.lines.map(orderLineOf))
  statement(state.db, 'DELETE FROM gas_stock_reservations524 WHERE order_id = ?').run(id)
  // A sale has taken the goods from the shelf.
  if (!saleId)
    for (const held of deliveryStock524(priced.lines))
      insertRow(state.db, deliveryReservations, { order_id: id, ...held })
  const details = saleId ? `Pagamento confirmado na venda #${saleId}` : 'Pagamento pendente; sem receita no caixa'
  const isNew = typeof order === 'string'
  noteEvent(isNew ? 'Pedido criado na frente de caixa' : 'Pedido editado no caixa', { orderId: id, details }, stamp)
  return id
}

export const orderLineOf = (line: SaleLine): OrderLine => ({
  product_id: line.id ?? 0,
  variant_id: line.variant_id ?? 0,
  name: line.name,
  variant_name: line.variant_name || packingOf(line),
  sku: textOf(line.sku),
  barcode: textOf(line.barcode),
  catalog_key: textOf(line.product?.cloud_sync_key),
  variant_key: line.variant_cloud_sync_key,
  variant_sku: line.variant_sku,
  variant_barcode: line.variant_barcode,
  unit: line.unit,
  quantity: line.quantity,
  price_cents: toCents(line.base_unit_price),
  total_cents: toCents(lineTotal(line.base_unit_price, line.quantity)),
})

/** Whoever loads the car has to know whether "1 × Suco" is a bottle or a box. */
const packingOf = ({ fraction, product, ...line }: SaleLine): string =>
  fraction?.mode === 'package' ? `${fraction.packageUnit} com ${fraction.unitsPerPackage}` : portionOf(line, product)
