import type { Fields } from '../../../common/fields'
import { statement } from '../../../main/database/statements'
import { state } from '../../../main/frame/state'
import type { SalePart } from '../../../main/sale/parts'
import { isHandedOver, type SaleLine } from '../../../main/sale/sale-line'
import { assertNoOrderWaits, deliveryToPay, writePaidOrder } from './checkout/paid-at-once'
import type { DeliveryData } from './checkout/validate'
import { deliveryDocument, type Receipt } from './money/as-agreed'
import { attachSale } from './money/attach'
import { rewriteOrder } from './money/corrected'
import { endOrder, endWithSale, fromDeliveries } from './money/end-order'
import type { DeliveryOrderRow } from './records'
import { assertUnreservedStock } from './stock/reserved'
import { customersTicket } from './tickets/instead-of-receipt'

/** An order whose money the program has received, or a cart that was paid at the counter and is brought to the customer. */
export type Delivery = { orderId: number; receipt: Receipt } | { data: DeliveryData }

export const gasSalePart: SalePart<Delivery> = {
  name: 'Entregas',
  document: {
    isNamed: payload => Boolean(payload.deliveryCheckout524),
    read({ deliveryCheckout524, requestId, items }) {
      const data = deliveryToPay(deliveryCheckout524 as Fields, requestId)
      const { columns, prepared } = deliveryDocument(null)
      return { lines: items, discount: 0, origin: { data }, columns, prepared }
    },
  },
  check({ lines, requestId }, { document }) {
    if (!document) assertNoOrderWaits(requestId)
    // What an order promised is its own, however the shelf was counted since, and what guests drank nobody can deliver.
    if (!document || 'data' in document.origin) assertUnreservedStock(lines.flatMap(stillHere))
  },
  stored(sale, { document }) {
    if (!document) return
    const { origin } = document
    if ('data' in origin) writePaidOrder(origin.data, sale)
    else attachSale(origin.orderId, sale.id, origin.receipt, sale.stamp)
  },
  corrected(sale, correction) {
    const order = orderOfSale(sale.id)
    if (order) rewriteOrder(order, correction)
  },
  takenBack(sale, { source, ...decision }) {
    const order = orderOfSale(sale.id)
    if (!order || order.status === 'cancelled') return
    if (source === fromDeliveries) endOrder(order, { ...decision, withSale: true })
    else endWithSale(order, decision.stamp)
  },
  receipt: {
    instead: (saleId, settings) => {
      const order = orderOfSale(saleId)
      return order ? customersTicket(order, settings) : ''
    },
  },
}

/** What of a line is still on the shelf: more may have been ordered since it was cooked. */
function stillHere(line: SaleLine): SaleLine[] {
  if (isHandedOver(line)) return []
  const share = 1 - line.handedOver / line.quantity
  return [{ ...line, quantity: line.quantity * share, stock_quantity: line.stock_quantity * share }]
}

const orderOfSale = (saleId: number) =>
  statement<DeliveryOrderRow>(state.db, 'SELECT * FROM gas_orders522 WHERE sale_id = ?').get(saleId)
