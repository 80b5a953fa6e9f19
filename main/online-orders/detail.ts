import { type Fields, idOf, listOf, numberOf, textOf } from '../../common/fields'
import { storedRecord } from '../../common/json'
import { dishName } from '../../common/selling/kitchen'
import { orderLine } from '../../common/selling/order-line'
import { inboxRow } from './inbox'
import { goodsOfLine } from './line-product'
import { sourceOf } from './list'
import { holdingPayment } from './sale-of-order'

export type OnlineOrderDetail = ReturnType<typeof onlineDetail>

/** An order from outside the shop in the shape of a sale, as the screens that show both read it. */
export function onlineDetail(orderId: unknown) {
  const row = inboxRow(idOf(orderId))
  if (!row) throw new Error('Pedido online não encontrado no cache.')
  const order: Fields = storedRecord(row.order_json)
  const { remote_id, total, collection_status, payment_label } = row
  return {
    online: true as const,
    sale: {
      ...row,
      ...{ id: `online:${remote_id}`, number: row.order_number, total, subtotal: total, discount: 0 },
      ...{ payment_status: collection_status, payment_method: payment_label, sale_channel: 'online' },
      ...{ fulfillment_type: row.fulfillment, ...sourceOf(order), net_profit: 0 },
      /** Nobody can say that it waits for its money. */
      payment_held: holdingPayment(remote_id) !== undefined,
    },
    items: listOf(order.items).map((item, at) => itemOf(item, at, order)),
    payments: [
      {
        method_name: payment_label,
        amount: total,
        received_amount: collection_status === 'paid' ? total : 0,
        change_amount: numberOf(order.cash_change_for_cents) / 100,
        status: collection_status,
      },
    ],
    order,
    fiscalDocument: null,
    fiscalQueue: null,
  }
}

function itemOf(item: Fields, at: number, order: Fields) {
  const line = orderLine(item, 'Item online')
  const { productId, name, variant_name } = goodsOfLine(item, line, order)
  return {
    id: productId ?? (idOf(item.id) || at + 1),
    source_item_id: item.id ?? null,
    /** By its place the till names the line that it charges. */
    online_order_item_id: at + 1,
    ...{ product_local_id: productId, product_id: productId },
    ...{ name, description: dishName(name, { variant_name }), variant_name },
    ...{ barcode: textOf(item.barcode) || textOf(item.ean), sku: textOf(item.sku) },
    ...{ quantity: line.quantity, unit: line.unit, price: line.price, unit_price: line.price, total: line.total },
    ...{ cost: 0, notes: line.notes },
  }
}

/** The same order in one record, as who follows orders reads it. Where both say something, the sale holds. */
export function flattenOnlineDetail({ sale, order, items }: OnlineOrderDetail, orderId: unknown): Fields {
  const first = (...ids: unknown[]) => ids.map(idOf).find(Boolean) ?? 0
  return {
    ...order,
    ...sale,
    id: first(order.id, order.remote_id, sale.remote_id, orderId),
    remote_id: first(order.remote_id, order.id, sale.remote_id, orderId),
    order_number: textOf(order.order_number) || sale.number,
    customer_name: textOf(order.customer_name) || sale.customer_name,
    items: items.length ? items : listOf(order.items),
    ...{ offline: false, localFirst: true, detailError: '' },
  }
}
