import { isSet, numberOf } from '../../../../common/fields'
import { variantFractionStockInfo } from '../../../../common/pricing/fractions'
import { productPackageInfo } from '../../../../common/pricing/package'
import { productsByIds } from '../../../../main/catalog/product-rows'
import { recipeSnapshotForProduct } from '../../../../main/catalog/recipes'
import type { SaleLine } from '../../../../main/sale/sale-line'
import type { ReservedLine } from '../records'

/**
 * What priced lines take from the shelf, in units of stock: a dose of 50 ml is the twentieth part of its bottle, which
 * the counter sells whole.
 */
export const deliveryStock524 = (lines: readonly SaleLine[]): ReservedLine[] =>
  lines.flatMap(takenBy).filter(({ quantity }) => quantity > 0)

function takenBy(line: SaleLine): ReservedLine[] {
  const { product, variant, quantity } = line
  if (!product || line.product_type === 'service' || line.returnable_charge) return []
  const itself = (amount: number, variantId = 0) => ({
    product_id: product.id,
    variant_id: variantId,
    quantity: amount,
  })
  if (isSet(product.recipe_enabled)) {
    const recipe = recipeSnapshotForProduct(product, quantity)
    const parts = productsByIds(recipe.components.map(part => part.componentProductId))
    return [
      ...(recipe.stockMode === 'manual' ? [itself(quantity)] : []),
      ...recipe.components.map(part => ({
        product_id: part.componentProductId,
        variant_id: 0,
        quantity: part.requiredBase / productPackageInfo(parts.get(part.componentProductId) ?? {}).capacityBase,
      })),
    ]
  }
  if (line.autopartsKitComponents.length)
    return line.autopartsKitComponents.map(part => ({
      product_id: part.component_product_id,
      variant_id: 0,
      quantity: part.quantity * quantity,
    }))
  // A size that is poured from its product's one stock has none of its own.
  const ownStock = variant && !variantFractionStockInfo(product, variant).enabled
  return [itself(numberOf(line.stock_quantity) || quantity, ownStock ? variant.id : 0)]
}
