import { numberOf, textOf } from '../../../../common/fields'
import type { EditedProduct } from '../product'
import { turn } from '../put-aside'

/** The product takes its stock from others from now on. */
export const othersStock = (product: EditedProduct): EditedProduct =>
  turn(product, 'own', 'others', {
    recipe_enabled: 1,
    recipe_stock_mode: product.recipe_stock_mode === 'manual' ? 'manual' : 'auto',
    recipe_allow_negative: numberOf(product.recipe_allow_negative ?? 1) === 1 ? 1 : 0,
    recipe_items_json: textOf(product.recipe_items_json) || '[]',
    product_type: 'kit',
    unit: 'UN',
    package_quantity: 1,
    package_unit: 'UN',
    stock_in_use: 0,
    variants: [],
  })

/** The product has its own stock from now on. */
export function ownStock(product: EditedProduct): EditedProduct {
  const kind = textOf(product.product_type)
  return turn(product, 'others', 'own', {
    recipe_enabled: 0,
    recipe_stock_mode: 'auto',
    product_type: kind === 'kit' ? 'product' : kind || 'product',
    unit: textOf(product.unit) || 'UN',
  })
}
