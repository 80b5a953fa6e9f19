import { cleanCatalogKey } from '../../../../common/catalog/identity'
import { textOf } from '../../../../common/fields'
import { type CloudRecord, serverRequest } from '../../../access/server/request'
import { type ProductRow, productById, productsByIds } from '../../../catalog/product-rows'
import { statement } from '../../../database/statements'
import { now } from '../../../frame/clock'
import { failureCode, messageOf } from '../../../frame/failure'
import { appendRuntimeLog } from '../../../frame/runtime-log'
import { deviceFingerprint, getSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext } from '../../../frame/tenant-context'
import { type CatalogRecord, sharedCatalogMetadataHash, sharedCatalogPayload } from '../payload'
import { createVariantCloudSyncKey, ensureSharedCatalogKeys } from '../product-binding'

type Sent = { productId: number; stateText: string; removeImage: boolean }
export type BuiltProduct = { item: Record<string, unknown> & { catalogKey: string }; sent: Sent }

const mostNamed = 200

/**
 * What the cloud must be told of these products, without their photos. `force`: also of those that it knows.
 */
export async function buildSharedCatalogBatch(
  productIds: readonly number[],
  { force = false } = {},
): Promise<BuiltProduct[]> {
  // TODO(sync): the whole catalog goes out in batches with its photos, past products that wait for a decision.
  await ensureSharedCatalogKeys()
  const products = productsByIds(productIds.slice(0, mostNamed))
  const batch: BuiltProduct[] = []
  for (const product of [...products.values()].sort((one, other) => one.id - other.id)) {
    const deleted = textOf(product.deleted_at) !== ''
    if (!deleted && product.active !== 1) continue
    try {
      const built = buildItem(product, deleted, force)
      if (built) batch.push(built)
    } catch (error) {
      if (!failureCode(error).startsWith('RECIPE_COMPONENT_')) throw error
      appendRuntimeLog(`Catálogo: ${messageOf(error)} O restante dos produtos continuará sincronizando.`)
    }
  }
  return batch
}

function buildItem(product: ProductRow, deleted: boolean, force: boolean): BuiltProduct | null {
  const record = recordOf(product)
  const catalogKey = cleanCatalogKey(product.cloud_sync_key)
  const replace = product.cloud_revision === 0 || product.cloud_stock_force === 1
  const removeImage = product.cloud_image_remove_pending === 1
  const changed = sharedCatalogMetadataHash(record) !== product.cloud_payload_hash
  if (!force && !replace && !changed && !removeImage && !(deleted && product.active)) return null
  const clearedBarcode = record.barcode ? '' : getSetting(`catalog_barcode_clear:${catalogKey}`)
  return {
    item: {
      catalogKey,
      baseRevision: product.cloud_revision,
      updatedAt: product.updated_at || now(),
      deleted,
      deletedAt: textOf(product.deleted_at),
      // TODO(sync): what unsent sales took is added to a replaced stock once those sales travel on their own.
      stockMode: replace ? 'replace' : 'preserve',
      product: record,
      ...(clearedBarcode && { clearBarcode: clearedBarcode }),
      ...(removeImage && { removeImage }),
    },
    sent: { productId: product.id, stateText: stateText(product, record), removeImage },
  }
}

function recordOf(product: ProductRow): CatalogRecord {
  return sharedCatalogPayload(product, keyedVariants(product.id))
}

/** In the shop's order, each with the key that it keeps for good. */
function keyedVariants(productId: number) {
  const variants = statement<Parameters<typeof sharedCatalogPayload>[1][number]>(
    state.db,
    'SELECT * FROM product_variants WHERE product_id = ? ORDER BY sort_order, id',
  ).all(productId)
  for (const variant of variants) {
    if (textOf(variant.cloud_sync_key)) continue
    variant.cloud_sync_key = createVariantCloudSyncKey(productId, variant)
    statement(state.db, 'UPDATE product_variants SET cloud_sync_key = ? WHERE id = ?').run(
      variant.cloud_sync_key,
      variant.id,
    )
  }
  return variants
}

/** Everything that an answer of the cloud speaks about. */
const stateText = ({ updated_at, deleted_at, image_path }: ProductRow, record: CatalogRecord) =>
  JSON.stringify([updated_at, deleted_at, image_path, record])

const rowsOf = (value: unknown): CloudRecord[] =>
  Array.isArray(value) ? value.filter(row => typeof row === 'object' && row !== null) : []
const keyOf = (row: CloudRecord) => textOf(row.catalogKey).toLowerCase()

export type CatalogPush = {
  confirmed: CloudRecord[]
  unchanged: number
  acceptedCount: number
  conflicts: CloudRecord[]
  /** Products whose state here is now the cloud's. */
  applied: number
}

/** Sends products at once, while somebody waits for them. */
export async function pushSharedCatalogBatch(
  batch: readonly BuiltProduct[],
  context: TenantRequestContext,
): Promise<CatalogPush> {
  const answer = await serverRequest('/api/sync/catalog/push', {
    method: 'POST',
    body: { fingerprint: deviceFingerprint(), authoritative: false, products: batch.map(({ item }) => item) },
    timeout: 90_000,
    retries: 0,
    priority: 'interactive',
  })
  assertTenantRequestContext(context)
  const unchanged = rowsOf(answer.unchanged)
  const confirmed = [...rowsOf(answer.accepted), ...unchanged]
  const sent = new Map(batch.map(built => [built.item.catalogKey, built.sent]))
  let applied = 0
  state.db
    .transaction(() => {
      for (const row of confirmed) if (acknowledge(row, sent.get(keyOf(row)))) applied++
    })
    .immediate()
  // TODO(sync): where the cloud knows a newer state of a product, that one is taken over. Until then it stays pending.
  return {
    confirmed,
    unchanged: unchanged.length,
    acceptedCount: Number(answer.acceptedCount) || 0,
    conflicts: rowsOf(answer.conflicts),
    applied,
  }
}

/** Notes that the cloud has a product as it was sent. One that changed meanwhile goes out again. */
function acknowledge(row: CloudRecord, sent: Sent | undefined): boolean {
  const product = sent && productById(sent.productId)
  if (!product) return false
  const revisions = [Number(row.revision) || 0, Number(row.stockRevision) || 0]
  if (stateText(product, recordOf(product)) !== sent.stateText) {
    statement(
      state.db,
      `UPDATE products SET cloud_revision = max(cloud_revision, ?), cloud_payload_hash = '', cloud_synced_at = ''
       WHERE id = ?`,
    ).run(revisions[0], product.id)
    return false
  }
  const stamp = now()
  const known = typeof row.product === 'object' && row.product !== null ? (row.product as CatalogRecord) : {}
  statement(
    state.db,
    `UPDATE products SET cloud_revision = max(cloud_revision, ?), cloud_stock_revision = max(cloud_stock_revision, ?),
       cloud_payload_hash = ?, cloud_stock_force = 0, cloud_synced_at = ?, updated_at = ?,
       cloud_image_remove_pending = CASE WHEN ? THEN 0 ELSE cloud_image_remove_pending END
     WHERE id = ?`,
  ).run(...revisions, sharedCatalogMetadataHash(known), stamp, stamp, sent.removeImage ? 1 : 0, product.id)
  if (!product.barcode)
    statement(state.db, 'DELETE FROM settings WHERE key = ?').run(`catalog_barcode_clear:${keyOf(row)}`)
  return true
}
