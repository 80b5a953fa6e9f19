/*
 * Ranks the products of the counted sales by units sold, with their revenue and profit. One query
 * groups the sale lines, and its full result feeds the summary and the greatest values, while the
 * table gets only the first rows.
 */
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { reportDb } from '../../../returns/report-db'
import { countedSales, fromSales, lineRevenue } from '../counted-sales'
import { greatestOf, money, quantity, shownOf, sumOf } from '../figures'

const mostRows = 200

type SoldProduct = {
  product_id: number | null
  name: string
  quantity: number
  revenue: number
  profit: number
  sales: number
}

/** What sells most. */
export function bestSellersReport(scope: ReportScope): ReportResult {
  const { where, values } = countedSales(scope)
  // Lines group by product and description together, so a product sold under two names gives two
  // rows. A sale holding the product on two lines counts once in sales. Profit here is line
  // revenue less cost times quantity: 3 units sold for 30 at a cost of 6 leave 12.
  const sold = statement<SoldProduct>(
    reportDb(),
    `SELECT i.product_id, i.description AS name, ROUND(SUM(i.quantity), 3) AS quantity,
       ROUND(SUM(${lineRevenue}), 2) AS revenue, ROUND(SUM(${lineRevenue}) - SUM(i.cost * i.quantity), 2) AS profit,
       COUNT(DISTINCT s.id) AS sales
     ${fromSales} JOIN sale_items i ON i.sale_id = s.id
     WHERE ${where} AND i.quantity > 0 GROUP BY i.product_id, i.description ORDER BY quantity DESC, revenue DESC`,
  ).all(values)
  // Totals are taken before the cut to mostRows, so with 260 products the summary covers 260 and
  // the table shows 200.
  return {
    summary: [
      { label: 'Produtos vendidos', value: sold.length },
      { label: 'Unidades', value: quantity(sumOf(sold, 'quantity')) },
      money('Faturamento', sumOf(sold, 'revenue')),
      money('Lucro bruto', sumOf(sold, 'profit')),
    ],
    columns: [
      { key: 'name', label: 'Produto' },
      { key: 'quantity', label: 'Quantidade' },
      { key: 'sales', label: 'Vendas' },
      { key: 'revenue', label: 'Faturamento', type: 'money' },
      { key: 'profit', label: 'Lucro', type: 'money' },
    ],
    rows: sold.slice(0, mostRows),
    greatest: greatestOf(sold),
    selectedFilters: shownOf(mostRows, sold.length, 'produtos'),
  }
}
