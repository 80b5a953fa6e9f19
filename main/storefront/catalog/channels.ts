import { byOperator, byRight } from '../../access/guards'
import { flushStorefrontPending } from '../pending'
import { productLinks, publishProduct } from './one-product'
import { type CatalogPublish, syncStorefront } from './publish'

/** Sends all that the shop sells, and whatever else waits for the store. */
async function publishEverything({ includeImages = true }: { includeImages?: boolean } = {}): Promise<CatalogPublish> {
  await flushStorefrontPending().catch(() => {})
  return syncStorefront({ includeImages, everything: true })
}

/** Customers subscribe at a shop that sells services, which none of the two fronts does. */
const publishMemberships = () => ({
  ...{ ok: true, skipped: true, count: 0 },
  reason: 'Assinaturas não pertencem à operação atual.',
})

export const storefrontCatalogChannels = byOperator({
  ...byRight(
    'settings',
    { 'storefront:sync': publishEverything, 'storefront:memberships:sync': publishMemberships },
    'Seu operador não tem permissão para publicar na loja online.',
  ),
  // Whoever edits a product publishes it with each save.
  'storefront:sync-product': byRight('products', publishProduct),
  'catalog:product-links429': productLinks,
})
