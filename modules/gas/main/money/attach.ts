/*
 * Ties a sale to the delivery order it pays. The order is checked against the sale first, then
 * marked paid, its counted stock is settled, the sale gets the order's customer and address, and
 * an event is noted. The checks shown here throw before the first write, and the caller's
 * transaction has to hold the rest together.
 */
import { currency, toCents } from '../../../../common/money'
import { deliveryOrders } from '../../../../main/database/schema/deliveries'
import { sales } from '../../../../main/database/schema/sales'
import { statement } from '../../../../main/database/statements'
import { updateRow } from '../../../../main/database/write-row'
import { state } from '../../../../main/frame/state'
import { noteEvent } from '../orders/events'
import { deliveryOrder } from '../orders/read'
import { settleCountedShelf } from '../stock/counted'
import type { Receipt } from './as-agreed'

/** One sale pays an order, once, and to the cent. Nothing else calls an order paid. Part of the sale's transaction. */
export function attachSale(orderId: number, saleId: number, receipt: Receipt, stamp: string): void {
  const { db } = state
  const order = deliveryOrder(orderId)
  // The same sale may come again; only a different one is refused.
  if (order.sale_id && order.sale_id !== saleId) throw new Error('Pedido já recebido em outra venda.')
  if (order.status === 'cancelled') throw new Error('Pedido cancelado.')
  // The sale keeps its total in currency units and the order in cents, so 145 is compared as
  // 14500.
  const total = statement<number>(db, 'SELECT total FROM sales WHERE id = ?').pluck().get(saleId)
  if (toCents(total) !== order.total_cents)
    throw new Error('O total da venda difere do pedido. Confira os produtos e encargos.')
  updateRow(db, deliveryOrders, order.id, {
    sale_id: saleId,
    payment_state: 'paid',
    method_code: receipt.methodCode,
    method_name: receipt.methodName,
    received_cents: receipt.received,
    change_cents: receipt.change,
    paid_at: stamp,
    updated_at: stamp,
    received_by: state.currentOperator?.name ?? '',
    version: order.version + 1,
  })
  // `order` is still the row as read above, from before the payment was written.
  settleCountedShelf(order, stamp)
  const { customer } = order
  updateRow(db, sales, saleId, {
    customer_name: customer.name,
    customer_phone: customer.phone,
    customer_address: customer.address,
    customer_number: customer.number,
    customer_complement: customer.complement,
    customer_neighborhood: customer.neighborhood,
    customer_city: customer.city,
    customer_state: customer.state,
    customer_zip_code: customer.zip_code,
  })
  const details = `${receipt.methodName} • ${currency(order.total_cents / 100)}`
  noteEvent('Pagamento recebido', { orderId: order.id, routeId: order.route_id, details }, stamp)
}
