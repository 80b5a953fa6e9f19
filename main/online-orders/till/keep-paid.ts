import { type Fields, idOf, textOf } from '../../../common/fields'
import { isCalledOff } from '../../../common/selling/order-steps'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { secondPaymentOf } from '../../sale/store/second-payment'
import { applyLocalOrderAction } from '../actions'
import { inboxRow } from '../inbox'
import { orderIdOf } from '../order'
import { type ChargingSale, orderPart, paymentsOf } from '../sale-of-order'
import { holdOrder, tellPaid } from './tell-paid'

/**
 * Two tills had charged an order, and the other one has taken its sale back without knowing how this one stands: to the
 * cloud the order waits for its money, or is paid by a sale that is gone, too. It is paid as long as a sale of this computer
 * is. Answers whether the cloud is to hear of any.
 */
export function keepPaid(copies: readonly Fields[]): boolean {
  const told = copies.filter(copy => {
    const id = orderIdOf(copy)
    const order = inboxRow(id)
    if (!order || isCalledOff(order) || isOnItsWay(id)) return false
    return order.collection_status === 'paid' ? letGo(id, textOf(copy.payment_collected_sale_id)) : keep(id)
  })
  return told.length > 0
}

/** What was done here is still to be told, or the cloud has refused it. */
const isOnItsWay = (orderId: number): boolean =>
  statement(
    state.db,
    "SELECT 1 FROM online_order_outbox WHERE remote_id = ? AND (status IN ('pending', 'sending') OR (status = 'refused' AND action IN ('mark_paid', 'mark_pending')))",
  ).get(orderId) !== undefined

function keep(orderId: number): boolean {
  const known = paymentsOf(orderId).find(({ sale }) => sale)
  // Another register tells of its own sales.
  if (known?.by === 'another till') return false
  const second = known ? undefined : secondPaymentOf<{ orderId: string }>(orderPart, it => idOf(it.orderId) === orderId)
  const saleId = (known?.sale ?? second)?.id
  if (!saleId) return false
  state.db
    .transaction(() => {
      if (second) holdOrder(second.id, String(orderId), now())
      tellPaid(orderId, saleId)
    })
    .immediate()
  return true
}

function letGo(orderId: number, saleId: string): boolean {
  const gone = statement<ChargingSale>(
    state.db,
    "SELECT id, operator_name, sync_uuid FROM sales WHERE sync_uuid = ? AND status IN ('cancelled', 'refunded')",
  ).get(saleId)
  if (!gone || paymentsOf(orderId, { besides: gone }).length) return false
  applyLocalOrderAction(orderId, 'mark_pending', { operator: gone.operator_name ?? '', saleId })
  return true
}
