/*
 * Recognises a sale by its non-empty onlineOrderId, and ties it to that order through the
 * online_order_id column, where onlineOrderForSale looks for an earlier sale.
 */
import { textOf } from '../../common/fields'
import type { SalePart } from '../sale/parts'
import { onlineOrderForSale } from './order-sale'

export const onlineOrderSalePart: SalePart<{ orderId: string }> = {
  name: 'Pedido online',
  document: {
    isNamed: ({ onlineOrderId }) => textOf(onlineOrderId) !== '',
    read({ onlineOrderId, items }) {
      const orderId = textOf(onlineOrderId)
      return { ...onlineOrderForSale(orderId, items), origin: { orderId }, columns: { online_order_id: orderId } }
    },
  },
}
