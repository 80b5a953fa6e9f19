import type { FinancePeriodRequest } from '../../../common/finance/dashboard'
import { byItsName } from '../../access/guards'
import { recoverHistoryInBackground } from '../../changes/schedule'
import { financeDashboard } from './dashboard'
import { askOtherDrawers } from './other-drawers'
import { financeSummary } from './summary'

export const financeDashboardChannels = byItsName({
  'finance:dashboard': (request?: FinancePeriodRequest) => {
    // What other registers sold meanwhile is there in a moment, and the screen hears of it.
    recoverHistoryInBackground('Resultado da empresa')
    const found = financeDashboard(request)
    askOtherDrawers(found.period)
    return found
  },
  'finance:summary': financeSummary,
})
