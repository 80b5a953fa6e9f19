/*
 * Sends named products without photos and insists that the cloud knows each one that was built.
 * The ids are tidied, narrowed to the unsent if asked, built with force and sent; the answer is
 * then held against the batch. It returns counts, or throws when a product stays unknown.
 */
import { idOf } from '../../../../common/fields'
import { messageOf } from '../../../frame/failure'
import { assertTenantRequestContext, type TenantRequestContext } from '../../../frame/tenant-context'
import { buildSharedCatalogBatch } from './batch'
import { sendCatalogBatch } from './send'

const mostProducts = 200

const nothingSent = (reason: string) => ({ ok: true as const, skipped: true as const, reason })

/** Makes products known to the cloud at once, so that photos can be linked to them: all of them, or those it lacks. */
export async function publishProducts(
  ids: readonly number[],
  context: TenantRequestContext,
  { onlyUnsent = false } = {},
) {
  let productIds = [...new Set(ids.map(idOf).filter(Boolean))].slice(0, mostProducts)
  if (!productIds.length) return nothingSent('empty')
  // This first build serves only to find which products have news; nothing of it is sent. The
  // forced build below then makes the batch from those ids.
  if (onlyUnsent) {
    const { batch: unsent } = await buildSharedCatalogBatch(mostProducts, 0, { productIds, activeOnly: true })
    productIds = unsent.map(({ sent }) => sent.productId)
    if (!productIds.length) return nothingSent('catalog_products_already_current')
  }
  const made = await buildSharedCatalogBatch(mostProducts, 0, { productIds, activeOnly: true, force: true })
  const { batch } = made
  // Building awaits many times, so the caller's tenant is checked again before anything leaves.
  assertTenantRequestContext(context)
  if (!batch.length) throw new Error('Não foi possível preparar os produtos para o catálogo Cloud.')
  const { confirmed, conflicts, acceptedCount, unchanged, applied } = await sendCatalogBatch(made, {
    timeout: 90_000,
    retries: 0,
    priority: 'interactive',
  })

  const key = (row: { catalogKey?: unknown }) =>
    String(row.catalogKey ?? '')
      .trim()
      .toLowerCase()
  // A conflict that carries the cloud's product counts as known: photos can be linked to it
  // although this version was refused. Of 3 sent, 2 confirmed and 1 refused without a product
  // leave 1 missing, and the call throws.
  const known = new Set([...confirmed, ...conflicts.filter(row => row.product)].map(key))
  const missing = batch.filter(({ item }) => !known.has(item.catalogKey))
  if (missing.length) {
    // The text comes from the first conflict, which need not belong to a missing product.
    const [conflict] = conflicts
    const reason = conflict?.error || conflict?.reason
    throw new Error(reason ? messageOf(reason) : `O Cloud não confirmou ${missing.length} produto(s).`)
  }
  return {
    ok: true as const,
    targeted: true as const,
    requested: productIds.length,
    published: known.size,
    accepted: acceptedCount,
    unchanged,
    applied,
    uploadedPhotos: 0,
  }
}

export type PublishedProducts = Awaited<ReturnType<typeof publishProducts>>
