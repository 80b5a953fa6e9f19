import { numberOf } from '../../../common/fields'
import { createCompanyGate } from '../../frame/company-gate'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import { keepStorefrontCustomers } from '../../storefront/customers/import'
import { sendOrderNews } from '../outbox/background'
import { hasStore, type WithoutStore, withoutStore } from '../store'
import { syncOnlineOrderHistory } from './history'
import { askForNews, type News, takeNews } from './news'
import { notifyPending } from './waiting-notice'

type OrderPoll = {
  ok: true
  count: number
  newOrders: number
  unseenCount: number
  pendingQueueCount: number
  queuePersistent: boolean
}

const oneAtATime = createCompanyGate()

/** Looks after the orders every few seconds while the program runs: what is new, who waits, what is missing. */
export const checkDeliveryOnlineOrders = (): Promise<OrderPoll | WithoutStore> => oneAtATime(lookAfterOrders)

async function lookAfterOrders(): Promise<OrderPoll | WithoutStore> {
  if (!hasStore()) return withoutStore
  const { answer, count, newOrders } = await newsOrList()
  notifyPending()
  keepStorefrontCustomers()
  syncOnlineOrderHistory().catch(error =>
    appendRuntimeLog(`Falha ao sincronizar histórico online: ${messageOf(error)}`),
  )
  return {
    ok: true,
    count,
    newOrders,
    unseenCount: numberOf(answer.unseenCount),
    pendingQueueCount: numberOf(answer.pendingQueueCount ?? answer.unseenCount),
    queuePersistent: answer.queuePersistent !== false,
  }
}

/** Clouds that do not know the first question, or are too busy for it, still list their orders. */
async function newsOrList(): Promise<News> {
  const context = tenantRequestContext()
  try {
    return await askForNews()
  } catch {
    assertTenantRequestContext(context)
    const list = '/api/storefront/orders?limit=60&pageSize=60'
    return takeNews(await serverRequest(list, { timeout: 18_000, retries: 0, cacheTtl: 0 }))
  }
}

/** What a screen needs between two of these rounds. It shows what is known here and waits for nothing. */
export function refreshOrders(): void {
  if (hasStore()) askForNews().catch(() => {})
  sendOrderNews()
}
