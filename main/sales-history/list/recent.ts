/*
 * Builds the sales screen's page for the scope in force. The scope decides first which tables are
 * read: the local ones, or the company's history when the Host shows all registers. The operator's
 * rights decide last what leaves the function, so the profit is taken out of a finished page.
 */
import { textOf } from '../../../common/fields'
import { currentOperatorCanViewManagementFinancials } from '../../access/rights'
import { recoverHistoryInBackground } from '../../changes/schedule'
import { state } from '../../frame/state'
import { hostHistory544 } from '../company-copy/store'
import { profitOfSale, without } from '../profit'
import { companySalesView } from './company/view'
import { unifiedSalesPage } from './page'
import { scopeInForce } from './scope'
import type { SalesPage, SalesQuery, UnifiedSalesPage } from './types'

/** The sales screen's list with its figures. It never waits for the cloud. */
export function recentSales(asked: SalesQuery = {}): SalesPage {
  const { query, ...scopeMeta } = scopeInForce(asked ?? {})
  const { salesScope, hostGlobalScope } = scopeMeta
  if (hostGlobalScope) recoverHistoryInBackground('Histórico consolidado')
  const page: SalesPage = {
    ...(hostGlobalScope && salesScope !== 'current_cash' ? salesOfCompany(query) : unifiedSalesPage(state.db, query)),
    filterStatus: textOf(query.status),
    canViewProfit: true,
    salesScope,
    scopeMeta,
  }
  // Returning here also skips companySalesView for operators without the right.
  if (!currentOperatorCanViewManagementFinancials()) return withoutProfit(page)
  return hostGlobalScope && (salesScope !== 'current_cash' || scopeMeta.currentCash)
    ? companySalesView(query, page)
    : page
}

function salesOfCompany(query: SalesQuery): UnifiedSalesPage {
  const history = hostHistory544()
  // The view counts as the one database, while sales are read from its two kinds of tables
  // separately.
  return history.decorate(unifiedSalesPage(history.view, query, [state.db, history.copies]))
}

const hidden = [...profitOfSale, 'profit', 'unit_cost']

/**
 * The breakdown by session is emptied as a whole; elsewhere only the hidden fields go.
 */
const withoutProfit = (page: SalesPage): SalesPage => ({
  ...page,
  rows: page.rows.map(row => without(row, hidden)),
  summary: without(page.summary, hidden),
  series: page.series.map(point => without(point, hidden)),
  cashBreakdown: [],
  canViewProfit: false,
})
