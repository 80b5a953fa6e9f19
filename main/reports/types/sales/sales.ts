/*
 * Sums up the sales of a period from gross to net profit and lists the latest of them. Totals are
 * computed in each sales database and added up, so they cover all the sales counted, while the
 * list is limited. The additional product costs are broken down by label in a query of their own.
 * For the list, each database offers its newest sales, their payments are looked up together, and
 * the merged result is sorted by time and cut.
 */
import { type Fields, listOf, numberOf, textOf } from '../../../../common/fields'
import type { ReportRequest, ReportScope } from '../../../../common/reports/request'
import type { ReportResult, ReportSummaryItem } from '../../../../common/reports/result'
import type { Db } from '../../../database/connection'
import { hostCopyOf } from '../../../database/schema/history-names'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { surchargeLabelForSale } from '../../../printing/receipt/texts'
import { reportDb } from '../../../returns/report-db'
import { companySalesDbs } from '../../../sales-history/company-copy/counted'
import { saleSql } from '../../reading/scope'
import { shiftLabel } from '../../shift-texts'
import { countedSales, fromSales } from '../counted-sales'
import { money, otherCosts, shownOf, soldInAll, sumOf } from '../figures'

/**
 * Used twice: as the limit for each database and for the merged list. One database may hold all
 * the newest sales, so each has to offer the full number.
 */
const mostRows = 500

/** A sale before discounts and before what was charged on top. */
const gross = `CASE WHEN s.subtotal > 0 THEN MAX(0, s.subtotal - s.surcharge_amount)
  WHEN s.gross_total > 0 THEN s.gross_total ELSE s.total END`

/**
 * Sums the surcharges of one category. With no such sale it is NULL, which the COALESCE in
 * salesReport turns into 0.
 */
const charged = (category: string) => `SUM(s.surcharge_amount) FILTER (WHERE s.surcharge_category = '${category}')`

/**
 * The names become column aliases and the keys of the totals, so a new sum is added here and is
 * then carried through. The gross of a sale with a subtotal of 110 and a surcharge of 10 is 100,
 * and never below 0; without a subtotal, the stored gross total or else the total stands in.
 */
const sums = {
  gross: `SUM(${gross})`,
  surcharges: 'SUM(s.surcharge_amount)',
  freight: charged('freight'),
  packaging: charged('packaging'),
  service: charged('service'),
  discounts: 'SUM(s.discount)',
  total: 'SUM(s.total)',
  productCost: 'SUM(s.product_cost_total)',
  additionalCost: 'SUM(s.additional_cost_total)',
  fees: 'SUM(s.payment_fee_total)',
  taxes: 'SUM(s.tax_total)',
  netRevenue: 'SUM(s.net_revenue)',
  netProfit: 'SUM(s.net_profit)',
}
type Sums = Record<keyof typeof sums | 'count', number>

/** What the shop sold and what was left of it, and the latest of these sales. */
export function salesReport(scope: ReportScope, request: ReportRequest): ReportResult {
  const { where, values } = countedSales(scope)
  const figures = Object.entries(sums).map(([name, sum]) => `COALESCE(${sum}, 0) AS ${name}`)
  // An aggregate without GROUP BY gives one row even for a database without matching sales, hence
  // the `!`.
  const parts = companySalesDbs().map(
    db =>
      statement<Sums>(db, `SELECT COUNT(*) AS count, ${figures.join(', ')} ${fromSales} WHERE ${where}`).get(values)!,
  )
  // The names are read from the first part, so there has to be at least one database. Each name,
  // count included, is then added up over all parts.
  const total = Object.fromEntries(Object.keys(parts[0]!).map(name => [name, sumOf(parts, name as keyof Sums)])) as Sums
  const costs = otherCosts(scope.start, scope.end, request, {
    expenses: 'Despesas lançadas',
    waste: 'Desperdícios',
  })
  // The other charges are what remains of the surcharges after the three named categories: 50 less
  // 20, 5 and 10 leaves 15. The last profit takes the expenses and waste of the period off the
  // sales' net profit, as these belong to no single sale.
  return {
    summary: [
      { label: 'Vendas', value: total.count },
      money('Faturamento bruto', total.gross),
      money('Acréscimos', total.surcharges),
      money('Frete / entrega', total.freight),
      money('Embalagens', total.packaging),
      money('Taxas de serviço', total.service),
      money('Outras taxas', total.surcharges - total.freight - total.packaging - total.service),
      money('Descontos', total.discounts),
      soldInAll(total.total),
      money('Custo dos produtos', total.productCost),
      money('Custos adicionais dos produtos', total.additionalCost),
      ...additionalCosts(where, values),
      money('Taxas de pagamento', total.fees),
      money('Impostos', total.taxes),
      money('Receita líquida', total.netRevenue),
      ...costs.figures,
      money('Lucro líquido após custos', total.netProfit - costs.sum),
    ],
    columns: [
      { key: 'number', label: 'Venda' },
      { key: 'operator_name', label: 'Operador' },
      { key: 'work_shift_label', label: 'Turno' },
      { key: 'customer_name', label: 'Cliente' },
      { key: 'payment_label', label: 'Pagamento / parcelas' },
      { key: 'received_total', label: 'Recebido', type: 'money' },
      { key: 'change_total', label: 'Troco', type: 'money' },
      { key: 'gross_total', label: 'Bruto', type: 'money' },
      { key: 'surcharge_type', label: 'Tipo do acréscimo' },
      { key: 'surcharge_amount', label: 'Acréscimo', type: 'money' },
      { key: 'discount', label: 'Desconto', type: 'money' },
      { key: 'total_sold', label: 'Total vendido', type: 'money' },
      { key: 'product_cost_total', label: 'Custo de compra', type: 'money' },
      { key: 'additional_cost_total', label: 'Custos adicionais', type: 'money' },
      { key: 'payment_fee_total', label: 'Taxas', type: 'money' },
      { key: 'tax_total', label: 'Impostos', type: 'money' },
      { key: 'net_revenue', label: 'Receita líquida', type: 'money' },
      { key: 'net_profit', label: 'Lucro líquido', type: 'money' },
      { key: 'created_at', label: 'Data', type: 'date' },
    ],
    rows: latestSales(where, values),
    selectedFilters: shownOf(mostRows, total.count, 'vendas'),
  }
}

/** What the goods cost besides their purchase, by what it was for, the dearest first: of what came back, nothing. */
function additionalCosts(where: string, values: object): ReportSummaryItem[] {
  // `left` is the share of the sale still standing. A total of 150 against an original_total447 of
  // 200 gives 0.75, so a cost of 8 counts as 6. Where the total is not lower, or the original is
  // NULL, the share is 1.
  const lists = statement<{ costs: string; left: number }>(
    reportDb(),
    `SELECT i.additional_costs_json AS costs, IIF(s.total < s.original_total447, s.total / s.original_total447, 1) AS left
     ${fromSales} JOIN sale_items i ON i.sale_id = s.id
     WHERE ${where} AND i.additional_costs_json NOT IN ('', '[]')`,
  ).all(values)
  // Costs add up by label over all lines and sales; those without a label share "Outro custo".
  const byLabel = new Map<string, number>()
  for (const { costs, left } of lists)
    for (const { label, amount } of listOf(costs)) {
      const name = textOf(label) || 'Outro custo'
      byLabel.set(name, (byLabel.get(name) ?? 0) + numberOf(amount) * left)
    }
  // Sorted by the summed amounts, with one summary line for each label and none when there are no
  // such costs.
  return [...byLabel].sort(([, one], [, other]) => other - one).map(([label, sum]) => money(`Custo: ${label}`, sum))
}

/**
 * Names only the columns that the code below reads; the rest of the query's columns pass through
 * to the table as plain Fields.
 */
type SaleRow = Fields & {
  id: number
  sync_uuid: string
  payment_method: string
  work_shift: string
  surcharge_amount: number
  total_sold: number
  created_at: string
}

/** The newest of all registers. Another one's sale is known by its name, for the number is another sale's here. */
const latestSales = (where: string, values: object): Fields[] =>
  companySalesDbs()
    .flatMap((db, at) => latestOf(db, where, values, at === 0 ? 'DESC' : 'ASC'))
    .sort((one, other) => (one.created_at < other.created_at ? 1 : one.created_at > other.created_at ? -1 : 0))
    .slice(0, mostRows)

/** The numbers of copies count down. */
function latestOf(db: Db, where: string, values: object, order: 'ASC' | 'DESC') {
  // The order decides which sales survive the limit. Ids that count down, as -1, -2, -3, have the
  // newest at the lowest number, so ASC takes the newest there, while the first database needs
  // DESC. The wrong order would keep the oldest 500.
  const sales = statement<SaleRow>(
    db,
    `SELECT s.id, s.sync_uuid, s.number, s.operator_name, s.customer_name, ${saleSql.shift} AS work_shift,
       ${gross} AS gross_total, s.surcharge_percent, s.surcharge_amount, s.surcharge_mode, s.surcharge_category,
       s.surcharge_label, s.discount, s.total AS total_sold, s.product_cost_total, s.additional_cost_total,
       s.payment_fee_total, s.tax_total, s.net_revenue, s.net_profit, s.created_at, s.payment_method
     ${fromSales} WHERE ${where} ORDER BY s.id ${order} LIMIT ${mostRows}`,
  ).all(values)
  // One lookup serves all the sales of this database instead of one query for each.
  const payments = paymentsOf(sales)
  // The raw payment method and the sync id are taken out here, so they reach the table only
  // through the payment label and the id.
  return sales.map(({ payment_method, sync_uuid, ...sale }) => {
    // A sale without payment rows falls back on its own payment method, counts as received in full
    // and has no change.
    const paid = payments.get(sale.id)
    // A negative id marks a copied sale. Its id becomes text built from the sync id, which cannot
    // be mistaken for a local number.
    return {
      ...sale,
      id: sale.id < 0 ? `remote:${sync_uuid}` : sale.id,
      work_shift_label: shiftLabel(sale.work_shift),
      payment_label: paid?.label ?? payment_method,
      received_total: paid?.received ?? sale.total_sold,
      change_total: paid?.change ?? 0,
      surcharge_type: sale.surcharge_amount > 0 ? surchargeLabelForSale(sale) : '—',
    }
  })
}

/**
 * One entry for each sale, its payments already joined. The ids go into the query as a single JSON
 * array, so one bound value is enough for any number of sales, and a sale without payments is
 * simply absent from the map.
 */
type Paid = { saleId: number; label: string; received: number; change: number }

/** How each was paid: "Cartão de crédito 3x + Dinheiro". */
const paymentsOf = (sales: readonly SaleRow[]): Map<number, Paid> =>
  new Map(
    ['sale_payments', hostCopyOf('sale_payments')]
      .flatMap(table =>
        statement<Paid>(
          state.db,
          `SELECT sale_id AS saleId, ROUND(SUM(received_amount), 2) AS received, ROUND(SUM(change_amount), 2) AS change,
             GROUP_CONCAT(method_name || IIF(installments > 1, ' ' || installments || 'x', ''), ' + ') AS label
           FROM ${table} WHERE sale_id IN (SELECT value FROM json_each(?)) GROUP BY sale_id`,
        ).all(JSON.stringify(sales.map(({ id }) => id))),
      )
      .map(paid => [paid.saleId, paid]),
  )
