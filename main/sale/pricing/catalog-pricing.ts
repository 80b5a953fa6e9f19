import type { Fields } from '../../../common/fields'
import {
  type CatalogPrice,
  catalogPrice,
  quantityPrice,
  takesQuantityPrice,
} from '../../../common/pricing/catalog-price'
import { sellsByPackage } from '../../../common/pricing/package'
import { cents } from '../../../common/pricing/rounding'
import { businessDate } from '../../frame/clock'

/** What the catalog asks today for one unit when this many are bought. */
export const saleCatalogPricing = (
  product: Fields,
  variant?: Fields | null,
  quantity = 1,
  today = businessDate(),
): CatalogPrice => catalogPrice(product, variant, quantity, today)

/** The same for a product as it is sold: by the box and the portion, too, which have prices of their own. */
export function priceAsSold(
  product: Fields,
  sold: Fields,
  variant: Fields | null | undefined,
  quantity: number,
  today: string,
): { regular: number; expected: number } {
  if (!sellsByPackage(product)) {
    const price = saleCatalogPricing(product, variant, quantity, today)
    return { regular: price.regularPrice, expected: price.expectedPrice }
  }
  const regular = cents(sold.price)
  return { regular, expected: takesQuantityPrice(sold) ? quantityPrice(regular, sold, quantity).price : regular }
}
