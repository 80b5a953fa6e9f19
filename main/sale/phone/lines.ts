import { type Fields, isSet, numberOf, positive, textOf } from '../../../common/fields'
import { roundCurrency, soundAmount } from '../../../common/money'
import { cents } from '../../../common/pricing/rounding'
import { tableVariantIdentity521 } from '../../../common/selling/table-variant'
import { resolveRemoteProductReference } from '../../catalog/keys/references'
import { kitsAmong } from '../../catalog/kits'
import type { ProductRow, VariantRow } from '../../catalog/product-rows'
import { state } from '../../frame/state'
import { resolveCheckoutVariantReference } from '../pricing/identity'
import { lineAtPrice } from '../pricing/price-lines'
import type { LineResult } from '../pricing/totals'
import type { SaleLine } from '../sale-line'

/** What a phone sold, at the prices that were paid there. */
export function soldLines(items: readonly Fields[]): SaleLine[] {
  const products = items.map(item => {
    const product =
      resolveRemoteProductReference(item, { activeOnly: true }) ?? resolveRemoteProductReference(item, { isSold: true })
    if (product) return product
    const named = textOf(item.catalogKey) || textOf(item.productId)
    throw new Error(`Produto ${named} da venda móvel não existe mais ou possui identidade ambígua.`)
  })
  const kits = kitsAmong(
    state.db,
    products.map(({ id }) => id),
  )
  return items.map((item, index) => {
    const product = products[index]!
    return lineOf(item, product, kits.get(product.id) ?? [])
  })
}

function lineOf(item: Fields, product: ProductRow, kit: SaleLine['autopartsKitComponents']): SaleLine {
  const quantity = soundAmount(quantityOf(item))
  const price = cents(item.unitPrice ?? positive(item.total) / quantity)
  const variant = soldVariant(item, product)
  if (variant === undefined)
    throw new Error(`A variação de ${product.name} não existe, é ambígua ou ainda não terminou de sincronizar.`)
  const hint = { ...item, quantity }
  const line = lineAtPrice(hint, { product, kit }, variant, { price, regularPrice: price })
  const total = soundAmount(item.total === undefined || item.total === null ? line.total : cents(item.total))
  return {
    ...line,
    // Of goods that come loose and packed, a phone names the unit in which they are stocked.
    unit: (!line.fraction && textOf(item.unit)) || line.unit,
    // Phones may not be told what goods cost.
    cost: positive(item.unitCost) || line.cost,
    total,
    base_line_gross: total,
  }
}

/** What remains of each line: its price less what the goods cost. The cloud keeps the sale without taxes and extra costs, too. */
export const phoneResults = (lines: readonly SaleLine[], gross: number, total: number): LineResult[] =>
  lines.map(line => {
    const received = gross ? (line.total * total) / gross : line.total
    const profit = roundCurrency(received - line.cost * line.quantity)
    return { taxRate: 0, tax: 0, extraCosts: { rows: [], total: 0 }, grossProfit: profit, netProfit: profit }
  })

/** How many a phone names; one where it says nothing. */
export function quantityOf(item: Fields): number {
  const quantity = numberOf(item.quantity) || 1
  if (quantity < 0) throw new Error(`Confira a quantidade de ${textOf(item.name) || 'um produto'}: ela é negativa.`)
  return Math.max(0.001, quantity)
}

/** The variant that another computer's line means, null for the product itself; undefined where somebody has to choose. */
export function soldVariant(item: Fields, product: ProductRow): VariantRow | null | undefined {
  const { row, simple, matchedBy } = resolveCheckoutVariantReference(
    product.id,
    { name: product.name, ...tableVariantIdentity521(item) },
    { allowBase: isSet(product.fraction_sale_enabled), preferLocalId: false },
  )
  return row ?? (simple || matchedBy === 'baseProduct' ? null : undefined)
}
