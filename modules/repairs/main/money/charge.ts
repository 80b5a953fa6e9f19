import { currency, roundCurrency } from '../../../../common/money'
import { repairTotal } from '../../../../common/selling/repair-total'
import { repairOrders } from '../../../../main/database/schema/repairs'
import { statement } from '../../../../main/database/statements'
import { updateRow } from '../../../../main/database/write-row'
import { state } from '../../../../main/frame/state'
import { isCharged } from '../../common/states'
import { noteEvent } from '../orders/events'
import { storedItems } from '../orders/items'
import { orderRow } from '../orders/read'
import type { RepairOrderRow } from '../records'
import { chargeableOrder } from './chargeable'

/** What a sale came to, in reais: its lines before the surcharge, and what was added and taken off. */
export type Settlement = { subtotal: number; discount: number; surchargeAmount: number; total: number }

type Sale = { id: number; number: string; stamp: string }

/** Marks an order as paid by a sale, whose amounts become its own. Part of the sale's transaction. */
export function attachSale(orderId: number, sale: Sale, settlement: Settlement, agreed: boolean): void {
  const { subtotal, discount, surchargeAmount, total } = settlement
  if (Math.abs(subtotal - discount + surchargeAmount - total) > 0.02)
    throw new Error('Confira os valores finais da assistência antes de concluir.')
  // Whoever has paid gets the order, also when it was cancelled or handed over meanwhile.
  const order = agreed ? orderRow(orderId) : chargeableOrder(orderId)
  if (!order || isCharged(order))
    throw new Error(`A ordem ${order?.order_number ?? orderId} já foi cobrada em outro atendimento.`)
  const { stamp } = sale
  updateRow(state.db, repairOrders, order.id, {
    sale_id: sale.id,
    paid_at: stamp,
    status: order.status === 'delivered' ? order.status : 'paid',
    agreed_discount: order.discount,
    updated_at: stamp,
  })
  takeAmounts(order, settlement, stamp)
  noteEvent(order.id, { status: 'paid', note: `Cobrança registrada na venda ${sale.number || sale.id}.`, stamp })
}

/** The order tells what was really paid for it, and its history why that is another amount. */
export function takeAmounts(order: RepairOrderRow, { surchargeAmount, ...amounts }: Settlement, stamp: string): void {
  const { subtotal, discount, total } = amounts
  updateRow(state.db, repairOrders, order.id, { subtotal, discount, total, updated_at: stamp })
  if (Math.abs(order.total - total) <= 0.009) return
  const note = `Ajuste no checkout: total anterior ${currency(order.total)}; desconto ${currency(discount)}; acréscimo ${currency(surchargeAmount)}; total final ${currency(total)}.`
  noteEvent(order.id, { status: 'paid', note, stamp })
}

export const orderOfSale = (saleId: number): RepairOrderRow | null =>
  statement<RepairOrderRow>(state.db, 'SELECT * FROM technical_service_orders WHERE sale_id = ?').get(saleId) ?? null

/** Its sale was cancelled: the order has its own price again and waits for its money. */
export function freeOrder(order: RepairOrderRow, saleNumber: string, stamp: string): void {
  const discount = roundCurrency(order.agreed_discount ?? 0)
  updateRow(state.db, repairOrders, order.id, {
    sale_id: null,
    paid_at: null,
    status: 'ready',
    discount,
    ...repairTotal(storedItems(order.id), discount),
    agreed_discount: null,
    updated_at: stamp,
  })
  const note = `Venda ${saleNumber} cancelada. A OS pode ser cobrada novamente.`
  noteEvent(order.id, { status: 'ready', note, stamp })
}
