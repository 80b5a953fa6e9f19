import type { ReportScope } from '../../../common/reports/request'
import { saleCompanions, saleScope, saleSql } from '../reading/scope'
import { reportSaleRecognitionSql } from '../recognition'

/** Where a question about sales begins; `s` is a sale. */
export const fromSales = `FROM sales s ${saleCompanions}`

/** Which of them count as revenue: those of the period, and of whoever it was narrowed to. */
export function countedSales(scope: ReportScope) {
  const { where, values } = saleScope(scope)
  return { where: `${reportSaleRecognitionSql()} AND ${saleSql.day} BETWEEN @start AND @end AND ${where}`, values }
}

/** By how much more a sale's lines cost for what the whole sale was charged on top. */
export const surcharged = '(1 + MAX(0, s.surcharge_percent) / 100)'

/** What a line of a sale brought without that. */
export const lineRevenue = `i.total / ${surcharged}`
