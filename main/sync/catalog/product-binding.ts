import { randomUUID } from 'node:crypto'
import { cleanCatalogKey } from '../../../common/catalog/identity'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { productById } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import { sharedCatalogKeyForProduct } from './keys'

/** Makes a record a product of its own that the cloud has never seen. Its stock and its picture stay. */
export const clearProductCloudBinding = <Row extends Record<string, unknown>>(product: Row): Row =>
  Object.assign(product, {
    cloud_sync_key: '',
    cloud_revision: 0,
    cloud_stock_revision: 0,
    cloud_payload_hash: '',
    cloud_image_hash: '',
    cloud_image_signature: '',
    cloud_image_url: '',
    cloud_image_remove_pending: 0,
    cloud_synced_at: '',
    cloud_stock_force: 1,
  })

/** The key by which every computer will know a variant: its own, or a new one that no other variant can have. */
export function createVariantCloudSyncKey(productId: number, variant: Fields): string {
  const own = cleanCatalogKey(variant.cloud_sync_key || variant.catalogKey || variant.catalog_key)
  if (own) return own
  const id = productId || idOf(variant.product_id)
  const parent = textOf(productById(id)?.cloud_sync_key).toLowerCase() || `local-product:${id}`
  const hint = (textOf(variant.barcode) || textOf(variant.sku) || textOf(variant.name)).toLowerCase()
  return sha256(`pdv-variant-v1|${parent}|${hint}|${randomUUID()}`)
}

const keyless = "COALESCE(deleted_at, '') = '' AND length(COALESCE(cloud_sync_key, '')) <> 64"

/** Gives these products the key by which the company's other computers know them. */
export function ensureProductKeys(ids: readonly number[]): void {
  const { db } = state
  const missing = statement<{ id: number }>(
    db,
    `SELECT id FROM products WHERE id IN (SELECT value FROM json_each(?)) AND ${keyless} ORDER BY id`,
  )
  const taken = statement<{ id: number }>(
    db,
    "SELECT id FROM products WHERE cloud_sync_key = ? AND COALESCE(cloud_sync_key, '') <> ''",
  )
  db.transaction(() => {
    for (const { id } of missing.all(JSON.stringify(ids))) {
      const own = sharedCatalogKeyForProduct({ id })
      let key = own
      for (let turn = 1; taken.get(key); turn++) key = sha256(`${own}|local:${id}|${turn}`)
      statement(db, 'UPDATE products SET cloud_sync_key = ? WHERE id = ?').run(key, id)
    }
  })()
}

/** The same for every live product. At first that is the whole catalog, and the shop goes on selling meanwhile. */
export async function ensureSharedCatalogKeys(): Promise<void> {
  const context = tenantRequestContext()
  // TODO(sync): keys that several products share are told apart here first.
  const missing = statement<{ id: number }>(state.db, `SELECT id FROM products WHERE ${keyless} ORDER BY id`).all()
  await inTurns(
    keysInTurns(
      missing.map(({ id }) => id),
      context,
    ),
  )
  assertTenantRequestContext(context)
}

function* keysInTurns(ids: readonly number[], context: TenantRequestContext) {
  for (let at = 0; at < ids.length; at += 100) {
    assertTenantRequestContext(context)
    ensureProductKeys(ids.slice(at, at + 100))
    yield
  }
}
