import { type Fields, idOf } from '../../common/fields'
import { now } from '../frame/clock'
import { push } from '../frame/push'
import { state } from '../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { serverRequest } from '../server/request'
import { ordersArrived } from './arriving/arrival'
import { flattenOnlineDetail, onlineDetail } from './detail'
import { cacheOnlineOrders, markSeenLocal } from './inbox'
import { orderIn } from './order'

/** Who looks at an order now. */
export const operatorName = (): string => state.currentOperator?.name || state.currentOperator?.username || 'PDV'

const flatDetail = (id: number): Fields => flattenOnlineDetail(onlineDetail(id), id)

/** An order as somebody opens it: what is known here at once, and what the cloud knows better as soon as it answers. */
export function openOrder({ id: asked }: { id?: unknown } = {}): Fields {
  const id = idOf(asked)
  if (!id) throw new Error('Pedido inválido.')
  const operator = operatorName()
  const known = markSeenLocal(id, operator) !== null
  // The order stands there as it is known: the next opening asks again.
  refresh(id, operator, known).catch(() => {})
  return known ? flatDetail(id) : awaited(id)
}

const awaited = (id: number): Fields => ({
  ...{ id, remote_id: id, items: [], localFirst: true, refreshing: true },
  detailError: 'Sincronizando os itens deste pedido em segundo plano.',
})

async function refresh(id: number, operator: string, known: boolean): Promise<void> {
  const context = tenantRequestContext()
  const once = { retries: 0, cacheTtl: 0, priority: 'realtime' } as const
  const seen = serverRequest(`/api/storefront/orders/${id}/seen`, {
    ...once,
    method: 'POST',
    timeout: 3500,
    body: { operator },
  }).catch(() => {})
  const answer = await serverRequest(`/api/storefront/orders/${id}`, { ...once, timeout: 6500 })
  await seen
  assertTenantRequestContext(context)
  const { fresh, changed } = cacheOnlineOrders([orderIn(answer)])
  ordersArrived(fresh)
  // What the page shows already is not sent again.
  if ((known && !changed) || !markSeenLocal(id, operator)) return
  push('storefront:order-detail-updated', { id, detail: flatDetail(id), at: now() })
  push('online-orders:updated', { id, at: now() })
}
