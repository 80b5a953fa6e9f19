import { numberOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import type { FinancialSummary } from '../../common/reports/dashboard'

const terms = [
  'revenue',
  'discounts',
  'surcharges',
  'paymentFees',
  'taxes',
  'productCost',
  'operatingExpenses',
  'waste',
] as const

/** From its terms alone, whatever else the record says of them. What is missing is 0; gross sales are then the revenue. */
export function resultOf(summary: Partial<FinancialSummary>) {
  const of = Object.fromEntries(terms.map(term => [term, numberOf(summary[term])])) as Record<
    (typeof terms)[number],
    number
  >
  const charges = of.paymentFees + of.taxes
  const usual = of.revenue - of.productCost - charges
  const saleProfit = numberOf(summary.saleProfit ?? usual)
  const spent = roundCurrency(of.revenue - saleProfit + of.operatingExpenses + of.waste)
  return {
    ...of,
    gross: numberOf(summary.gross ?? of.revenue),
    /** What is left of the revenue once fees and taxes are paid. */
    received: roundCurrency(of.revenue - charges),
    spent,
    /** What goods cost besides their purchase, packaging for example. */
    additionalCosts: roundCurrency(usual - saleProfit),
    result: roundCurrency(of.revenue - spent),
  }
}
