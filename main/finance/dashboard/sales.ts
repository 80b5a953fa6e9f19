import type {
  BestPeriod,
  FinanceDashboard,
  FinancePeriod,
  FinanceSale,
  SalesTotals,
} from '../../../common/finance/dashboard'
import { deviceRoleState } from '../../computer/role'
import { hostCopyOf } from '../../database/schema/history-names'
import { statement } from '../../database/statements'
import { saleBusinessDateSql as day } from '../../reports/daily'
import { reportDb } from '../../returns/report-db'
import { countedCopies } from '../../sales-history/company-copy/schema'
import { grossAmount } from '../../sales-history/list/schema'

/** Without `dayNumbers` it is every day from one to the other. */
type SalesDays = Pick<FinancePeriod, 'dateFrom' | 'dateTo'> & { dayNumbers?: readonly number[] }

/** The Host pays the whole company's bills, so it counts what all registers sold. */
const ofCompany = () => ({ company: Number(deviceRoleState().isHost) })

const bindsOf = ({ dateFrom, dateTo, dayNumbers }: SalesDays) => ({
  ...ofCompany(),
  dateFrom,
  dateTo,
  dayNumbers: dayNumbers?.length ? JSON.stringify(dayNumbers) : null,
})

const completed = `s.status = 'completed' AND ${day} BETWEEN @dateFrom AND @dateTo
  AND (@dayNumbers IS NULL OR CAST(substr(${day}, 9) AS INTEGER) IN (SELECT value FROM json_each(@dayNumbers)))`

/** Sales that something came back of, and the receipts of their debts. */
export const cameBack = `s.id IN (SELECT sale_id FROM sale_return_financials447 UNION ALL
  SELECT id FROM main.sales WHERE parent_sale_id IN (SELECT sale_id FROM sale_return_financials447))`

/**
 * Completed sales net of returns, in groups. By far most of them are as they were made and read from the table itself:
 * the reports' reading looks up the returns of each sale, which takes ten times as long.
 */
function netSales(columns: Record<string, string>, tables: (of: typeof countedCopies) => string): string {
  const listed = Object.entries(columns).map(([name, value]) => `${value} AS ${name}`)
  const [key, ...sums] = Object.keys(columns)
  return `SELECT ${key}, ${sums.map(name => `SUM(${name}) AS ${name}`)} FROM (
    SELECT ${listed} FROM ${tables(stored)} WHERE ${completed} AND NOT ${cameBack} GROUP BY 1
    UNION ALL SELECT ${listed} FROM ${tables(changed)} WHERE ${completed} AND ${cameBack} GROUP BY 1
    UNION ALL SELECT ${listed} FROM ${tables(countedCopies)} WHERE @company AND ${completed} GROUP BY 1) GROUP BY 1`
}

const stored = { sales: 'main.sales', payments: 'main.sale_payments' }
const changed = { sales: 'sales', payments: 'sale_payments' }
const salesOf = (of: typeof countedCopies) => `${of.sales} s`

/** Where a sale has no subtotal, what was charged on top stays in the sum of a period. `grossAmount` takes it off. */
const grossInTotals = `CASE WHEN s.subtotal > 0 THEN MAX(0, s.subtotal - s.surcharge_amount)
  WHEN s.gross_total > 0 THEN s.gross_total ELSE s.total END`

const totals = {
  sale_count: 'COUNT(*)',
  gross_sales: `SUM(${grossInTotals})`,
  surcharges: 'SUM(s.surcharge_amount)',
  discounts: 'SUM(s.discount)',
  total_sales: 'SUM(s.total)',
  product_cost: 'SUM(s.product_cost_total)',
  additional_product_costs: 'SUM(s.additional_cost_total)',
  payment_fees: 'SUM(s.payment_fee_total)',
  taxes: 'SUM(s.tax_total)',
  net_revenue: 'SUM(s.net_revenue)',
  sale_profit: 'SUM(s.net_profit)',
}
type Total = keyof typeof totals

export type DayOfSales = BestPeriod & Record<Total, number>

const best = { sale_count: 'COUNT(*)', gross: `SUM(${grossAmount('s.')})`, profit: 'SUM(s.net_profit)' }
const dayByDay = netSales({ period_key: day, ...best, ...totals }, salesOf)

export const salesByDay = (days: SalesDays): DayOfSales[] =>
  statement<DayOfSales>(reportDb(), dayByDay).all(bindsOf(days))

export function totalsOf(days: readonly DayOfSales[]): SalesTotals {
  const sums = Object.fromEntries(
    Object.keys(totals).map(name => [name, days.reduce((sum, of) => sum + of[name as Total], 0)]),
  ) as Record<Total, number>
  return { ...sums, average_ticket: sums.sale_count && sums.total_sales / sums.sale_count }
}

export const bestDays = (days: readonly DayOfSales[]): BestPeriod[] =>
  [...days]
    .sort((one, other) => other.gross - one.gross)
    .slice(0, 10)
    .map(({ period_key, sale_count, gross, profit }) => ({ period_key, sale_count, gross, profit }))

const returned = (sign: string, table: string, which = cameBack) =>
  `SELECT ${day}, ${Object.values(best).map(sum => sign + sum)} FROM ${table} s
   WHERE ${which} AND +s.status = 'completed' GROUP BY 1`
const copies = hostCopyOf('sales')
const copyCameBack = `@company AND s.id IN (SELECT id FROM ${copies} WHERE counted IS NOT NULL)`

/** The sums that are kept of all sales, corrected by those that something came back of. */
const byMonth = `SELECT substr(business_date, 1, 7) AS period_key, SUM(sales) AS sale_count, SUM(gross) AS gross,
    SUM(net_profit) AS profit
  FROM (SELECT business_date, sales, gross, net_profit FROM sales_sums WHERE status = 'completed'
    UNION ALL ${returned('-', 'main.sales')} UNION ALL ${returned('', 'sales')}
    UNION ALL SELECT business_date, sales, gross, net_profit FROM ${hostCopyOf('sales_sums')}
      WHERE @company AND status = 'completed'
    UNION ALL ${returned('-', copies, copyCameBack)} UNION ALL ${returned('', countedCopies.sales, copyCameBack)})
  GROUP BY 1 HAVING SUM(sales) > 0 ORDER BY 3 DESC LIMIT 12`

/** Of all that was ever sold. */
export const bestMonths = (): BestPeriod[] => statement<BestPeriod>(reportDb(), byMonth).all(ofCompany())

const named = (...names: string[]) => `COALESCE(${names.map(name => `NULLIF(${name}, '')`)}, 'Não informado')`
const largestFirst = (query: string) => `${query} ORDER BY amount DESC`

const byPayment = largestFirst(
  netSales(
    {
      name: named('p.method_name', 'p.method_code'),
      sale_count: 'COUNT(DISTINCT s.id)',
      amount: 'SUM(p.amount)',
      fees: 'SUM(p.fee_amount)',
    },
    of => `${of.sales} s JOIN ${of.payments} p ON p.sale_id = s.id`,
  ),
)
const byMethod = largestFirst(
  netSales(
    {
      name: named('s.payment_method'),
      sale_count: 'COUNT(*)',
      amount: 'SUM(s.total)',
      fees: 'SUM(s.payment_fee_total)',
    },
    salesOf,
  ),
)

/** How the sales were paid. Where no payments were written down, the sales themselves name one way each. */
export function waysOfPaying(days: SalesDays): FinanceDashboard['payments'] {
  const read = (query: string) => statement<FinanceDashboard['payments'][number]>(reportDb(), query).all(bindsOf(days))
  const payments = read(byPayment)
  return payments.length ? payments : read(byMethod)
}

const saleTime = "COALESCE(NULLIF(s.business_time, ''), substr(replace(s.created_at, 'T', ' '), 12, 8))"

const mostListed = 1000

/** In an index's order, so that only those that are shown are read. */
const latestOf = (sales: string) => `
  SELECT s.id, s.number, ${day} AS sale_date, ${saleTime} AS sale_time, s.customer_name, s.operator_name,
    s.payment_method, ${grossAmount('s.')} AS gross, s.surcharge_mode, s.surcharge_value, s.surcharge_percent,
    s.surcharge_amount, s.discount, s.total AS final_total, s.product_cost_total AS product_cost,
    s.additional_cost_total AS additional_product_costs, s.payment_fee_total AS fees, s.tax_total AS taxes,
    s.net_profit AS profit
  FROM ${sales} s WHERE ${completed} ORDER BY ${day} DESC, ${saleTime} DESC, s.id DESC LIMIT ${mostListed}`

/** The newest first. */
export function latestSales(days: SalesDays): FinanceSale[] {
  const binds = bindsOf(days)
  const read = (sales: string) => statement<FinanceSale>(reportDb(), latestOf(sales)).all(binds)
  const own = read('sales')
  const others = binds.company ? read(countedCopies.sales) : []
  const at = ({ sale_date, sale_time }: FinanceSale) => sale_date + sale_time
  return others.length
    ? [...own, ...others].sort((one, other) => (at(one) < at(other) ? 1 : -1)).slice(0, mostListed)
    : own
}
