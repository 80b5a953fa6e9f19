import type { DashboardRequest, DashboardSummary } from '../../../common/reports/dashboard'

/** How the shop is doing. */
export function dashboardSummary(_request: DashboardRequest = {}): DashboardSummary {
  // TODO(reports): the first page's figures.
  throw new Error('O painel ainda não está disponível.')
}
