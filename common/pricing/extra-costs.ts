import { roundCurrency } from '../money'
import { type Fields, isSet, listOf, numberOf, positive } from './fields'

export type ExtraCostRow = Fields & { amount: number }

/** What a product costs besides its purchase: packaging, commission, freight, each as a percentage or per unit. */
export function productExtraCostBreakdown(
  product: Fields,
  unitPrice: number,
  quantity = 1,
): { rows: ExtraCostRow[]; total: number } {
  const sold = positive(quantity)
  const rows = listOf(product.extra_costs_json).flatMap(row => {
    const value = numberOf(row.value)
    if (value <= 0 || !isSet(row.enabled ?? 1)) return []
    const percent = (row.type ?? row.mode) === 'percent'
    return { ...row, amount: roundCurrency(percent ? (positive(unitPrice) * sold * value) / 100 : value * sold) }
  })
  return { rows, total: roundCurrency(rows.reduce((sum, row) => sum + row.amount, 0)) }
}
