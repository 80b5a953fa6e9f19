import { numberOf } from '../../../../common/fields'
import { applyPackageContent, type Content, costPerContentPackage } from '../../../../common/pricing/contents'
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
  if (held === 1) return counted
  return {
    ...counted,
    ...withPrice(counted, cents(numberOf(product.price) * held)),
    min_stock: decimals(numberOf(product.min_stock) / held, 3),
    max_stock: decimals(numberOf(product.max_stock) / held, 3),
  }
}
