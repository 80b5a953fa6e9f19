import { type Fields, idOf, numberOf, textOf } from '../../../common/fields'
import { decimals } from '../../../common/pricing/rounding'
import { type ProductRow, productById } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/** The stock product that stands for the empty container; on other computers it is known by its catalog key. */
export function linkedReturnProduct(product: Fields): ProductRow | null {
  const byId = idOf(product.return_product_id) ? productById(idOf(product.return_product_id)) : undefined
  if (byId && byId.active === 1 && !textOf(byId.deleted_at)) return byId
  const key = textOf(product.return_product_catalog_key).toLowerCase()
  if (!key) return null
  return (
    statement<ProductRow>(
      state.db,
      `SELECT * FROM products WHERE lower(trim(COALESCE(cloud_sync_key, ''))) = ? AND active = 1
         AND COALESCE(deleted_at, '') = '' ORDER BY id LIMIT 1`,
    ).get(key) ?? null
  )
}

/** How many containers belong to so many of what is sold. */
export const containersFor = (quantity: unknown, perUnit: unknown) =>
  decimals(Math.max(0.000001, numberOf(quantity) || 1) * Math.max(0.000001, numberOf(perUnit) || 1), 6)
