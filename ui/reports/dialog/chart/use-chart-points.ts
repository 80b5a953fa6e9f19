import type { ReportChartPoint, ReportResult } from '../../../../common/reports/result'
import { reportChartSeries } from '../../run/chart-points'
import { useReports } from '../../store'

const none: ReportChartPoint[] = []

/**
 * What is drawn of a result. Its rows are single sales where it is about what was sold: how the days went, the shop's
 * figures of the same period know already.
 */
export function useChartPoints(type: string, result: ReportResult | null): ReportChartPoint[] {
  const days = useReports(({ overview, dateFrom, dateTo }) =>
    overview?.period.dateFrom === dateFrom && overview.period.dateTo === dateTo ? overview.trend : none,
  )
  if (!result) return none
  return type === 'sales' ? days : reportChartSeries(result)
}
