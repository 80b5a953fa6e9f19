/*
 * Turns the requested items of a past sale into priced sale lines. Products and kits are fetched
 * once for the whole list; then each item is matched to its product and variant and given its
 * price. An item that fails throws with its position, counted from 1, so the caller gets lines for
 * the whole list or none.
 */
import { type Fields, idOf, isSet, numberOf, positive } from '../../../common/fields'
import { soundAmount } from '../../../common/money'
import { cents, decimals } from '../../../common/pricing/rounding'
import { kitsAmong } from '../../catalog/kits'
import { type ProductRow, productsByIds, type VariantRow } from '../../catalog/product-rows'
import { state } from '../../frame/state'
import { resolveCheckoutVariantReference, variantHints } from '../../sale/pricing/identity'
import { lineAtPrice } from '../../sale/pricing/price-lines'
import type { SaleLine } from '../../sale/sale-line'

const idIn = (item: Fields) => idOf(item.productId) || idOf(item.id)

/** What was sold on another day, at that day's prices. The catalog may no longer offer it. */
export function backdatedLines(items: readonly Fields[]): SaleLine[] {
  const products = productsByIds(items.map(idIn))
  const kits = kitsAmong(state.db, [...products.keys()])
  return items.map((item, index) => {
    const product = products.get(idIn(item))
    if (!product) throw new Error(`Produto da linha ${index + 1} não foi encontrado.`)
    const variant = variantOf(item, product, index + 1)
    const quantity = decimals(soundAmount(numberOf(item.quantity)), 3)
    if (!(quantity > 0)) throw new Error(`Informe a quantidade da linha ${index + 1}.`)
    // A price of 0 that was sent counts, as only null and undefined move on to the next source.
    // Without a sent price the variant's is used if positive, otherwise the product's.
    const asked = item.unitPrice ?? item.price ?? (positive(variant?.price) || product.price)
    const price = cents(soundAmount(numberOf(asked)))
    const kit = kits.get(product.id) ?? []
    return lineAtPrice({ quantity }, { product, kit }, variant, { price, regularPrice: price })
  })
}

function variantOf(item: Fields, product: ProductRow, line: number): VariantRow | null {
  // The cart's name is the product's; only what names a variant counts here.
  const found = resolveCheckoutVariantReference(product.id, variantHints(item), {
    allowBase: isSet(product.fraction_sale_enabled),
  })
  // No row is fine only for a simple product or a match on the base product, which is allowed
  // where fraction sale is enabled.
  if (!found.row && !found.simple && found.matchedBy !== 'baseProduct')
    throw new Error(`A variação da linha ${line} não está disponível ou é ambígua.`)
  return found.row
}
