/*
 * Adds up the payments of the counted sales by the name of their method, largest amount first.
 * Each half of `netOf` is grouped on its own, and the outer query joins equal names and rounds.
 */
import type { StudioOverview } from '../../../../common/reports/studio'
import { statement } from '../../../database/statements'
import { reportDb } from '../../../returns/report-db'
import type { StudioScope } from '../period'
import { countedSales } from './counted'

/**
 * Expects the payments table under the alias `p`. An empty name counts as missing, like null.
 */
export const paymentName = "COALESCE(NULLIF(p.method_name, ''), NULLIF(p.method_code, ''), 'Não informado')"

/** How the sales were paid, net of what went back. */
export function waysOfPaying(scope: StudioScope): StudioOverview['payments'] {
  const { netOf, values } = countedSales(scope)
  // A sale paid in two parts by the same method counts once, but one split between two methods
  // counts under both. The sales of all methods can thus exceed the number of sales.
  const groups = netOf(
    ({ sales, where, prefix }) => `
      SELECT ${paymentName} AS name, COUNT(DISTINCT s.id) AS sales, SUM(p.amount) AS amount, SUM(p.fee_amount) AS fees
      FROM ${sales} CROSS JOIN ${prefix}sale_payments p ON p.sale_id = s.id WHERE ${where} GROUP BY 1`,
  )
  return statement<StudioOverview['payments'][number]>(
    reportDb(),
    `SELECT name, SUM(sales) AS sales, ROUND(SUM(amount), 2) AS amount, ROUND(SUM(fees), 2) AS fees
     FROM (${groups.join(' UNION ALL ')}) GROUP BY 1 ORDER BY amount DESC`,
  ).all(values)
}
