import { type Fields, textOf } from '../../common/fields'
import { storedRecord } from '../../common/json'
import { now } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { push } from '../frame/push'
import { appendRuntimeLog } from '../frame/runtime-log'
import { getSetting, setSetting, setSettings } from '../frame/settings'
import { state } from '../frame/state'
import { confirmed, isRefused, mayHaveArrived } from '../server/outcome'
import { serverRequest } from '../server/request'
import { publishAllProducts } from './all-goods'
import {
  cachedStorefrontProvisioning,
  cacheStorefrontProvisioning,
  publicStoreBaseUrl,
  refreshStorefrontProvisioning,
  storefrontOnlineReady,
} from './provisioning'
import type { StorefrontVertical } from './templates'

/** A store that was asked for. It waits whole in a setting until the cloud has answered. */
export type StoreCreationRequest = {
  vertical: StorefrontVertical
  /** The owner pressed the button, or the program asks for a store that comes with the subscription. */
  source: 'pdv' | 'entitlement_auto'
  /** Without a link the cloud chooses one, or asks for the owner. */
  slug: string
  templateKey: string
  resetVisual?: boolean
  /** The program asked, and nobody heard the answer: a store that turns up is this one. */
  unheard?: true
}

export const creationWaits = (): boolean => getSetting('storefront_pending_create') === '1' && !storefrontOnlineReady()

const waitingRequest = (): string => getSetting('storefront_pending_create_payload')

/** Keeps the request, and says whether it is still the one that waits. */
export function askForStore(request: StoreCreationRequest): () => boolean {
  const text = JSON.stringify(request)
  setSettings({
    storefront_pending_create: '1',
    storefront_pending_create_error: '',
    storefront_pending_create_payload: text,
  })
  return () => waitingRequest() === text
}

/**
 * Sends the store that waits; fails where the cloud refuses it, or can't be asked yet. Whether it had to be found out
 * afterwards that the store is there.
 */
export async function sendCreation(timeout: number): Promise<{ reconciled: boolean }> {
  const text = waitingRequest()
  const { vertical } = cachedStorefrontProvisioning()
  const { unheard: _, ...asked } = storedRecord<StoreCreationRequest>(text)
  const request: Partial<StoreCreationRequest> = { vertical, source: 'pdv', ...asked }
  try {
    const answer = await serverRequest('/api/storefront/create', {
      ...{ method: 'POST', body: request, timeout },
      ...{ retries: 0, cacheTtl: 0, routeMode: 'direct-only', priority: 'interactive' },
    })
    keepCreated(request, confirmed(answer))
    return { reconciled: false }
  } catch (error) {
    if (request.source === 'entitlement_auto' && mayHaveArrived(error) && waitingRequest() === text)
      setSetting('storefront_pending_create_payload', JSON.stringify({ ...request, unheard: true }))
    // The link may be taken by this very shop: an earlier request that nobody heard the answer to.
    if ((isRefused(error) || mayHaveArrived(error)) && (await isThere(request))) return { reconciled: true }
    if (isRefused(error) && waitingRequest() === text) dropRequest(request, error)
    throw error
  }
}

async function isThere(request: Partial<StoreCreationRequest>): Promise<boolean> {
  try {
    const { created, slug } = await refreshStorefrontProvisioning({ timeout: 3000 })
    if (!created || (request.slug && textOf(slug) !== request.slug)) return false
    keepCreated(request, {})
    return true
  } catch (error) {
    appendRuntimeLog(`Confirmação rápida da criação: ${messageOf(error)}`)
    return false
  }
}

function keepCreated(request: Partial<StoreCreationRequest>, answer: Fields): void {
  state.db
    .transaction(() => {
      const known = cachedStorefrontProvisioning()
      const slug = textOf(answer.slug) || textOf(request.slug) || textOf(known.slug)
      const publicUrl = textOf(answer.publicUrl) || textOf(known.publicUrl)
      cacheStorefrontProvisioning({
        ...answer,
        ...{ created: true, enabled: true },
        ...(slug && { slug, publicUrl: publicUrl || `${publicStoreBaseUrl()}/${encodeURIComponent(slug)}` }),
      })
      setSetting('storefront_pending_sync', '1')
      if (request.source === 'entitlement_auto') publishAllProducts()
    })
    .immediate()
  setSetting('storefront_last_online_at', now())
  push('storefront:provisioning-updated', cachedStorefrontProvisioning())
}

function dropRequest({ source }: Partial<StoreCreationRequest>, error: unknown): void {
  setSettings({
    storefront_pending_create: '0',
    storefront_pending_create_payload: '',
    // That the cloud wants the owner to ask for it is no fault of theirs.
    storefront_pending_create_error:
      source === 'entitlement_auto' ? '' : messageOf(error) || 'Não foi possível criar a loja.',
  })
  push('storefront:provisioning-updated', cachedStorefrontProvisioning())
}
