import { type Fields, isSet, positive, textOf } from '../fields'
import { activeExtraCosts, type ExtraCost } from './extra-costs'
import { cents, decimals, signedCents } from './rounding'

export type ProductFinancials = {
  cost: number
  price: number
  /** What the owner wants to earn, as a percentage of the cost. */
  margin: number
  taxRate: number
  taxAmount: number
  extraPercent: number
  extraFixed: number
  extraAmount: number
  grossProfit: number
  netProfit: number
  /** Both profits as percentages of the price. */
  grossMargin: number
  netMargin: number
  /** The price that leaves the wanted margin after tax and other costs. */
  suggested: number
}

/**
 * What one unit costs, brings and could cost the customer. `typed` lies over the record: figures that are being tried.
 * Without a price the suggested one counts, unless somebody typed the 0.
 */
export function productFinancials(product: Fields, typed: Fields = {}): ProductFinancials {
  const record: Fields = { ...product, ...typed }
  const combo = isSet(record.recipe_enabled)
  const service = textOf(record.product_type).toLowerCase() === 'service'
  const cost = positive(combo ? record.recipe_cost : record.cost)
  const margin = positive(record.margin_percent)
  const taxRate = positive(service ? record.service_iss_rate : record.tax_rate)
  const active = activeExtraCosts(record.extra_costs_json)
  const sumOf = (type: ExtraCost['type']) => active.reduce((sum, row) => (row.type === type ? sum + row.value : sum), 0)
  const [extraPercent, extraFixed] = [sumOf('percent'), sumOf('fixed')]

  const share = Math.min(99.99, taxRate + extraPercent)
  const suggested = (cost * (1 + margin / 100) + extraFixed) / Math.max(0.0001, 1 - share / 100)
  const asked = positive(record.price)
  const price = combo || 'price' in typed ? asked : asked || suggested

  const grossProfit = price - cost
  let taxAmount = (price * taxRate) / 100
  let extraAmount = (price * extraPercent) / 100 + extraFixed
  let netProfit = grossProfit - taxAmount - extraAmount
  if (combo) {
    taxAmount = signedCents(taxAmount)
    extraAmount = signedCents(
      active.reduce((sum, row) => sum + cents(row.type === 'fixed' ? row.value : (price * row.value) / 100), 0),
    )
    netProfit = signedCents(price - cost - taxAmount - extraAmount)
  }
  const ofPrice = (profit: number) => (price ? (profit / price) * 100 : 0)
  return {
    cost,
    price,
    margin,
    taxRate,
    taxAmount,
    extraPercent,
    extraFixed,
    extraAmount,
    grossProfit,
    netProfit,
    grossMargin: ofPrice(grossProfit),
    netMargin: ofPrice(netProfit),
    suggested: Number.isFinite(suggested) ? suggested : 0,
  }
}

/** What a combo earns, as a percentage of what its parts cost; 0 while that is not known. */
export function comboMargin(combo: Fields, cost: number): number {
  if (!(cost > 0)) return 0
  const { netProfit } = productFinancials(combo, { recipe_enabled: 1, recipe_cost: cost })
  return decimals((netProfit / cost) * 100, 2)
}
