import type { ReportScope } from '../../../common/reports/request'
import { saleCompanions, saleScope, saleSql } from '../reading/scope'
import { reportSaleRecognitionSql } from '../recognition'

/** Where a question about sales begins; `s` is a sale. */
export const fromSales = `FROM sales s ${saleCompanions}`

/** The sales that count as revenue, of the period and of whoever it was narrowed to. */
export function countedSales(scope: ReportScope) {
  const { where, values } = saleScope(scope)
  return { where: `${reportSaleRecognitionSql()} AND ${saleSql.day} BETWEEN @start AND @end AND ${where}`, values }
}

/** What a line of a sale brought, without what the whole sale was charged on top. */
export const lineRevenue = 'i.total / (1 + MAX(0, s.surcharge_percent) / 100)'
