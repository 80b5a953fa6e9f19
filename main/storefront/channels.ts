import { byOperator } from '../access/guards'
import { messageOf } from '../frame/failure'
import { push } from '../frame/push'
import { appendRuntimeLog } from '../frame/runtime-log'
import { getSetting } from '../frame/settings'
import { cachedStorefrontProvisioning, refreshStorefrontProvisioning } from './provisioning'

/** How the online store stands, at once; the page hears of it when the cloud knows better. */
function readProvisioning() {
  const known = cachedStorefrontProvisioning()
  const refreshing = getSetting('auth_token') !== ''
  if (refreshing)
    refreshStorefrontProvisioning({ timeout: 3500 })
      .then(fresh => {
        if (fresh.fetchedAt !== known.fetchedAt) push('storefront:provisioning-updated', fresh)
      })
      .catch(error => appendRuntimeLog(`Situação da loja online: ${messageOf(error)}`))
  return { ...known, localFirst: true, refreshing }
}

export const storefrontChannels = byOperator({ 'storefront:provisioning': readProvisioning })
