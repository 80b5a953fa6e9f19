import { cameBack } from '../../../finance/dashboard/sales'
import { saleCompanions, saleScopeBySession, saleSql } from '../../reading/scope'
import { reportSaleRecognitionSql } from '../../recognition'
import type { StudioScope } from '../period'

/**
 * A query about the period's sales that count as revenue, net of returns: `s` is a sale. By far most of them are as they
 * were made, and are read as they are stored: looking up the returns of each takes ten times as long.
 */
export function countedSales(scope: StudioScope) {
  const counted = ofSales(scope, `${reportSaleRecognitionSql()} AND ${saleSql.day} BETWEEN @start AND @end`)
  return { ...counted, netOf: (query: (asked: Asked) => string) => netOf(counted.from, counted.where, query) }
}

/** Sales of any kind on which a condition holds, as far as the request is about them. */
export function ofSales(scope: StudioScope, condition: string) {
  const { where, values } = saleScopeBySession(scope)
  return {
    from: `sales s ${scope.scoped ? saleCompanions : ''}`,
    where: `${condition} AND ${where}`,
    values: values as StudioScope & typeof values,
  }
}

/** Begin with `FROM ${sales} WHERE ${where}`; tables of the same reading bear the prefix. */
export type Asked = { sales: string; where: string; prefix: 'main.' | '' }

export const netOf = (from: string, where: string, query: (asked: Asked) => string): [string, string] => [
  query({ prefix: 'main.', sales: `main.${from}`, where: `${where} AND NOT ${cameBack}` }),
  query({ prefix: '', sales: from, where: `${where} AND ${cameBack}` }),
]
