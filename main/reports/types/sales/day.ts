/*
 * Reports on a single day, from what was sold down to what is left after costs. The period shrinks
 * to its last day, the other costs of that day are worked out, and then one of two paths is taken.
 * A single operator, shift or register is summed straight from the sales, while the whole shop
 * starts from the daily report's data and adds a split by channel. Both paths pass their sums
 * through the same list of money lines, so the two versions show the same steps.
 */
import type { ReportRequest, ReportScope } from '../../../../common/reports/request'
import type { ReportResult, ReportSummaryItem } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { reportDb } from '../../../returns/report-db'
import { dailyReportData } from '../../daily'
import { withoutLists } from '../../reading/scope'
import { countedSales, fromSales, lineRevenue } from '../counted-sales'
import { greatestOf, money, otherCosts, shownOf, soldInAll } from '../figures'

const mostProducts = 200

/** The last day of the period: of the whole shop, or of one person, shift or register. */
export function dayReport(scope: ReportScope, request: ReportRequest): ReportResult {
  // Only the start moves, so a request for the 1st to the 7th reports on the 7th alone.
  const day = { ...scope, start: scope.end }
  const costs = otherCosts(day.start, day.end, request, {
    expenses: 'Despesas do dia',
    waste: 'Desperdícios do dia',
  })
  // Any one of the three single filters leads to the sums over part of the day. A list of
  // registers alone does not, and goes the way of the whole day.
  return {
    ...(day.operatorId || day.workShift || day.cashDevice ? partOfDay(day, costs) : wholeDay(day, costs)),
    columns: [
      { key: 'name', label: 'Produto' },
      { key: 'quantity', label: 'Quantidade' },
      { key: 'revenue', label: 'Faturamento', type: 'money' },
    ],
    printable: true,
  }
}

type Costs = ReturnType<typeof otherCosts>
type Day = Pick<ReportResult, 'summary' | 'rows' | 'greatest' | 'selectedFilters'>
/**
 * The names match the column aliases in partOfDay and the totals of the daily report, which lets
 * both go through fromSoldToLeft.
 */
type Sums = Record<
  'sales' | 'revenue' | 'cost' | 'additionalCosts' | 'fees' | 'taxes' | 'netRevenue' | 'profit' | 'averageTicket',
  number
>

/**
 * The order follows the subtraction from sold to left. The last profit takes the other costs off
 * the sales' own net profit: 300 of profit with costs of 40 leaves 260. Additional product costs
 * show only when there are some.
 */
const fromSoldToLeft = (sums: Sums, costs: Costs): ReportSummaryItem[] => [
  soldInAll(sums.revenue),
  money('Custo dos produtos', sums.cost),
  ...(sums.additionalCosts > 0 ? [money('Custos adicionais dos produtos', sums.additionalCosts)] : []),
  money('Taxas de pagamento', sums.fees),
  money('Impostos', sums.taxes),
  money('Receita líquida', sums.netRevenue),
  ...costs.figures,
  money('Lucro líquido após custos', sums.profit - costs.sum),
  money('Ticket médio', sums.averageTicket),
]

function partOfDay(scope: ReportScope, costs: Costs): Day {
  const { where, values } = countedSales(scope)
  // An aggregate without GROUP BY gives one row even over no sales, hence the `!`. The count is
  // then 0 and the sums are NULL, which the comparison and the subtraction in fromSoldToLeft take
  // as zero.
  const sums = statement<Sums>(
    reportDb(),
    `SELECT COUNT(*) AS sales, SUM(s.total) AS revenue, SUM(s.product_cost_total) AS cost,
       SUM(s.additional_cost_total) AS additionalCosts, SUM(s.payment_fee_total) AS fees, SUM(s.tax_total) AS taxes,
       SUM(s.net_revenue) AS netRevenue, SUM(s.net_profit) AS profit, AVG(s.total) AS averageTicket
     ${fromSales} WHERE ${where}`,
  ).get(values)!
  // A second query is needed because joining the lines would repeat each sale's totals once per
  // line.
  const products = statement<{ product_id: number | null; name: string; quantity: number; revenue: number }>(
    reportDb(),
    `SELECT i.product_id, i.description AS name, ROUND(SUM(i.quantity), 3) AS quantity,
       ROUND(SUM(${lineRevenue}), 2) AS revenue
     ${fromSales} JOIN sale_items i ON i.sale_id = s.id
     WHERE ${where} AND i.quantity > 0 GROUP BY i.product_id, i.description ORDER BY revenue DESC`,
  ).all(values)
  return {
    summary: [{ label: 'Vendas', value: sums.sales }, ...fromSoldToLeft(sums, costs)],
    rows: products.slice(0, mostProducts),
    selectedFilters: shownOf(mostProducts, products.length, 'produtos'),
  }
}

/**
 * Conditions on a sale, not exclusive groups, so their figures need not add up to the day's sales.
 * A sale with no fulfillment type counts as counter. The keys also become column names in
 * wholeDay.
 */
const channels = {
  counter: "COALESCE(s.fulfillment_type, 'in_store') IN ('in_store', 'counter', '')",
  online: "COALESCE(s.sale_channel, 'pos') = 'online'",
  table: "s.fulfillment_type = 'table'",
  delivery: "s.fulfillment_type = 'delivery'",
  pickup: "s.fulfillment_type IN ('pickup', 'takeaway')",
}
type Channel = keyof typeof channels

function wholeDay(scope: ReportScope, costs: Costs): Day {
  const { totals, products, credit } = dailyReportData(scope.end)
  // The daily report's data is asked for by date alone and knows no lists of the scope. They are
  // dropped here too, so the channels are read for the same whole day.
  const { where, values } = countedSales(withoutLists(scope))
  // Each channel yields two columns, such as "deliveryCount" and "delivery". The quotes are needed
  // because table is an SQL keyword. TOTAL gives 0 where no sale matches, while SUM would give
  // NULL.
  const figures = Object.entries(channels).map(
    ([channel, sold]) => `COUNT(*) FILTER (WHERE ${sold}) AS "${channel}Count",
      TOTAL(s.total) FILTER (WHERE ${sold}) AS "${channel}"`,
  )
  const came = statement<Record<Channel | `${Channel}Count`, number>>(
    reportDb(),
    `SELECT ${figures.join(', ')} ${fromSales} WHERE ${where}`,
  ).get(values)!
  // This serves only the greatest values and the number of different names sold; the rows of the
  // table come from the daily report.
  const sold = statement<{ name: string; revenue: number }>(
    reportDb(),
    `SELECT i.description AS name, ROUND(SUM(${lineRevenue}), 2) AS revenue
     ${fromSales} JOIN sale_items i ON i.sale_id = s.id WHERE ${where} GROUP BY i.description`,
  ).all(values)
  // Pairs a channel's money with its count as the hint, such as "4 pedido(s)".
  const by = (label: string, channel: Channel, orders: string) =>
    money(label, came[channel], `${came[`${channel}Count`]} ${orders}`)
  return {
    summary: [
      { label: 'Vendas', value: totals.sales },
      // An online order that is delivered counts in both.
      by('Venda normal / balcão', 'counter', 'venda(s)'),
      by('Pedidos online', 'online', 'pedido(s)'),
      by('Mesas / comandas', 'table', 'comanda(s)'),
      by('Entregas', 'delivery', 'pedido(s)'),
      by('Retirada / viagem', 'pickup', 'pedido(s)'),
      money('Bruto', totals.gross),
      money('Acréscimos', totals.surcharges),
      money('Descontos', totals.discounts),
      ...fromSoldToLeft(totals, costs),
      { label: 'Fiados criados', value: credit.count },
      money('Total no fiado', credit.totalDue),
    ],
    rows: products,
    greatest: greatestOf(sold),
    selectedFilters: shownOf(products.length, sold.length, 'produtos'),
  }
}
