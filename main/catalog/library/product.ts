import { cleanCatalogKey } from '../../../common/catalog/identity'
import { textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { ensureProductKeys } from '../keys/product-binding'
import { type ProductRow, productById } from '../product-rows'

/** A product whose photos may change, active or not. */
export function imageLibraryLocalProduct(id: unknown): ProductRow {
  const productId = Number(id)
  if (!Number.isSafeInteger(productId) || productId <= 0)
    throw new Error('Selecione um produto válido para usar a Biblioteca Compartilhada.')
  const product = productById(productId)
  if (!product || textOf(product.deleted_at)) throw new Error('Produto não encontrado no cadastro local.')
  return product
}

/** The key by which the cloud knows a product. */
export function ensureImageLibraryCatalogKey(id: unknown): string {
  const { id: productId } = imageLibraryLocalProduct(id)
  ensureProductKeys([productId])
  const known = cleanCatalogKey(productById(productId)!.cloud_sync_key)
  if (known) return known
  // Left by an older version: the cloud would not take it as a key.
  statement(
    state.db,
    `UPDATE products SET cloud_sync_key = '', cloud_payload_hash = '', cloud_synced_at = '', updated_at = ? WHERE id = ?`,
  ).run(now(), productId)
  ensureProductKeys([productId])
  return cleanCatalogKey(productById(productId)!.cloud_sync_key)
}
