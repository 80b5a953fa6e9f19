import { byItsName } from '../../access/guards'
import { financeDashboard } from './dashboard'
import { financeSummary } from './summary'

export const financeDashboardChannels = byItsName({
  'finance:dashboard': financeDashboard,
  'finance:summary': financeSummary,
})
