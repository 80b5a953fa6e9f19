import { roundCurrency } from '../../../../common/money'
import type { StudioBestPeriod } from '../../../../common/reports/studio'
import { deviceRoleState } from '../../../computer/role'
import { hostCopyOf } from '../../../database/schema/history-names'
import { statement } from '../../../database/statements'
import { cameBack } from '../../../finance/dashboard/sales'
import { reportDb } from '../../../returns/report-db'
import { countedCopies } from '../../../sales-history/company-copy/schema'
import { sumOf } from '../../dashboard/figures'
import { untilWritten } from '../../reading/connection'
import { saleCompanions, saleScopeBySession, saleSql } from '../../reading/scope'
import { countsSql, orderSql, reportSaleRecognitionSql } from '../../recognition'
import { filtersOf, type StudioScope } from '../period'

export type DayOfHistory = { day: string; sales: number; revenue: number }

/**
 * What each day brought that the shop ever had, as far as the request is about it. Whoever looks at another month looks at
 * the same years.
 */
export const salesHistory = (scope: StudioScope): DayOfHistory[] =>
  untilWritten(`sales history ${JSON.stringify(filtersOf(scope))}`, () =>
    soldByDay(scope, 'total', () => 'TRUE').map(({ day, sales, sum }) => ({ day, sales, revenue: sum })),
  )

/** The profit of the period before alone: nobody asks for more, and what came back of a sale takes long to work out. */
export const profitBefore = (scope: StudioScope): number =>
  sumOf(
    soldByDay(scope, 'net_profit', day => `${day} BETWEEN @previousFrom AND @previousTo`),
    'sum',
  )

type DaySold = { day: string; sales: number; sum: number }

/**
 * Orders by their day: by the sums that are kept of all sales, less what is no order, and corrected by those that something
 * came back of.
 */
function soldByDay(scope: StudioScope, column: 'total' | 'net_profit', within: (day: string) => string): DaySold[] {
  const { where, values } = saleScopeBySession(scope)
  const companions = scope.scoped ? saleCompanions : ''
  // With nothing added the day is a column of several indexes, and the one with all that is read here isn't taken.
  const of = (sign: string, sales: string, condition: string) =>
    `SELECT ${saleSql.day} || '', ${sign}COUNT(*), ${sign}SUM(s.${column})
     FROM ${sales} s ${companions} WHERE ${condition} AND ${within(saleSql.day)} AND ${where} GROUP BY 1`
  return statement<DaySold>(
    reportDb(),
    `SELECT day, SUM(sales) AS sales, ROUND(SUM(sum), 2) AS sum
     FROM (SELECT s.business_date AS day, s.sales, s.${column} AS sum
         FROM sales_sums s ${companions} WHERE ${countsSql()} AND ${within('s.business_date')} AND ${where}
       UNION ALL ${of('-', 'main.sales', `NOT ${orderSql()} AND ${countsSql()}`)}
       UNION ALL ${of('-', 'main.sales', `${cameBack} AND ${reportSaleRecognitionSql()}`)}
       UNION ALL ${of('', 'sales', `${cameBack} AND ${reportSaleRecognitionSql()}`)})
     GROUP BY 1 HAVING SUM(sales) > 0`,
  ).all({ ...values, previousFrom: scope.previousFrom, previousTo: scope.previousTo })
}

const copies = hostCopyOf('sales')
const changed = `SELECT id FROM ${copies} WHERE counted IS NOT NULL`
const elsewhere = (sign: string, sales: string, condition: string) =>
  `SELECT ${saleSql.day} || '', ${sign}COUNT(*), ${sign}SUM(s.total) FROM ${sales} s WHERE ${condition} GROUP BY 1`
const soldElsewhere = `SELECT day, SUM(sales) AS sales, ROUND(SUM(sum), 2) AS revenue
  FROM (SELECT s.business_date AS day, s.sales, s.total AS sum FROM ${hostCopyOf('sales_sums')} s WHERE ${countsSql()}
    UNION ALL ${elsewhere('-', copies, `NOT ${orderSql()} AND ${countsSql()}`)}
    UNION ALL ${elsewhere('-', copies, `s.id IN (${changed}) AND ${reportSaleRecognitionSql()}`)}
    UNION ALL ${elsewhere('', countedCopies.sales, `s.id IN (${changed}) AND ${reportSaleRecognitionSql()}`)})
  GROUP BY 1 HAVING SUM(sales) > 0`

/** The same of the other registers, as far as the Host has heard of them. */
export const historyElsewhere = (): DayOfHistory[] =>
  deviceRoleState().isHost
    ? untilWritten('sales history elsewhere', () => statement<DayOfHistory>(reportDb(), soldElsewhere).all())
    : []

export function sumsBetween(history: readonly DayOfHistory[], from: string, to: string) {
  const days = history.filter(({ day }) => from <= day && day <= to)
  return { sales: sumOf(days, 'sales'), revenue: sumOf(days, 'revenue') }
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
