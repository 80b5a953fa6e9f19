import { type Fields, isSet, numberOf, positive, textOf } from '../../../common/fields'
import { decimals } from '../../../common/pricing/rounding'
import { globalLowStockThreshold } from './threshold'

export const roundStockQuantity = (value: unknown): number => decimals(numberOf(value), 3)

const measured = ['KG', 'G', 'MG', 'L', 'LT', 'ML', 'M', 'MT', 'CM', 'MM', 'M2', 'M3']

export const productAllowsFractionalStock = (product: Fields): boolean =>
  isSet(product.fraction_sale_enabled) || measured.includes(textOf(product.unit).toUpperCase())

export type PurchaseRecommendation = {
  needs_replenishment: boolean
  stock_threshold: number
  /** The stock up to which to buy. */
  replenishment_target: number
  suggested_quantity: number
}

/** How much to buy of a product, or of one of its sizes when `stock`, `min_stock` and `max_stock` are the size's. */
export function smartPurchaseRecommendation(
  product: Fields,
  shopThreshold: number = globalLowStockThreshold(),
): PurchaseRecommendation {
  const stock = numberOf(product.stock)
  const threshold = positive(product.min_stock) || positive(shopThreshold)
  const perUnit = productAllowsFractionalStock(product) ? 1000 : 1
  const most = positive(product.max_stock)
  const target = most > threshold ? most : Math.max(2 * threshold, threshold + 1 / perUnit)
  const gap = Math.max(1 / perUnit, target - stock)
  return {
    needs_replenishment: stock <= threshold + 0.000001,
    stock_threshold: roundStockQuantity(threshold),
    replenishment_target: roundStockQuantity(target),
    // A gap that is over a step by less than a trace asks for no further one.
    suggested_quantity: roundStockQuantity(Math.ceil((gap - 0.0000001) * perUnit) / perUnit),
  }
}
