import { isKit } from '../../catalog/kits'
import { getSetting } from '../../frame/settings'

/** From where on a product is low that has no minimum of its own. */
export function globalLowStockThreshold(): number {
  const threshold = Number(getSetting('low_stock_default_threshold'))
  return Number.isFinite(threshold) ? Math.max(0, threshold) : 3
}

/** The same of a row of `products`, as SQL: `@threshold` is that of the shop. */
export const thresholdOfRow = 'iif(products.min_stock > 0, products.min_stock, @threshold)'

/** Goods that the shop counts, of a row of `products`: neither services nor what is made of other products. */
export const countedGoods = `products.active = 1 AND COALESCE(products.deleted_at, '') = ''
  AND COALESCE(products.product_type, 'product') <> 'service' AND COALESCE(products.recipe_enabled, 0) = 0`

/** Of these, what it buys. A kit is sold from its parts: it has none of its own, and would be low for ever. */
export const boughtGoods = `${countedGoods} AND NOT ${isKit('products.id')}`
