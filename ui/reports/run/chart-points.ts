import type { ReportChartPoint, ReportResult } from '../../../common/reports/result'

/** What the chart of a result draws: over time where the report says so, else its first rows side by side. */
export const reportChartSeries = ({ chartSeries }: ReportResult): ReportChartPoint[] => chartSeries ?? []
