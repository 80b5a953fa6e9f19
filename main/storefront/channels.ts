/*
 * Binds the names of the storefront channels to the functions that answer them, and puts the
 * guards around each. The whole map goes through byOperator; what changes the store also needs the
 * settings right, and choosing media and the commerce calls are the owner's. The two readers
 * written here answer at once from the cached record and ask the cloud behind it. What comes back
 * goes into the cache, and a push tells the page to show it.
 */
import { byOperator, byOwner, byRight } from '../access/guards'
import { messageOf } from '../frame/failure'
import { push } from '../frame/push'
import { appendRuntimeLog } from '../frame/runtime-log'
import { getSetting } from '../frame/settings'
import { serverRequest } from '../server/request'
import { checkSlug, createStore, retryCreate } from './create'
import {
  cachedStorefrontProvisioning,
  cacheStorefrontProvisioning,
  refreshStorefrontProvisioning,
  type StorefrontProvisioning,
} from './provisioning'
import {
  askCommerce,
  monthlyMetrics,
  readAvailability,
  readIntegrations,
  saveAvailability,
  searchAddress,
} from './services'
import { applyTemplate, openPublicStore, readStoreConfig, saveStoreConfig } from './settings/config'
import { chooseStoreMedia } from './settings/media'
import { isTemplateList, type StoreTemplate } from './templates'

/** The record as it is known, and the page hears of it when the cloud knows better. */
function knownThenFresh(ask: () => Promise<StorefrontProvisioning>, failed?: (message: string) => void) {
  const known = cachedStorefrontProvisioning()
  // Without a token nobody is asked, and the page learns from false that no push will follow.
  const refreshing = getSetting('auth_token') !== ''
  if (refreshing)
    ask().then(
      ({ fetchedAt }) => {
        // The push carries the cache as it is by then, not the record read above. An ask that
        // returns the known record has the same fetchedAt, so nothing is pushed.
        if (fetchedAt !== known.fetchedAt) push('storefront:provisioning-updated', cachedStorefrontProvisioning())
      },
      error => failed?.(messageOf(error)),
    )
  return { known, refreshing }
}

/** How the online store stands. */
function readProvisioning() {
  const { known, refreshing } = knownThenFresh(
    () => refreshStorefrontProvisioning({ timeout: 3500 }),
    message => appendRuntimeLog(`Situação da loja online: ${message}`),
  )
  return { ...known, localFirst: true, refreshing }
}

/** The looks that a new store can begin with. */
function readTemplates(): { ok: true; rows: StoreTemplate[]; localFirst: true; refreshing: boolean } {
  const { known, refreshing } = knownThenFresh(async () => {
    const { rows } = await serverRequest('/api/storefront/templates', { timeout: 5000, retries: 0, cacheTtl: 0 })
    // Rows of another shape leave the cached templates alone; returning known keeps the page from
    // being told.
    return isTemplateList(rows) ? cacheStorefrontProvisioning({ templates: rows }) : known
  })
  // No failed handler is given above, so a failed request goes unlogged and the cached rows stand.
  return { ok: true, rows: known.templates, localFirst: true, refreshing }
}

export const storefrontChannels = byOperator({
  'storefront:provisioning': readProvisioning,
  'storefront:templates': readTemplates,
  'storefront:slug-check': checkSlug,
  'storefront:config': readStoreConfig,
  'storefront:integrations': readIntegrations,
  'storefront:monthly-metrics': monthlyMetrics,
  'storefront:geocode': searchAddress,
  'storefront:open': openPublicStore,
  'storefront:availability': readAvailability,

  ...byRight(
    'settings',
    {
      'storefront:create': createStore,
      'storefront:retry-create': retryCreate,
      'storefront:save-config': saveStoreConfig,
      'storefront:apply-template': applyTemplate,
      'storefront:save-availability': saveAvailability,
    },
    'Seu operador não tem permissão para alterar a loja online.',
  ),
  'storefront:choose-upload-media': byOwner('enviar mídia para o catálogo', chooseStoreMedia),
  'commerce433:request': byOwner('administrar a loja online', askCommerce),
})
