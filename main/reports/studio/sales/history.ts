import { roundCurrency } from '../../../../common/money'
import type { StudioBestPeriod } from '../../../../common/reports/studio'
import { statement } from '../../../database/statements'
import { cameBack } from '../../../finance/dashboard/sales'
import { reportDb } from '../../../returns/report-db'
import { saleCompanions, saleScopeBySession, saleSql } from '../../reading/scope'
import { countsSql, orderSql, reportSaleRecognitionSql } from '../../recognition'
import type { StudioScope } from '../period'

/** The profit is that of the period before alone: nobody asks for more, and what came back of a sale takes long to work out. */
export type Sums = { sales: number; revenue: number; profit: number }
export type DayOfHistory = Sums & { day: string }

/**
 * What each day brought that the shop ever had, as far as the request is about it: by the sums that are kept of all sales,
 * less what is no order, and corrected by those that something came back of.
 */
export function salesHistory(scope: StudioScope): DayOfHistory[] {
  const { where, values } = saleScopeBySession(scope)
  const companions = scope.scoped ? saleCompanions : ''
  const profit = (day: string) => `IIF(${day} BETWEEN @previousFrom AND @previousTo, s.net_profit, 0)`
  // With nothing added the day is a column of several indexes, and the one with all that is read here isn't taken.
  const of = (sign: string, sales: string, condition: string) =>
    `SELECT ${saleSql.day} || '', ${sign}COUNT(*), ${sign}SUM(s.total), ${sign}SUM(${profit(saleSql.day)})
     FROM ${sales} s ${companions} WHERE ${condition} AND ${where} GROUP BY 1`
  return statement<DayOfHistory>(
    reportDb(),
    `SELECT day, SUM(sales) AS sales, ROUND(SUM(revenue), 2) AS revenue, ROUND(SUM(profit), 2) AS profit
     FROM (SELECT s.business_date AS day, s.sales, s.total AS revenue, ${profit('s.business_date')} AS profit
         FROM sales_sums s ${companions} WHERE ${countsSql()} AND ${where}
       UNION ALL ${of('-', 'main.sales', `NOT ${orderSql()} AND ${countsSql()}`)}
       UNION ALL ${of('-', 'main.sales', `${cameBack} AND ${reportSaleRecognitionSql()}`)}
       UNION ALL ${of('', 'sales', `${cameBack} AND ${reportSaleRecognitionSql()}`)})
     GROUP BY 1 HAVING SUM(sales) > 0`,
  ).all({ ...values, previousFrom: scope.previousFrom, previousTo: scope.previousTo })
}

export function sumsBetween(history: readonly DayOfHistory[], from: string, to: string): Sums {
  const days = history.filter(({ day }) => from <= day && day <= to)
  const sum = (name: keyof Sums) => roundCurrency(days.reduce((total, day) => total + day[name], 0))
  return { sales: sum('sales'), revenue: sum('revenue'), profit: sum('profit') }
}

/** The best month, or the best year: as many letters of a day as name it. */
export function bestPeriod(history: readonly DayOfHistory[], letters: 4 | 7): StudioBestPeriod | null {
  const periods = new Map<string, StudioBestPeriod>()
  for (const { day, sales, revenue } of history) {
    const period = day.slice(0, letters)
    const sums = periods.get(period) ?? { period, sales: 0, revenue: 0, average_ticket: 0 }
    sums.sales += sales
    sums.revenue = roundCurrency(sums.revenue + revenue)
    periods.set(period, sums)
  }
  const [best] = [...periods.values()].sort((one, other) => other.revenue - one.revenue)
  return best ? { ...best, average_ticket: best.revenue / best.sales } : null
}
