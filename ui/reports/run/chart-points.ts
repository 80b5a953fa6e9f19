import { type Fields, numberOf, textOf } from '../../../common/fields'
import type { ReportChartPoint, ReportResult } from '../../../common/reports/result'

const mostRows = 24
const names = ['date', 'period_key', 'hour', 'product_name', 'name', 'operator', 'work_shift_label']
const revenues = ['revenue', 'total_sold', 'totalSales', 'total']
const profits = ['profit', 'net_profit', 'gross_profit', 'real_profit']

const first = (row: Fields, keys: readonly string[]): unknown =>
  row[keys.find(key => row[key] !== null && row[key] !== undefined && row[key] !== '') ?? '']

/** What the chart of a result draws: over time where the report says so, else its first rows side by side. */
export function reportChartSeries({
  chartSeries,
  rows,
}: Pick<ReportResult, 'chartSeries' | 'rows'>): ReportChartPoint[] {
  if (chartSeries?.length)
    return chartSeries.map(point => ({
      ...point,
      label: textOf(first(point, ['label', 'date', 'period_key'])) || 'Período',
    }))
  const named = rows.some(row => textOf(first(row, names)))
  const points = rows
    .slice(0, mostRows)
    .map((row, at) => ({
      label: textOf(first(row, names)) || `Linha ${at + 1}`,
      revenue: numberOf(first(row, revenues)),
      profit: numberOf(first(row, profits)),
    }))
    .filter(({ revenue, profit }) => revenue || profit)
  // Rows without a name, or with one that they share, are single sales: side by side they say nothing.
  return named && new Set(points.map(({ label }) => label)).size === points.length ? points : []
}
