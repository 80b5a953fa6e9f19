import { type Fields, idOf, numberOf, textOf } from '../../common/fields'
import { isRecord } from '../../common/json'
import { now } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { push } from '../frame/push'
import { appendRuntimeLog } from '../frame/runtime-log'
import { getSetting, setSetting } from '../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { serverRequest } from '../server/request'
import { ordersArrived, untoldOrders } from './arrival'
import { syncOnlineOrderHistory } from './history'
import { cacheInTurns } from './inbox'
import { sharedRun } from './shared-run'
import { hasStore, type WithoutStore, withoutStore } from './store'

type OrderPoll = {
  ok: true
  count: number
  newOrders: number
  unseenCount: number
  pendingQueueCount: number
  queuePersistent: boolean
}

const poll = sharedRun(checkDeliveryOnlineOrdersOnce)

/** Asks the cloud for new and changed orders, every few seconds while the program runs. */
export const checkDeliveryOnlineOrders = poll.start
export const forgetOrderPoll = poll.forget

async function checkDeliveryOnlineOrdersOnce(): Promise<OrderPoll | WithoutStore> {
  if (!hasStore()) return withoutStore
  const answer = await askForNews()
  const rows = [answer.rows, answer].find(Array.isArray) as unknown[] | undefined
  const { count, fresh, changed } = await cacheInTurns(rows)

  // Only now, and only by what came: what a stop in the middle or half an answer left out is asked for again.
  if (rows) keepCursors(answer, rows)
  ordersArrived(untoldOrders())
  if (changed) push('online-orders:updated', { id: 0, at: now() })
  // TODO(storefront): whoever still waits is told of again here, and the store's customers are fetched.
  syncOnlineOrderHistory().catch(error =>
    appendRuntimeLog(`Falha ao sincronizar histórico online: ${messageOf(error)}`),
  )
  return {
    ok: true,
    count,
    newOrders: fresh.length,
    unseenCount: numberOf(answer.unseenCount),
    pendingQueueCount: numberOf(answer.pendingQueueCount ?? answer.unseenCount),
    queuePersistent: answer.queuePersistent !== false,
  }
}

function keepCursors(answer: Fields, rows: readonly unknown[]): void {
  const ids = rows.filter(isRecord).map(({ id, remote_id }) => idOf(id) || idOf(remote_id))
  const before = idOf(getSetting('online_orders_live_last_id'))
  const lastId = ids.reduce((last, id) => Math.max(last, id), Math.max(before, idOf(answer.latestId)))
  if (lastId) setSetting('online_orders_live_last_id', lastId)
  const updatedAt = textOf(answer.latestUpdatedAt) || textOf(answer.latest_updated_at)
  if (updatedAt) setSetting('online_orders_live_updated_at', updatedAt)
}

/** Clouds that do not know the first question, or are too busy for it, still list their orders. */
async function askForNews(): Promise<Fields> {
  const context = tenantRequestContext()
  const updatedAfter = getSetting('online_orders_live_updated_at')
  const query = new URLSearchParams({
    lastId: String(idOf(getSetting('online_orders_live_last_id'))),
    ...(updatedAfter && { updatedAfter }),
  })
  try {
    return await serverRequest(`/api/storefront/orders/live?${query}`, { timeout: 12_000, retries: 0, cacheTtl: 0 })
  } catch {
    assertTenantRequestContext(context)
    return serverRequest('/api/storefront/orders?limit=60&pageSize=60', { timeout: 18_000, retries: 0, cacheTtl: 0 })
  }
}
