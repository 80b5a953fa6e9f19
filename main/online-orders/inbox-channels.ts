/*
 * Answers the screens that list, open, follow and check online orders. Reading goes to the local
 * inbox, and the channels that call refreshOrders do not wait for it, so an answer can be older
 * than what the cloud has by then. Only the sync and the pickup code wait for the cloud and fail
 * with it. Marking as seen writes here first and leaves the telling to the outbox.
 */
import { idOf, isSet, textOf } from '../../common/fields'
import { byOperator } from '../access/guards'
import { askStore, queryOf } from '../delivery/answers'
import { now } from '../frame/clock'
import { push } from '../frame/push'
import { serverRequest } from '../server/request'
import { takeOrders } from './arriving/news'
import { refreshOrders } from './arriving/poll'
import { onlineDetail } from './detail'
import { cacheOnlineOrders, markSeenLocal } from './inbox'
import { type OnlineOrderFilter, onlineRows } from './list'
import { operatorName } from './open-order'
import { orderIn } from './order'
import { enqueueSeenAck, enqueueViewAck } from './outbox/acknowledgements'
import { sendOrderNews } from './outbox/background'
import { onlineQueueStatus, outboxStatus } from './outbox/status'
import { hasStore } from './store'

/** A screen that follows orders shows more of them than a list that is paged through. */
const followed = (filter: OnlineOrderFilter = {}) => onlineRows({ ...filter, pageSize: filter.pageSize || 120 })

/**
 * One attempt, and no answer out of a cache.
 */
const once = { retries: 0, cacheTtl: 0 } as const

/** The cloud's own list, for who wants to be sure. It fails where the cloud can't be asked. */
async function syncOrders(filter: OnlineOrderFilter = {}) {
  // Without a store this is an empty list and no error, unlike the pickup check, which throws.
  if (!hasStore()) return { rows: [], disabled: true as const, unseenCount: 0 }
  const answer = await serverRequest(`/api/storefront/orders?${queryOf(filter)}`, { ...once, timeout: 8500 })
  const { fresh, count } = await takeOrders(answer.rows)
  // The local rows are read after takeOrders is done, so they include what it has just stored.
  return { ...answer, fresh, count, local: followed(filter) }
}

function markSeen({ id, operator }: { id?: unknown; operator?: unknown } = {}) {
  const by = textOf(operator) || operatorName()
  const row = markSeenLocal(id, by)
  enqueueSeenAck(id, by)
  enqueueViewAck(id, by)
  // Both acknowledgements are queued before the sending starts.
  sendOrderNews()
  // For an order that is not in the inbox the row is null, and just the two flags come back.
  return { ...row, ackQueued: true as const, viewQueued: true as const }
}

/** The customer shows a code at the counter. Only the cloud knows it. */
async function verifyPickup({ id: asked, code, operator }: { id?: unknown; code?: unknown; operator?: unknown } = {}) {
  if (!hasStore()) throw new Error('Conecte o PDV ao Cloud para validar o código de retirada.')
  const id = idOf(asked)
  if (!id) throw new Error('Pedido de retirada inválido.')
  // "123 456" becomes 123456 and a seventh digit is cut off; "12a45" leaves four digits and is
  // refused before the cloud is asked.
  const digits = textOf(code).replace(/\D/g, '').slice(0, 6)
  if (digits.length < 6) throw new Error('Digite os 6 números do código de retirada.')
  const answer = await askStore(`orders/${id}/pickup-verify`, {
    ...{ method: 'POST', timeout: 8500, priority: 'interactive' },
    body: { code: digits, operator: textOf(operator) || operatorName() },
  })
  const order = orderIn(answer)
  // Stored before the push, so that a screen that reads again on hearing it finds the new copy.
  cacheOnlineOrders([order])
  push('online-orders:updated', { id, at: now() })
  // A false in the answer itself counts; the order is consulted only where the answer says
  // nothing.
  return { ...order, requiresPayment: isSet(answer.requiresPayment ?? order.requiresPayment) }
}

/** The orders that this computer knows: each answer is there at once, and what is newer is on its way. */
export const inboxChannels = byOperator({
  'online-orders:list'(filter: OnlineOrderFilter = {}) {
    refreshOrders()
    return onlineRows(filter)
  },
  'online-orders:detail'({ id }: { id?: unknown } = {}) {
    refreshOrders()
    return onlineDetail(id)
  },
  'online-orders:pending': () => onlineRows({ unseenOnly: true, pageSize: 100 }),
  'online-orders:live'(filter: OnlineOrderFilter = {}) {
    // Read before the refresh begins: these rows are what was known until now.
    const rows = followed(filter)
    if (!hasStore()) return { ...rows, disabled: true as const, offline: true }
    refreshOrders()
    return { ...rows, offline: false, localFirst: true as const, refreshing: true }
  },
  'online-orders:sync': syncOrders,
  'online-orders:mark-seen': markSeen,
  'online-orders:pickup-verify': verifyPickup,
  'online-orders:outbox-status': outboxStatus,
  'online-orders:queue-status'() {
    refreshOrders()
    return { ...onlineQueueStatus(), offline: false, refreshing: true }
  },
})
