/*
 * Ties a sale to the repair order it charges, through the hooks that the sale process calls.
 * Before payment the order is read with its prices; once the sale is stored, the order is attached
 * to it, and later corrections, cancellations and returns are passed on. The hooks for an existing
 * sale first look up its order and do nothing when there is none, so ordinary sales pass through
 * untouched.
 */
import { idOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { repairOrders } from '../../../main/database/schema/repairs'
import { statement } from '../../../main/database/statements'
import { updateRow } from '../../../main/database/write-row'
import { state } from '../../../main/frame/state'
import type { Returned, SalePart } from '../../../main/sale/parts'
import type { SaleRow } from '../../../main/sale/store/store-sale'
import { attachSale, freeOrder, orderOfSale, takeAmounts } from './money/charge'
import { serviceOrderForSale } from './money/order-for-sale'
import { repairsAway } from './orders/away'
import { noteEvent, operatorName } from './orders/events'
import type { RepairOrderRow } from './records'

/** A service order is charged once, by a sale that takes its prices. */
export const repairsSalePart: SalePart<{ orderId: number }> = {
  name: 'Assistência técnica',
  document: {
    isNamed: ({ technicalOrderId }) => idOf(technicalOrderId) > 0,
    read({ technicalOrderId, items }) {
      const orderId = idOf(technicalOrderId)
      return { ...serviceOrderForSale(orderId, items), origin: { orderId }, away: `${repairsAway.kind}:${orderId}` }
    },
    // If another sale has charged the order meanwhile, the document is dropped: this sale is kept
    // without the order, and stored below then has nothing to attach.
    whenPaid(document) {
      const paid = paidOrder(document.origin.orderId)
      if (!paid) return { document }
      return { document: null, paidTwice: `A ordem ${paid.order_number} já estava paga pela venda ${paid.sale}.` }
    },
  },
  stored({ id, number, stamp, checkout, answer }, { document }) {
    if (!document) return
    const { orderId } = document.origin
    const { subtotal, discount, total, surcharge, agreed } = checkout
    const settlement = { subtotal, discount, total, surchargeAmount: surcharge.amount }
    attachSale(orderId, { id, number, stamp }, settlement, agreed)
    answer.technicalOrderId = orderId
  },
  corrected(sale, correction) {
    // Corrections of anything but the goods leave the order's amounts alone.
    const order = correction.what === 'goods' && orderOfSale(sale.id)
    if (!order || correction.what !== 'goods') return
    const { lines, surchargeAmount, discount, total, stamp } = correction
    // Rounded once after adding up, so that fractions of a cent from the sum don't reach the
    // order.
    const subtotal = roundCurrency(lines.reduce((sum, line) => sum + line.base_line_gross, 0))
    takeAmounts(order, { subtotal, surchargeAmount, discount, total }, stamp)
  },
  takenBack(sale, { stamp }) {
    const order = orderOfSale(sale.id)
    if (order) freeOrder(order, sale.number, stamp)
  },
  holding: {
    // Null for an order that no existing sale holds.
    holderOf: ({ orderId }) => paidOrder(orderId)?.sale_id ?? null,
    handOver({ orderId }, { from, to, stamp }) {
      const order = orderOfSale(from.id)
      // Hands over only when the sale that gives way still holds this very order; otherwise the
      // order is left as it is.
      if (order?.id === orderId) keepWith(order, to, stamp)
    },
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

/** Another sale has paid the same order, and is the one that stays. */
function keepWith(order: RepairOrderRow, sale: SaleRow, stamp: string): void {
  // The sale's subtotal includes the surcharge while the order keeps the two apart: a subtotal of
  // 105 with a surcharge of 5 becomes 100 and 5.
  const { subtotal, surcharge_amount: surchargeAmount, discount, total } = sale
  updateRow(state.db, repairOrders, order.id, { sale_id: sale.id, paid_at: sale.created_at, updated_at: stamp })
  takeAmounts(order, { subtotal: roundCurrency(subtotal - surchargeAmount), surchargeAmount, discount, total }, stamp)
  const note = `Paga também pela venda ${sale.number}, que fica com a OS.`
  noteEvent(order.id, { status: 'paid', note, stamp })
}

const ways = { credit: 'crédito', cash: 'dinheiro', pix: 'PIX', none: 'acerto separado' }

/**
 * Only adds to the order's history; its amounts and status stay. The money comes in cents, so 7000
 * is written as 70.00.
 */
function noteReturn(orderId: number, { returnId, cents, disposition, cancelled, stamp }: Returned): void {
  const kind = cancelled ? 'Cancelamento da devolução' : 'Devolução'
  const note = `${kind} #${returnId} • ${(cents / 100).toFixed(2)} • ${ways[disposition]}. OS e venda originais preservadas.`
  noteEvent(orderId, { status: 'return', note, stamp, by: operatorName() })
}

/** An order that another sale has charged, with that sale's number. */
const paidOrder = (orderId: number) =>
  statement<{ order_number: string; sale_id: number; sale: string }>(
    state.db,
    `SELECT order_number, sale_id, sales.number AS sale FROM technical_service_orders orders JOIN sales ON sales.id = orders.sale_id
     WHERE orders.id = ?`,
  ).get(orderId)
