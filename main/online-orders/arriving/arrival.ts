import { type Fields, idOf, textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { push } from '../../frame/push'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { emitPdvNotification } from '../../notifications/notify'
import { cacheOnlineOrders, type InboxRow, inboxRow, markSeenLocal } from '../inbox'
import { activeStatuses, normalizeOrder, type OnlineOrder } from '../order'
import { sendToKitchen } from './kitchen-ticket'
import { leadingTo, waitingNoticeId } from './notice'

export type OrderArrival =
  { ok: false; ignored: true } | { ok: true; duplicate: true } | { ok: true; printed: boolean; printError: string }

/** Orders that somebody at this till is placing for a customer on the phone: their answers are still on the way. */
let beingTaken = 0

/**
 * Whoever hears of orders first hands them over here. Each is told and sent to the kitchen once, at once, whatever becomes
 * of the paper of the others.
 */
export function ordersArrived(orders: readonly OnlineOrder[]): void {
  // One of them may be what this till is just placing: what is left now is told with the next ones.
  if (beingTaken) return
  for (const order of [...orders].sort((one, other) => one.remote_id - other.remote_id))
    handleDeliveryOrderArrival(order).catch(error =>
      appendRuntimeLog(`Pedido ${order.order_number} sem aviso: ${messageOf(error)}`),
    )
}

/** What is stored and was told to nobody: the program ended in between, or another way brought it first. */
export const untoldOrders = (): OnlineOrder[] =>
  statement<InboxRow>(state.db, 'SELECT * FROM online_order_inbox WHERE announced_at IS NULL')
    .all()
    .filter(({ status }) => activeStatuses.has(status))
    .map(({ order_json, remote_id }) => normalizeOrder({ ...storedRecord(order_json), id: remote_id }))

/**
 * Places an order for a customer on the phone. Whoever places it knows of it, and says whether the kitchen gets a ticket.
 * When the answer is lost, the order comes like any other.
 */
export async function takingOrder<Answer>(
  place: () => Promise<Answer>,
  orderIn: (answer: Answer) => unknown,
): Promise<Answer> {
  beingTaken++
  try {
    const answer = await place()
    const { remote_id } = normalizeOrder(orderIn(answer))
    cacheOnlineOrders([orderIn(answer)])
    claim(remote_id)
    markSeenLocal(remote_id, state.currentOperator?.name)
    return answer
  } finally {
    beingTaken--
  }
}

const storedIdOf = (order: Fields): number =>
  [order.id, order.remote_id, order.order_id].map(idOf).find(id => id && inboxRow(id)) ?? 0

/** True for the first who asks. */
const claim = (id: number): boolean =>
  statement(
    state.db,
    'UPDATE online_order_inbox SET announced_at = ? WHERE remote_id = ? AND announced_at IS NULL',
  ).run(now(), id).changes > 0

function isFirstTime(order: Fields, key: string): boolean {
  const id = storedIdOf(order)
  if (id) return claim(id)
  // Nothing is stored of it that could remember this.
  if (getSetting('delivery_last_auto_print_order').trim() === key) return false
  setSetting('delivery_last_auto_print_order', key)
  return true
}

/** Tells of an order and sends it to the kitchen, once. The answer waits for its ticket. */
export async function handleDeliveryOrderArrival(order: Fields = {}): Promise<OrderArrival> {
  const key = [order.id, order.remote_id, order.order_id, order.order_number]
    .map(value => (value === 0 ? '' : textOf(value)))
    .find(Boolean)
  if (!key) return { ok: false, ignored: true }
  if (!isFirstTime(order, key)) return { ok: true, duplicate: true }
  tell(order, key)
  return { ok: true, ...(await sendToKitchen(order, storedIdOf(order))) }
}

function tell(order: Fields, key: string): void {
  emitPdvNotification({
    id: waitingNoticeId(key),
    title: `Novo pedido ${textOf(order.order_number) || `#${key}`}`,
    body: `${textOf(order.customer_name) || 'Cliente'} • ${order.fulfillment === 'pickup' ? 'Retirada' : 'Entrega'}`,
    type: 'order',
    ...leadingTo(key),
  })
  push('delivery:new-order', { order })
}
