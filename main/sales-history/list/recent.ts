import { textOf } from '../../../common/fields'
import { currentOperatorCanViewManagementFinancials } from '../../access/rights'
import { state } from '../../frame/state'
import { profitOfSale, without } from '../profit'
import { companySalesView } from './company/view'
import { unifiedSalesPage } from './page'
import { scopeInForce } from './scope'
import type { SalesPage, SalesQuery } from './types'

/** The sales screen's list with its figures. It never waits for the cloud. */
export function recentSales(asked: SalesQuery = {}): SalesPage {
  const { query, ...scopeMeta } = scopeInForce(asked ?? {})
  const { salesScope } = scopeMeta
  const page: SalesPage = {
    ...unifiedSalesPage(state.db, query),
    filterStatus: textOf(query.status),
    canViewProfit: true,
    salesScope,
    scopeMeta,
  }
  if (!currentOperatorCanViewManagementFinancials()) return withoutProfit(page)
  return scopeMeta.hostGlobalScope && (salesScope !== 'current_cash' || scopeMeta.currentCash)
    ? companySalesView(query, page)
    : page
}

const hidden = [...profitOfSale, 'profit', 'unit_cost']

const withoutProfit = (page: SalesPage): SalesPage => ({
  ...page,
  rows: page.rows.map(row => without(row, hidden)),
  summary: without(page.summary, hidden),
  series: page.series.map(point => without(point, hidden)),
  cashBreakdown: [],
  canViewProfit: false,
})
