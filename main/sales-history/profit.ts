import type { Fields } from '../../common/fields'
import { currentOperatorCanViewManagementFinancials } from '../access/rights'

/* What a sale earns is for management. For everybody else it is not in the answer, whatever the screen would show. */

export const profitOfSale = [
  'net_profit',
  'gross_profit',
  'real_profit',
  'product_cost_total',
  'additional_cost_total',
  'payment_fee_total',
  'tax_total',
  'net_revenue',
  'cost',
] as const
export type SaleProfitField = (typeof profitOfSale)[number]

const profitOfItem = [
  'cost',
  'unit_cost',
  'profit',
  'gross_profit',
  'net_profit',
  'margin',
  'margin_percent',
  'additional_cost_amount',
  'additional_costs_json',
]

export const without = <Row extends Fields>(row: Row, names: readonly string[]): Row =>
  Object.fromEntries(Object.entries(row).filter(([name]) => !names.includes(name))) as Row

/** A stored sale as whoever is at the till may see it. */
export const saleForOperatorsEyes = <Sale extends Fields>(sale: Sale): Sale =>
  currentOperatorCanViewManagementFinancials() ? sale : without(sale, profitOfSale)

export function forOperatorsEyes<Detail extends { sale: Fields; items: Fields[] }>(detail: Detail) {
  const canViewProfit = currentOperatorCanViewManagementFinancials()
  if (canViewProfit) return { ...detail, canViewProfit }
  return {
    ...detail,
    sale: without(detail.sale, profitOfSale),
    items: detail.items.map(item => without(item, profitOfItem)),
    canViewProfit,
  }
}
