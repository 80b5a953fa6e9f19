import { type Fields, numberOf } from '../../common/pricing/fields'
import { getSetting, setSetting } from '../frame/settings'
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

/** Only for a form that offers the surcharge. Switched off, it keeps its percent for the next time. */
export function saveProductSurchargeConfig(product: Fields, form: Fields): void {
  if (!('pos_surcharge_enabled' in form) && !('pos_surcharge_percent' in form)) return
  const stored = productSurchargeConfig(product)
  const enabled = Number(form.pos_surcharge_enabled ?? stored.pos_surcharge_enabled) === 1 ? 1 : 0
  const percent = Number(form.pos_surcharge_percent ?? stored.pos_surcharge_percent)
  if (!(percent >= 0 && percent <= 1000) || (enabled && percent === 0))
    throw new Error('Informe um acréscimo maior que zero e de até 1000%, ou desative esta opção.')
  setSetting(`pos_product_surcharge_${sharedCatalogKeyForProduct(product)}`, JSON.stringify({ enabled, percent }))
}
