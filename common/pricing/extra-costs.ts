import { type Fields, listOf, numberOf, positive, textOf } from '../fields'
import { roundCurrency } from '../money'

export type ExtraCostRow = Fields & { amount: number }

export type ExtraCost = { id: string; label: string; type: 'fixed' | 'percent'; value: number; enabled: boolean }

/** The first twenty count, as many as the product's form offers. */
const extraCostRows = (costs: unknown): Fields[] => listOf(costs).slice(0, 20)

const switchedOff = (flag: unknown) => flag === false || flag === 0 || flag === '0'

/** What a product costs besides its purchase, as the form lists and the catalog stores it. */
export const parseExtraCosts = (costs: unknown): ExtraCost[] =>
  extraCostRows(costs).map((row, at) => ({
    id: textOf(row.id).slice(0, 90) || `custo-${at + 1}`,
    label: textOf(row.label).slice(0, 60) || 'Outro custo',
    type: row.type === 'fixed' ? 'fixed' : 'percent',
    value: positive(row.value),
    enabled: !switchedOff(row.enabled),
  }))

/** Those that count in the price. */
export const activeExtraCosts = (costs: unknown): ExtraCost[] =>
  parseExtraCosts(costs).filter(({ enabled, value }) => enabled && value > 0)

/** What a product costs besides its purchase: packaging, commission, freight, each as a percentage or per unit. */
export function productExtraCostBreakdown(
  product: Fields,
  unitPrice: number,
  quantity = 1,
): { rows: ExtraCostRow[]; total: number } {
  const sold = positive(quantity)
  const rows = extraCostRows(product.extra_costs_json).flatMap(row => {
    const value = numberOf(row.value)
    if (value <= 0 || switchedOff(row.enabled)) return []
    const percent = row.type !== 'fixed'
    return { ...row, amount: roundCurrency(percent ? (positive(unitPrice) * sold * value) / 100 : value * sold) }
  })
  return { rows, total: roundCurrency(rows.reduce((sum, row) => sum + row.amount, 0)) }
}
