import { cameBack } from '../../../finance/dashboard/sales'
import { saleCompanions, saleScopeBySession, saleSql } from '../../reading/scope'
import { reportSaleRecognitionSql } from '../../recognition'
import type { StudioScope } from '../period'

/** Begin with `FROM ${sales} WHERE ${where}`; the tables beside `sales s` bear the prefix. */
type Asked = { sales: string; where: string; prefix: 'main.' | '' }

/**
 * A question about the period's sales net of returns, asked once for those that are as they were made and once for the
 * others; the answers belong together. By far most are read as they are stored: looking up the returns of each takes ten
 * times as long. The plus has the period looked for first, and not every return that there ever was.
 */
export function netSales(scope: StudioScope, condition: string) {
  const { where, values } = saleScopeBySession(scope)
  const from = `sales s ${scope.scoped ? saleCompanions : ''}`
  const ofPeriod = `${saleSql.day} BETWEEN @start AND @end AND ${condition} AND ${where}`
  const netOf = (query: (asked: Asked) => string): string[] => [
    query({ prefix: 'main.', sales: `main.${from}`, where: `${ofPeriod} AND NOT ${cameBack}` }),
    query({ prefix: '', sales: from, where: `${ofPeriod} AND +${cameBack}` }),
  ]
  return { netOf, values }
}

export const countedSales = (scope: StudioScope) => netSales(scope, reportSaleRecognitionSql())
