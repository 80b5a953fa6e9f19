/*
 * Reads the period's counted sales already condensed into groups, and adds such groups together
 * again for whoever needs a total. `amounts` ties both steps: it gives the SQL sums, the fields of
 * the result and the list that `summed` goes through. Rows leave `soldIn` unrounded, and cents are
 * rounded only after adding.
 */
import { roundCurrency } from '../../../../common/money'
import { statement } from '../../../database/statements'
import { reportDb } from '../../../returns/report-db'
import { saleCompanions, saleSql } from '../../reading/scope'
import type { StudioScope } from '../period'
import { countedSales } from './counted'

/**
 * Each key becomes a field and each value is put behind `s.` inside SUM, so `gross` reads
 * SUM(s.gross_total - s.surcharge_amount). A value must therefore begin with a column of the
 * sales.
 */
const amounts = {
  /** What was charged on top stands beside it. */
  gross: 'gross_total - s.surcharge_amount',
  surcharges: 'surcharge_amount',
  discounts: 'discount',
  revenue: 'total',
  productCost: 'product_cost_total',
  paymentFees: 'payment_fee_total',
  taxes: 'tax_total',
  netRevenue: 'net_revenue',
  profit: 'net_profit',
}
const names = Object.keys(amounts) as (keyof typeof amounts)[]
/**
 * Put into the template as an array, this is joined by commas, just as SQL wants it.
 */
const sums = Object.entries(amounts).map(([name, column]) => `SUM(s.${column}) AS ${name}`)

export type SoldSums = Record<'sales' | keyof typeof amounts, number>

/** Sales of one hour that have all but their amounts in common. */
export type Sold = SoldSums & {
  day: string
  hour: string
  /**
   * Null if no cash session is found; the device is then empty and the register 'Principal'.
   */
  session: number | null
  device: string
  register_code: string
  operator_id: number
  operator_name: string
  at_table: 0 | 1
}

/** What was sold in the period. Most figures of the overview are sums over some of it. */
export function soldIn(scope: StudioScope): Sold[] {
  const { netOf, values } = countedSales(scope)
  // Grouped before sessions and operators are joined for their names, so these are looked up per
  // group and not per sale. The halves aren't merged afterwards: the same hour can come twice, and
  // callers have to add.
  const groups = netOf(
    ({ sales, where }) => `
      SELECT ${saleSql.day} AS day, SUBSTR(${saleSql.time}, 1, 2) AS hour, s.cash_session_id, s.operator_id, s.operator_name,
        LOWER(s.fulfillment_type) = 'table' AS at_table, COUNT(*) AS sales, ${sums}
      FROM ${sales} WHERE ${where} GROUP BY 1, 2, 3, 4, 5, 6`,
  )
  return statement<Sold>(
    reportDb(),
    `SELECT s.day, s.hour, s.at_table, cs.id AS session, COALESCE(cs.device_fingerprint, '') AS device,
       COALESCE(NULLIF(cs.register_code, ''), 'Principal') AS register_code, COALESCE(s.operator_id, 0) AS operator_id,
       ${saleSql.operator} AS operator_name, s.sales, ${names.map(name => `s.${name}`)}
     FROM (${groups.join(' UNION ALL ')}) s ${saleCompanions}`,
  ).all(values)
}

export function summed(rows: readonly Sold[]): SoldSums & { averageTicket: number } {
  const sum = (name: keyof SoldSums) => rows.reduce((total, row) => total + row[name], 0)
  const money = Object.fromEntries(names.map(name => [name, roundCurrency(sum(name))])) as Omit<SoldSums, 'sales'>
  const sales = sum('sales')
  // Without sales this is 0 and not NaN. The quotient isn't rounded: 100 over 3 sales stays 33.33
  // and on.
  return { sales, ...money, averageTicket: sales && money.revenue / sales }
}
