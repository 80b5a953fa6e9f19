import { roundCurrency } from '../../../common/money'

type Figure =
  'gross' | 'discounts' | 'surcharges' | 'paymentFees' | 'taxes' | 'productCost' | 'operatingExpenses' | 'waste'

/**
 * Without a revenue it follows from the first three. What the sales left says what they cost besides: packaging, say, that
 * belongs to a product.
 */
export type PeriodFigures = Partial<Record<Figure | 'revenue' | 'saleProfit', number | null>>

type FinancialBreakdown = Record<
  Figure | 'revenue' | 'saleProfit' | 'netRevenue' | 'totalSpending' | 'realProfit' | 'marginPercent',
  number
>

/** The way from what was sold to what was left. */
export function financialBreakdown(figures: PeriodFigures): FinancialBreakdown {
  const gross = roundCurrency(figures.gross)
  const discounts = roundCurrency(figures.discounts)
  const surcharges = roundCurrency(figures.surcharges)
  const revenue = roundCurrency(figures.revenue ?? gross - discounts + surcharges)
  const paymentFees = roundCurrency(figures.paymentFees)
  const taxes = roundCurrency(figures.taxes)
  const productCost = roundCurrency(figures.productCost)
  const operatingExpenses = roundCurrency(figures.operatingExpenses)
  const waste = roundCurrency(figures.waste)
  const saleProfit = roundCurrency(figures.saleProfit ?? revenue - productCost - paymentFees - taxes)
  const totalSpending = roundCurrency(revenue - saleProfit + operatingExpenses + waste)
  return {
    gross,
    discounts,
    surcharges,
    revenue,
    paymentFees,
    taxes,
    productCost,
    operatingExpenses,
    waste,
    saleProfit,
    netRevenue: roundCurrency(revenue - paymentFees - taxes),
    totalSpending,
    realProfit: roundCurrency(revenue - totalSpending),
    marginPercent: revenue ? roundCurrency(((revenue - totalSpending) / revenue) * 100) : 0,
  }
}
