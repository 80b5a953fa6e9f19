import type { ReportChartPoint, ReportResult } from '../../../../common/reports/result'
import { isFormer } from '../../frame/overview'
import { reportChartSeries } from '../../run/chart-points'
import { type ReportsState, useReports } from '../../store'

const none: ReportChartPoint[] = []

/** How the days went that the report is about; nothing while that is still on its way. */
export const daysAsked = (state: ReportsState): ReportChartPoint[] =>
  state.overview && !isFormer(state) ? state.overview.trend : none

/** The days of the question before, whose place is kept until those that are asked for now arrive. */
export const daysBefore = (state: ReportsState): ReportChartPoint[] =>
  state.overview && isFormer(state) ? state.overview.trend : none

/**
 * What is drawn of a result. Its rows are single sales where it is about what was sold: how the days went, the shop's
 * figures of the same question know already.
 */
export function useChartPoints(type: string, result: ReportResult | null): ReportChartPoint[] {
  const days = useReports(daysAsked)
  if (!result) return none
  return type === 'sales' ? days : reportChartSeries(result)
}
