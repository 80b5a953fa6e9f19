import { isDateOnly } from '../../../../common/dates'
import { numberOf, textOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import type { ReportChartPoint } from '../../../../common/reports/result'

/** So many days can still be told from one another. */
const mostDays = 92

export type ChartDay = { key: string; revenue: number; profit: number }

/** A point for each day; a longer period by its months, so that the chart is about the same days as the figure above it. */
export function chartDays(points: readonly ReportChartPoint[]): ChartDay[] {
  const days = points.map(({ label, date, revenue, profit }) => ({
    key: textOf(label ?? date) || 'Período',
    revenue: numberOf(revenue),
    profit: numberOf(profit),
  }))
  // A ranking of hours comes with the busiest first.
  if (days.every(({ key }) => /^\d{2}:\d{2}$/.test(key))) days.sort((one, other) => (one.key < other.key ? -1 : 1))
  if (days.length <= mostDays || !days.every(({ key }) => isDateOnly(key))) return days.slice(-mostDays)
  const months = new Map<string, ChartDay>()
  for (const { key, revenue, profit } of days) {
    const month = key.slice(0, 7)
    const sum = months.get(month) ?? { key: month, revenue: 0, profit: 0 }
    months.set(month, {
      key: month,
      revenue: roundCurrency(sum.revenue + revenue),
      profit: roundCurrency(sum.profit + profit),
    })
  }
  return [...months.values()]
}
