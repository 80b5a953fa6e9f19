import { type Fields, listOf, numberOf, positive, textOf } from '../fields'
import { roundCurrency, toCents } from '../money'
import { normalizedFractionOptions } from '../pricing/fractions'
import { salePackageUnit, sellsByPackage } from '../pricing/package'
import { cents, decimals } from '../pricing/rounding'
import { lineTotal } from '../pricing/totals'

/* How a line of a quote is sold: the cart loads it by these rules, and the sale checks it by them. */

/** A quote's freight stands in the cart as a line of its own, under this code. */
export const quoteFreightSku = 'ACRESCIMO-ORCAMENTO'
export const quoteFreightName = 'Acréscimo / frete do orçamento'

/** How many a line of a quote, an order or a table stands for. */
export const itemQuantity = (item: Fields): number => Math.max(0.001, numberOf(item.quantity ?? item.qty) || 1)

/** The quoted price, unless the line was agreed at another total: then the one that comes to it, in cents if it can. */
export function quotedPrice(item: Fields): number {
  const quantity = itemQuantity(item)
  const total = positive(item.lineTotal ?? item.line_total)
  const asked = positive(item.unitPrice ?? item.unit_price ?? item.price)
  const quoted = item.product_surcharge_applied ? asked : cents(asked)
  if (!(total > 0)) return quoted
  const comesToIt = (price: number) => toCents(lineTotal(price, quantity)) === toCents(total)
  return [quoted, cents(total / quantity)].find(comesToIt) ?? decimals(total / quantity, 8)
}

/** A quote's discount was granted on all of its goods: a part of them takes the same part of it along. */
export const discountOnPart = (discount: number, listed: number, sold: number): number =>
  sold < listed ? roundCurrency((discount * sold) / listed) : discount

const sameText = (one: unknown, other: unknown) => {
  const text = textOf(one).toLowerCase()
  return text !== '' && text === textOf(other).toLowerCase()
}

/** "Camiseta • Azul M": what stands behind the product's name. */
const presentationOf = (item: Fields) => textOf(item.description).split(' • ').slice(1).join(' • ')

type Coded = { sku?: unknown; code?: unknown; barcode?: unknown; name?: unknown; label?: unknown }

function byCodeOrName<Entry extends Coded>(entries: readonly Entry[], item: Fields): Entry | undefined {
  const tests: ((entry: Entry) => boolean)[] = [
    entry => sameText(entry.barcode, item.barcode),
    entry => sameText(entry.sku ?? entry.code, item.sku),
    entry => sameText(entry.name ?? entry.label, presentationOf(item)),
  ]
  for (const fits of tests) {
    const found = entries.filter(fits)
    if (found.length) return found.length === 1 ? found[0] : undefined
  }
  return undefined
}

const isActive = ({ active }: Fields) => active === undefined || numberOf(active) !== 0

/**
 * A quote keeps the codes of what was quoted: by them the variant, the box or the portion comes back. A variant that was
 * switched off since is still the one that was agreed on.
 */
export function presentationOfQuoteItem(product: Fields, item: Fields): { variant?: Fields; fields: Fields } {
  const variants = listOf(product.variants)
  const variant = byCodeOrName(variants.filter(isActive), item) ?? byCodeOrName(variants, item)
  if (variant || !sellsByPackage(product)) return { variant, fields: {} }
  const portion = byCodeOrName(normalizedFractionOptions(product.fraction_options_json, product), item)
  if (portion) return { fields: { fraction_mode: 'preset', fraction_preset_id: portion.id } }
  const byPackage = [item.unit, presentationOf(item)].some(name => sameText(name, salePackageUnit(product)))
  return { fields: { fraction_mode: byPackage ? 'package' : 'unit' } }
}
