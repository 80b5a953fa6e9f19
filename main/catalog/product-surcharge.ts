/*
 * Keeps the till surcharge of a product in the settings table, as a small JSON text under a key
 * made from the product's shared catalog key. Reading takes one query for however many products
 * are asked about, and the lookup of a single product goes through it too. Saving reads first, so
 * a field that the form lacks keeps its stored value.
 */
import { type Fields, idOf, numberOf } from '../../common/fields'
import { storedRecord } from '../../common/json'
import { statement } from '../database/statements'
import { setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { sharedCatalogKeyForProduct } from './keys/keys'

export type ProductSurcharge = { pos_surcharge_enabled: 0 | 1; pos_surcharge_percent: number }

const surchargeSettingKey = (product: Fields) => `pos_product_surcharge_${sharedCatalogKeyForProduct(product)}` as const

/** An unreadable setting offers no surcharge. */
function surchargeOf(stored: string | undefined): ProductSurcharge {
  const { enabled, percent } = storedRecord(stored)
  return { pos_surcharge_enabled: Number(enabled) === 1 ? 1 : 0, pos_surcharge_percent: numberOf(percent) }
}

/** The surcharges that products offer at the till, by product id. */
export function productSurcharges(products: readonly Fields[]): Map<number, ProductSurcharge> {
  // Same order as the products, because the last line finds each product's key by its index. A key
  // without a stored row still gets an entry, with what an unreadable setting gives.
  const keys = products.map(surchargeSettingKey)
  const rows = statement<{ key: string; value: string }>(
    state.db,
    'SELECT key, value FROM settings WHERE key IN (SELECT value FROM json_each(?))',
  ).all(JSON.stringify(keys))
  const stored = new Map(rows.map(({ key, value }) => [key, value]))
  return new Map(products.map((product, index) => [idOf(product.id), surchargeOf(stored.get(keys[index]!))]))
}

export const productSurchargeConfig = (product: Fields): ProductSurcharge =>
  productSurcharges([product]).get(idOf(product.id))!

/** Only for a form that offers the surcharge. Switched off, it keeps its percent for the next time. */
export function saveProductSurchargeConfig(product: Fields, form: Fields): void {
  if (!('pos_surcharge_enabled' in form) && !('pos_surcharge_percent' in form)) return
  const stored = productSurchargeConfig(product)
  const enabled = Number(form.pos_surcharge_enabled ?? stored.pos_surcharge_enabled) === 1 ? 1 : 0
  const percent = Number(form.pos_surcharge_percent ?? stored.pos_surcharge_percent)
  // Written as a negation so that NaN, which fails both comparisons, is refused as well. A percent
  // of 0 passes only while the surcharge is off.
  if (!(percent >= 0 && percent <= 1000) || (enabled && percent === 0))
    throw new Error('Informe um acréscimo maior que zero e de até 1000%, ou desative esta opção.')
  setSetting(surchargeSettingKey(product), JSON.stringify({ enabled, percent }))
}
