import { idOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { statement } from '../../../main/database/statements'
import { state } from '../../../main/frame/state'
import { emitPdvNotification } from '../../../main/notifications/notify'
import type { Returned, SalePart } from '../../../main/sale/parts'
import { attachSale, freeOrder, orderOfSale, takeAmounts } from './money/charge'
import { serviceOrderForSale } from './money/order-for-sale'
import { noteEvent, operatorName } from './orders/events'
import { orderRow } from './orders/read'

/** `chargedBy` is the sale that took the order's money while this one's was on its way. */
type Charged = { orderId: number; chargedBy?: string }

/** A service order is charged once, by a sale that takes its prices. */
export const repairsSalePart: SalePart<Charged> = {
  name: 'Assistência técnica',
  document: {
    isNamed: ({ technicalOrderId }) => idOf(technicalOrderId) > 0,
    read({ technicalOrderId, items }) {
      const orderId = idOf(technicalOrderId)
      return { ...serviceOrderForSale(orderId, items), origin: { orderId } }
    },
    whenPaid(document) {
      const { orderId } = document.origin
      const chargedBy = saleOfOrder(orderId)
      return chargedBy ? { ...document, origin: { orderId, chargedBy } } : document
    },
  },
  stored({ id, number, stamp, checkout, answer }, { document }) {
    if (!document || document.origin.chargedBy) return
    const { orderId } = document.origin
    const { subtotal, discount, total, surcharge, agreed } = checkout
    const settlement = { subtotal, discount, total, surchargeAmount: surcharge.amount }
    attachSale(orderId, { id, number, stamp }, settlement, agreed)
    answer.technicalOrderId = orderId
  },
  afterwards(sale, _, { document }) {
    const { orderId, chargedBy } = document?.origin ?? {}
    if (!orderId || !chargedBy) return
    emitPdvNotification({
      title: 'OS cobrada duas vezes',
      body: `A ordem ${orderRow(orderId)?.order_number ?? orderId} já estava paga pela venda ${chargedBy}. A venda ${sale.number} também recebeu por ela: cancele a venda ${sale.number} e devolva o dinheiro.`,
      route: `/vendas?sale=${sale.id}`,
      type: 'error',
    })
  },
  corrected(sale, correction) {
    const order = correction.what === 'goods' && orderOfSale(sale.id)
    if (!order || correction.what !== 'goods') return
    const { lines, surchargeAmount, discount, total, stamp } = correction
    const subtotal = roundCurrency(lines.reduce((sum, line) => sum + line.base_line_gross, 0))
    takeAmounts(order, { subtotal, surchargeAmount, discount, total }, stamp)
  },
  takenBack(sale, { stamp }) {
    const order = orderOfSale(sale.id)
    if (order) freeOrder(order, sale.number, stamp)
  },
  orderOf(saleId) {
    const order = orderOfSale(saleId)
    return order && { id: order.id, order_number: order.order_number }
  },
  returned(saleId, goods) {
    const order = orderOfSale(saleId)
    if (order) noteReturn(order.id, goods)
  },
}

const ways = { credit: 'crédito', cash: 'dinheiro', pix: 'PIX', none: 'acerto separado' }

function noteReturn(orderId: number, { returnId, cents, disposition, cancelled, stamp }: Returned): void {
  const kind = cancelled ? 'Cancelamento da devolução' : 'Devolução'
  const note = `${kind} #${returnId} • ${(cents / 100).toFixed(2)} • ${ways[disposition]}. OS e venda originais preservadas.`
  noteEvent(orderId, { status: 'return', note, stamp, by: operatorName() })
}

const saleOfOrder = (orderId: number): string | undefined =>
  statement<string>(
    state.db,
    'SELECT s.number FROM technical_service_orders o JOIN sales s ON s.id = o.sale_id WHERE o.id = ?',
  )
    .pluck()
    .get(orderId)
