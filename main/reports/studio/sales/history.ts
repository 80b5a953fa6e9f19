import { roundCurrency } from '../../../../common/money'
import type { StudioBestPeriod } from '../../../../common/reports/studio'
import { statement } from '../../../database/statements'
import { reportDb } from '../../../returns/report-db'
import { saleSql } from '../../reading/scope'
import { reportSaleRecognitionSql } from '../../recognition'
import type { StudioScope } from '../period'
import { netOf, ofSales } from './counted'

/** Some of a day's sales: those that something came back of are summed up apart. */
export type DayOfHistory = { day: string; sales: number; revenue: number; profit: number }

/** What counted as revenue since a day, or ever, of whom the request is about. An index holds all that is read. */
export function salesHistory(scope: StudioScope, since = ''): DayOfHistory[] {
  const { from, where, values } = ofSales(scope, `${reportSaleRecognitionSql()} AND ${saleSql.day} >= @since`)
  const days = netOf(
    from,
    where,
    ({ sales, where }) => `
      SELECT ${saleSql.day} AS day, COUNT(*) AS sales, SUM(s.total) AS revenue, SUM(s.net_profit) AS profit
      FROM ${sales} WHERE ${where} GROUP BY ${saleSql.day}`,
  )
  return statement<DayOfHistory>(reportDb(), days.join(' UNION ALL ')).all({ ...values, since })
}

type Sums = Omit<DayOfHistory, 'day'>

export function sumsBetween(history: readonly DayOfHistory[], from: string, to: string): Sums {
  const sums = { sales: 0, revenue: 0, profit: 0 }
  for (const { day, sales, revenue, profit } of history) {
    if (day < from || day > to) continue
    sums.sales += sales
    sums.revenue += revenue
    sums.profit += profit
  }
  return { sales: sums.sales, revenue: roundCurrency(sums.revenue), profit: roundCurrency(sums.profit) }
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
