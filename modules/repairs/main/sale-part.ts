import { idOf } from '../../../common/fields'
import type { SalePart } from '../../../main/sale/parts'
import { noteOrderReturn, orderOfSale } from './order-return'
import { attachSale, serviceOrderForSale } from './order-sale'

/** A service order is charged once, by a sale that takes its prices. */
export const repairsSalePart: SalePart<{ orderId: number }> = {
  name: 'Assistência técnica',
  document: {
    isNamed: ({ technicalOrderId }) => idOf(technicalOrderId) > 0,
    read({ technicalOrderId, items }) {
      const orderId = idOf(technicalOrderId)
      return { ...serviceOrderForSale(orderId, items), origin: { orderId } }
    },
  },
  stored({ id, number, stamp, checkout, answer }, { document }) {
    if (!document) return
    const { orderId } = document.origin
    const { subtotal, discount, total, surcharge } = checkout
    attachSale(orderId, { id, number, stamp }, { subtotal, discount, total, surchargeAmount: surcharge.amount })
    answer.technicalOrderId = orderId
  },
  orderOf: orderOfSale,
  returned(saleId, { stamp, ...goods }) {
    const order = orderOfSale(saleId)
    if (order) noteOrderReturn(order.id, goods, stamp)
  },
}
