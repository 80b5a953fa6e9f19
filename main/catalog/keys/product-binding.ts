import { randomUUID } from 'node:crypto'
import { cleanCatalogKey } from '../../../common/catalog/identity'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { separateSharedCloudKeys } from '../../database/repairs/cloud-keys'
import { products } from '../../database/schema/catalog'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import { productById, type VariantRow } from '../product-rows'
import { variantWithoutKey, withoutKey } from './indexes'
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

/** Of a product on sale, or of one whose deletion the other computers must hear of. */
const keyless = `${withoutKey} AND (COALESCE(deleted_at, '') = '' OR length(trim(cloud_sync_key)) = 64)`

/** Gives these products the key by which the company's other computers know them; answers how many had none. */
export function ensureProductKeys(ids: readonly number[]): number {
  const { db } = state
  const missing = statement<{ id: number; cloud_sync_key: string }>(
    db,
    `SELECT id, cloud_sync_key FROM products WHERE id IN (SELECT value FROM json_each(?)) AND ${keyless} ORDER BY id`,
  )
  const holder = statement<{ id: number }>(
    db,
    "SELECT id FROM products WHERE cloud_sync_key = ? AND COALESCE(cloud_sync_key, '') <> ''",
  )
  return db.transaction(() => {
    const products = missing.all(JSON.stringify(ids))
    for (const product of products) {
      const own = sharedCatalogKeyForProduct(product)
      let key = own
      for (let turn = 1; holder.get(key); turn++) key = sha256(`${own}|local:${product.id}|${turn}`)
      statement(db, 'UPDATE products SET cloud_sync_key = ? WHERE id = ?').run(key, product.id)
    }
    return products.length
  })()
}

/** The same for the whole catalog. At first that is every product, and the shop goes on selling meanwhile. */
export async function ensureSharedCatalogKeys(): Promise<number> {
  const { db } = state
  const context = tenantRequestContext()
  // Only a key that is written otherwise can still be another product's too: the database refuses the same one twice.
  const odd = `SELECT 1 FROM products WHERE ${withoutKey} AND cloud_sync_key <> '' LIMIT 1`
  if (statement(db, odd).get()) db.transaction(separateSharedCloudKeys)(db)
  const missing = statement<{ id: number }>(db, `SELECT id FROM products WHERE ${keyless} ORDER BY id`).all()
  const ids = missing.map(({ id }) => id)
  const given = await inTurns(inPieces(ids, context, ensureProductKeys))
  assertTenantRequestContext(context)
  return given
}

/** Every variant without a key gets one of its own; answers how many had none. */
export async function ensureVariantCloudSyncKeys(): Promise<number> {
  const context = tenantRequestContext()
  const missing = statement<{ id: number }>(
    state.db,
    `SELECT id FROM product_variants WHERE ${variantWithoutKey} ORDER BY id`,
  ).all()
  const ids = missing.map(({ id }) => id)
  const given = await inTurns(inPieces(ids, context, giveVariantKeys))
  assertTenantRequestContext(context)
  return given
}

function giveVariantKeys(ids: readonly number[]): number {
  const { db } = state
  const rows = statement<VariantRow>(
    db,
    `SELECT * FROM product_variants WHERE id IN (SELECT value FROM json_each(?)) AND ${variantWithoutKey}`,
  )
  return db.transaction(() => {
    const variants = rows.all(JSON.stringify(ids))
    const stamp = now()
    for (const variant of variants)
      statement(db, 'UPDATE product_variants SET cloud_sync_key = ?, updated_at = ? WHERE id = ?').run(
        createVariantCloudSyncKey(variant.product_id, variant),
        stamp,
        variant.id,
      )
    return variants.length
  })()
}

function* inPieces(ids: readonly number[], context: TenantRequestContext, give: (ids: readonly number[]) => number) {
  let given = 0
  for (let at = 0; at < ids.length; at += 100) {
    assertTenantRequestContext(context)
    given += give(ids.slice(at, at + 100))
    yield
  }
  return given
}

/**
 * Frees a key for the product that it truly names; 0 for one that isn't stored yet. Who held it becomes a product of its
 * own, with its stock and photo, and is sent anew.
 */
export function releaseProductCloudKeyForCanonical(
  key: unknown,
  productId: number,
): { changed: number; ids: number[] } {
  const wanted = cleanCatalogKey(key)
  if (!wanted) return { changed: 0, ids: [] }
  const { db } = state
  const ids = db.transaction(() => {
    const holders = statement<{ id: number }>(
      db,
      `SELECT id FROM products WHERE COALESCE(cloud_sync_key, '') <> '' AND cloud_sync_key = ? AND id <> ?
       UNION SELECT id FROM products WHERE ${withoutKey} AND lower(trim(cloud_sync_key)) = ? AND id <> ? ORDER BY id`,
    ).all(wanted, productId, wanted, productId)
    for (const { id } of holders) updateRow(db, products, id, clearProductCloudBinding({ updated_at: now() }))
    return holders.map(({ id }) => id)
  })()
  if (ids.length)
    appendRuntimeLog(
      `Catálogo: chave canônica reassociada ao produto ${productId}; ${ids.length} cadastro(s) local(is) preservado(s) e reagendado(s).`,
    )
  return { changed: ids.length, ids }
}
