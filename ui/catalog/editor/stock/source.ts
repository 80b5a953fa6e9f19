import { numberOf, textOf } from '../../../../common/fields'
import type { EditedProduct } from '../product'
import { putAside, takeBack } from '../put-aside'

const cleared = [
  'product_type',
  'unit',
  'package_quantity',
  'package_unit',
  'stock_in_use',
  'variants',
  'stock',
  'cost',
  'recipe_cost',
  'margin_percent',
]

/** The product takes its stock from others from now on. */
export const othersStock = (product: EditedProduct): EditedProduct => ({
  ...putAside(product, 'recipe', cleared),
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

/**
 * The product has its own stock. One that was a combo until now has none: what its parts could make lies on no shelf. One
 * that only looked at the other way gets back what it had.
 */
export function ownStock(product: EditedProduct): EditedProduct {
  const before = takeBack(product, 'recipe')
  const kind = textOf(before.product_type)
  return {
    ...before,
    ...(before === product && { stock: 0 }),
    recipe_enabled: 0,
    recipe_stock_mode: 'auto',
    product_type: kind === 'kit' ? 'product' : kind || 'product',
    unit: textOf(before.unit) || 'UN',
  }
}
