import type { Fields } from '../../../common/fields'
import { type CatalogPrice, catalogPrice } from '../../../common/pricing/catalog-price'
import { businessDate } from '../../frame/clock'

/** What the catalog asks today for one unit when this many are bought. */
export const saleCatalogPricing = (
  product: Fields,
  variant?: Fields | null,
  quantity = 1,
  today = businessDate(),
): CatalogPrice => catalogPrice(product, variant, quantity, today)
