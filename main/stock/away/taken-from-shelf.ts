import { isSet, numberOf } from '../../../common/fields'
import { variantFractionStockInfo } from '../../../common/pricing/fractions'
import { amountInBase, productPackageInfo } from '../../../common/pricing/package'
import { productsByIds } from '../../catalog/product-rows'
import { componentsOf } from '../../catalog/recipes'
import type { SaleLine } from '../../sale/sale-line'

/** Units of stock; without a size it is 0. */
export type ShelfGoods = { product_id: number; variant_id: number; quantity: number }

export type TakenLine = Pick<
  SaleLine,
  'product' | 'variant' | 'product_type' | 'quantity' | 'stock_quantity' | 'autopartsKitComponents'
>

/**
 * What a line takes from the shelf, in units of stock: a dose of 50 ml is the twentieth part of its bottle, which the counter
 * sells whole.
 */
export const takenFromShelf = (line: TakenLine): ShelfGoods[] => goodsOf(line).filter(({ quantity }) => quantity > 0)

function goodsOf(line: TakenLine): ShelfGoods[] {
  const { product, variant, quantity } = line
  if (!product || line.product_type === 'service') return []
  const itself = (amount: number, variantId = 0) => ({
    product_id: product.id,
    variant_id: variantId,
    quantity: amount,
  })
  if (isSet(product.recipe_enabled)) {
    const components = componentsOf(product)
    const parts = productsByIds(components.map(part => part.componentProductId))
    return [
      ...(product.recipe_stock_mode === 'manual' ? [itself(quantity)] : []),
      ...components.map(part => {
        const info = productPackageInfo(parts.get(part.componentProductId) ?? {})
        const each = amountInBase(part.quantity, part.unit, info) ?? 0
        return { product_id: part.componentProductId, variant_id: 0, quantity: (each * quantity) / info.capacityBase }
      }),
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
