import { type Fields, idOf, numberOf, textOf } from '../../../common/fields'
import type { ReportChartPoint, ReportResult } from '../../../common/reports/result'

const mostRows = 24
const names = ['date', 'period_key', 'hour', 'product_name', 'name', 'operator', 'work_shift_label']
const revenues = ['revenue', 'total_sold', 'totalSales', 'total']
const profits = ['profit', 'net_profit', 'gross_profit', 'real_profit']

const first = (row: Fields, keys: readonly string[]): unknown =>
  row[keys.find(key => row[key] !== null && row[key] !== undefined && row[key] !== '') ?? '']

const nameOf = (row: Fields): string => textOf(first(row, names))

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
  const named = rows.some(nameOf)
  const points = rows
    .slice(0, mostRows)
    .map((row, at) => ({
      label: nameOf(row) || `Linha ${at + 1}`,
      revenue: numberOf(first(row, revenues)),
      profit: numberOf(first(row, profits)),
    }))
    .filter(({ revenue, profit }) => revenue || profit)
  // Rows without a name, or with one that they share, are single sales: side by side they say nothing.
  return named && new Set(points.map(({ label }) => label)).size === points.length ? points : []
}

export type Part = { label: string; revenue: number }

/** Who or what brought most, whatever order and whichever page a list is in. */
export function greatestParts(
  { rows, greatest = rows }: Pick<ReportResult, 'rows' | 'greatest'>,
  most: number,
): Part[] {
  const parts = greatest
    .map(row => ({ row, label: nameOf(row), revenue: numberOf(first(row, revenues)) }))
    .filter(({ label, revenue }) => label && revenue > 0)
  // Two products may have one name, and one product several. Anything else that shares its name is a part of somebody's
  // sales, and says nothing alone.
  const owners = new Set(parts.map(({ row, label }) => `${idOf(row.product_id)} ${label}`))
  if (owners.size < parts.length) return []
  return parts
    .sort((one, other) => other.revenue - one.revenue)
    .slice(0, most)
    .map(({ label, revenue }) => ({ label, revenue }))
}
