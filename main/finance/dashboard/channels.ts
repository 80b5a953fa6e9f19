import { financeDashboard } from './dashboard'
import { financeSummary } from './summary'

export const financeDashboardChannels = {
  'finance:dashboard': financeDashboard,
  'finance:summary': financeSummary,
}
