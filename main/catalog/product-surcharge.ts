import { type Fields, numberOf } from '../../common/pricing/fields'
import { getSetting } from '../frame/settings'
import { sharedCatalogKeyForProduct } from '../sync/catalog-keys'

export type ProductSurcharge = { pos_surcharge_enabled: 0 | 1; pos_surcharge_percent: number }

/** The surcharge that a product offers at the till. An unreadable setting offers none. */
export function productSurchargeConfig(product: Fields): ProductSurcharge {
  try {
    const stored = JSON.parse(getSetting(`pos_product_surcharge_${sharedCatalogKeyForProduct(product)}`) || '{}')
    return {
      pos_surcharge_enabled: Number(stored?.enabled) === 1 ? 1 : 0,
      pos_surcharge_percent: numberOf(stored?.percent),
    }
  } catch {
    return { pos_surcharge_enabled: 0, pos_surcharge_percent: 0 }
  }
}
