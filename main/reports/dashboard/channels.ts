/*
 * Answers the channels for the dashboard, the insights and the printing of reports. Full figures
 * follow one path: the operator's rights are checked, stored debts and stock alerts are brought up
 * to date, and answerBeside is asked for the answer. That order matters, since figures asked for
 * earlier could miss what the refreshing changes.
 */
import type { DashboardRequest } from '../../../common/reports/dashboard'
import { byOperator } from '../../access/guards'
import { assertCurrentOperatorManagement, currentOperatorCanViewManagementFinancials } from '../../access/rights'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { readCurrent } from '../../database/caches/read-current'
import { unifiedFinance } from '../../finance/ledger/unified'
import { state } from '../../frame/state'
import { refreshLowStockAlerts } from '../../stock/alerts/refresh'
import { followStock } from '../../stock/purchase-list/automatic'
import { printReport } from '../print'
import { answerBeside, type Known } from '../reading/beside'
import { askCompany } from './ask-company'
import { dashboardDays } from './days'
import { remindersDue } from './owed'

/** Debts, alerts and the shopping list as of now: the figures only read them. */
function bringUpToDate(): void {
  unifiedFinance()
  creditStatusRefresh()
  readCurrent(state.db, 'what has to be bought', () => {
    refreshLowStockAlerts()
    followStock()
  })
}

export const dashboardChannels = byOperator({
  'dashboard:summary': (request: DashboardRequest & Known = {}) => {
    const days = dashboardDays(request)
    const asked = { period: days.period, date: days.day, known: request.known }
    // Without the right to management figures the question goes out with neither company nor
    // reminders, and nothing is refreshed for it.
    if (!currentOperatorCanViewManagementFinancials()) return answerBeside('dashboard', asked)
    bringUpToDate()
    // askCompany only starts the request, so this summary rests on the cloud's previous answer; a
    // new one shows in a later summary.
    return answerBeside('dashboard', { ...asked, company: askCompany(days), reminders: remindersDue() })
  },
  'performance:insights': (request: Known = {}) => {
    assertCurrentOperatorManagement('ver o desempenho da loja')
    bringUpToDate()
    return answerBeside('insights', { known: request.known })
  },
  'reports:print': printReport,
})
