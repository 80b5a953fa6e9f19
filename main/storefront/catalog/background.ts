import { getSetting } from '../../frame/settings'
import { flushStorefrontPending } from '../pending'
import { storefrontOnlineReady } from '../provisioning'
import { photosChanged } from './photos'
import { attendPublishing } from './product-queue'
import { syncStorefront } from './publish'

/** A shop without a store is asked about it every ten minutes, not with each product that it saves. */
export const publishChanges = (): void =>
  attendPublishing({
    publish: async () => storefrontOnlineReady() && syncStorefront(),
    photosChanged: ids => storefrontOnlineReady() && photosChanged(ids),
  })

/** Everything that waits for the online store: what was decided about it, and what it doesn't know of the goods. */
export async function keepStoreCurrent(): Promise<void> {
  if (!getSetting('auth_token')) return
  try {
    await flushStorefrontPending()
  } finally {
    if (storefrontOnlineReady()) await syncStorefront()
  }
}
