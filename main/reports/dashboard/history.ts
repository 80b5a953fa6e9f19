import { grouped } from '../../../common/grouped'
import type { DashboardAnalytics } from '../../../common/reports/dashboard'
import { statement } from '../../database/statements'
import { cameBack } from '../../finance/dashboard/sales'
import { reportDb } from '../../returns/report-db'
import { saleSql } from '../reading/scope'
import { countsSql, orderSql, reportSaleRecognitionSql } from '../recognition'
import { type Days, monthOf } from './days'
import { salesFigures } from './figures'
import { mostFirst } from './rankings'

/** What a day brought, or, below zero, what of it came back. */
export type DayOfSales = { day: string; sale_count: number; revenue: number; profit: number }

const sums = (sign = '') =>
  `${sign}COUNT(*) AS sale_count, ${sign}SUM(s.total) AS revenue, ${sign}SUM(s.net_profit) AS profit`

/**
 * By the sums that are kept of all sales, less what is no order. With nothing added the day is a column of several indexes,
 * and the one with all that is read here isn't taken.
 */
const made = `SELECT day, SUM(sale_count) AS sale_count, SUM(revenue) AS revenue, SUM(profit) AS profit
  FROM (SELECT business_date AS day, sales AS sale_count, total AS revenue, net_profit AS profit
      FROM sales_sums WHERE ${countsSql('')}
    UNION ALL SELECT ${saleSql.day} || '', ${sums('-')} FROM main.sales s
      WHERE NOT ${orderSql()} AND ${countsSql()} GROUP BY 1)
  GROUP BY 1 ORDER BY 1 DESC`

/** Every day on which the shop ever sold something, the latest first, whatever came back since. */
export const salesAsMade = (): DayOfSales[] => statement<DayOfSales>(reportDb(), made).all()

/** The plus is that of `soldOn`. */
const ofReturned = (sign: string, sales: string) => `SELECT ${saleSql.day} AS day, ${sums(sign)} FROM ${sales} s
  WHERE ${saleSql.day} BETWEEN @from AND @to AND ${reportSaleRecognitionSql()} AND +${cameBack} GROUP BY 1`

/** What has to be added to the sales of these days as they were made, so that they are net of returns. */
export const returnsOf = ({ from, to }: Days): DayOfSales[] =>
  statement<DayOfSales>(reportDb(), `${ofReturned('-', 'main.sales')} UNION ALL ${ofReturned('', 'sales')}`).all({
    from,
    to,
  })

/**
 * Net of returns, the latest of equal ones. Nothing that comes back makes a month better, so only those are looked at that
 * were better than the best when their sales were made.
 */
export function bestMonth(asMade: readonly DayOfSales[]): DashboardAnalytics['bestMonth'] {
  const months = grouped(asMade, ({ day }) => day.slice(0, 7)).map(([period_key, days]) => ({
    period_key,
    days,
    revenue: salesFigures(days).revenue,
  }))
  let best: DashboardAnalytics['bestMonth'] = null
  for (const { period_key, days, revenue: most } of mostFirst(months)) {
    if (best && most <= best.revenue) break
    const { sale_count, revenue, profit } = salesFigures([...days, ...returnsOf(monthOf(`${period_key}-01`))])
    if (sale_count > 0 && (!best || revenue > best.revenue)) best = { period_key, sale_count, revenue, profit }
  }
  return best
}
