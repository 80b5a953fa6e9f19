import { combosUsing, refreshLinkedCombos } from '../catalog/combos'
import { scheduleOperationalSync } from '../changes/schedule'
import { setSetting } from '../frame/settings'

/** Has changed products, and the combos made of them, published to the online store. */
export function queueStorefrontProductSync(productIds: readonly number[], _includeImages = false): void {
  const ids = new Set([...productIds, ...refreshLinkedCombos(), ...combosUsing(productIds)])
  if (!ids.size) return
  setSetting('storefront_pending_sync', '1')
  scheduleOperationalSync('da publicação de produtos no catálogo')
  // TODO(storefront): the store asks for everything that is pending; 900 ms from now it will be sent these products.
}
