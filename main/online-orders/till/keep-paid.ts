import { idOf } from '../../../common/fields'
import { isCalledOff } from '../../../common/selling/order-steps'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { secondPaymentOf } from '../../sale/store/second-payment'
import { inboxRow } from '../inbox'
import { orderPart, saleOfOrder } from '../sale-of-order'
import { holdOrder, tellPaid } from './tell-paid'

/**
 * Two tills had charged an order, and the other one has taken its sale back without knowing of this one: to the cloud the
 * order waits for its money. It is paid as long as a sale of this computer is. Answers whether the cloud is to hear of any.
 */
export function keepPaid(orderIds: readonly number[]): boolean {
  const unpaid = orderIds.filter(id => {
    const order = inboxRow(id)
    return order && order.collection_status !== 'paid' && !isCalledOff(order) && !isOnItsWay(id)
  })
  return unpaid.filter(keep).length > 0
}

/** What was done here is still to be told, or the cloud has refused it. */
const isOnItsWay = (orderId: number): boolean =>
  statement(
    state.db,
    "SELECT 1 FROM online_order_outbox WHERE remote_id = ? AND (status IN ('pending', 'sending') OR (status = 'refused' AND action = 'mark_paid'))",
  ).get(orderId) !== undefined

function keep(orderId: number): boolean {
  const known = saleOfOrder(orderId)
  // Another register tells of its own sales.
  if (known && known.id < 0) return false
  const second = known ? undefined : secondPaymentOf<{ orderId: string }>(orderPart, it => idOf(it.orderId) === orderId)
  const saleId = known?.id ?? second?.id
  if (!saleId) return false
  state.db
    .transaction(() => {
      if (second) holdOrder(second.id, String(orderId), now())
      tellPaid(orderId, saleId)
    })
    .immediate()
  return true
}
