import { isSet, numberOf } from '../../../../common/fields'
import { applyPackageContent, type Content, costPerContentPackage } from '../../../../common/pricing/contents'
import { packageFactor } from '../../../../common/pricing/package'
import { cents, decimals } from '../../../../common/pricing/rounding'
import { withPrice } from '../price/prices'
import type { EditedProduct } from '../product'

/**
 * The product counted in packages of a content. Where pieces are put together into packages, price and limits are said of
 * the whole package from now on, like its cost.
 */
export function countedInContent(
  product: EditedProduct,
  content: Content & { stock: number; cost: number },
): EditedProduct {
  const counted = applyPackageContent(product, content)
  const held = costPerContentPackage({ ...product, cost: 1 }, content) || 1
  // A bottle that holds less than was thought is still a bottle, and a box a box.
  if (held === 1 || counted.unit === product.unit) return counted
  // A box that was sold closed keeps its own price.
  const asBox = isSet(product.fraction_sale_enabled) && held === packageFactor(product)
  const price = (asBox && numberOf(product.sale_package_price)) || cents(numberOf(product.price) * held)
  return {
    ...counted,
    ...withPrice(counted, price),
    min_stock: decimals(numberOf(product.min_stock) / held, 3),
    max_stock: decimals(numberOf(product.max_stock) / held, 3),
  }
}
