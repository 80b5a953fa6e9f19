import { type Fields, textOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import { readFastRemoteCache, refreshFastRemote } from '../frame/remote/fast-remote-cache'
import { serverRequest } from '../server/request'
import { cachedStorefrontProvisioning, requireStorefrontCreated } from './provisioning'
import { type CommerceRequest, commercePaths, type StoreIntegrations } from './types'

/* What the cloud does for the store, and this computer only asks for. */

export const searchAddress = ({ query }: { query: string }): Promise<Fields> =>
  serverRequest('/api/storefront/address-search', { method: 'POST', body: { query: textOf(query) }, timeout: 30_000 })

export async function monthlyMetrics(): Promise<Fields> {
  requireStorefrontCreated()
  return serverRequest('/api/storefront/monthly-metrics', { timeout: 30_000 })
}

export function readIntegrations(): StoreIntegrations {
  const { created } = cachedStorefrontProvisioning()
  const key = 'storefront_integrations'
  if (created)
    void refreshFastRemote(key, () =>
      serverRequest('/api/storefront/integrations', { timeout: 5500, retries: 0, cacheTtl: 0 }),
    )
  const known = recordOf(readFastRemoteCache(key, {}))
  return { ...known, localFirst: true, refreshing: created, pendingCreation: !created }
}

/** Customers book hours at a shop that sells services, which none of the two fronts does. */
export const readAvailability = (): Fields[] => []
export const saveAvailability = (_rows: readonly Fields[]) => ({
  ...{ ok: true, rows: [] as Fields[], ignored: true },
  reason: 'Agenda não pertence à operação atual.',
})

/** Freight, domain, reviews and the like are kept by the cloud's own shop service. */
export async function askCommerce({ path, method = 'GET', data = {} }: CommerceRequest): Promise<Fields> {
  if (!commercePaths.includes(path) || !['GET', 'POST'].includes(method)) throw new Error('Operação de loja inválida.')
  return serverRequest(`/api/commerce433/${path}`, {
    ...{ method, timeout: 20_000, retries: 0, cacheTtl: 0 },
    ...(method === 'POST' && { body: data }),
  })
}
