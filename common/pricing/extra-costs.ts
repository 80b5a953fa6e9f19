import { type Fields, listOf, numberOf, positive } from '../fields'
import { roundCurrency } from '../money'
import { cents, decimals } from './rounding'

export type ExtraCostRow = Fields & { amount: number }

/** The first twenty count, as many as the product's form offers. */
const extraCostRows = (product: Fields): Fields[] => listOf(product.extra_costs_json).slice(0, 20)

const switchedOff = (flag: unknown) => flag === false || flag === 0 || flag === '0'

/** What a product costs besides its purchase: packaging, commission, freight, each as a percentage or per unit. */
export function productExtraCostBreakdown(
  product: Fields,
  unitPrice: number,
  quantity = 1,
): { rows: ExtraCostRow[]; total: number } {
  const sold = positive(quantity)
  const rows = extraCostRows(product).flatMap(row => {
    const value = numberOf(row.value)
    if (value <= 0 || switchedOff(row.enabled)) return []
    const percent = row.type !== 'fixed'
    return { ...row, amount: roundCurrency(percent ? (positive(unitPrice) * sold * value) / 100 : value * sold) }
  })
  return { rows, total: roundCurrency(rows.reduce((sum, row) => sum + row.amount, 0)) }
}

/** What remains of the price after all costs, as a percentage of the purchase cost. */
export function marginOnCost(product: Fields, cost: number): number {
  if (!(cost > 0)) return 0
  const price = positive(product.price)
  const tax = cents((price * positive(product.tax_rate)) / 100)
  const left = price - cost - tax - productExtraCostBreakdown(product, price).total
  return decimals((roundCurrency(left) / cost) * 100, 2)
}
