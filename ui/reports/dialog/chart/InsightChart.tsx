/*
 * Draws revenue and profit over a period, with the best point named below, or an empty state when
 * there are no points. The rows go through chartDays first, so over a long period the best one is
 * a month and not a day.
 */
import { useMemo } from 'react'
import { currency } from '../../../../common/money'
import type { ReportChartPoint } from '../../../../common/reports/result'
import { EvolutionChart } from '../../../shell/kit/figures/EvolutionChart'
import { Head } from '../../../shell/kit/figures/Head'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { formatShortDate } from '../../../shell/words/dates'
import { chartDays } from './chart-days'

const series = [
  { key: 'revenue', label: 'Faturamento', color: 'var(--text)' },
  { key: 'profit', label: 'Lucro', color: 'var(--success)' },
]
/** Some reports don't know the profit: that is not none. */
const revenueAlone = series.slice(0, 1)
/**
 * One shared list, because a fresh [] as the default would be new at each render and make the memo
 * work again.
 */
const none: readonly ReportChartPoint[] = []

/** What a period brought in and left, day by day, and which of them was best. */
export function ReportInsightChart({
  rows = none,
  compact = false,
}: {
  rows?: readonly ReportChartPoint[]
  compact?: boolean
}) {
  const points = useMemo(() => chartDays(rows), [rows])
  if (points.length === 0) return <EmptyState title="O gráfico aparecerá quando houver movimento no período." text="" />
  // One profit other than zero, a loss included, is enough to draw both lines.
  const known = points.some(({ profit }) => profit !== 0) ? series : revenueAlone
  // Needs at least one point, which the return above ensures. On a tie the earlier one stays: of
  // 10, 30 and 30 it is the second.
  const best = points.reduce((best, point) => (point.revenue > best.revenue ? point : best))
  return (
    <section className="insight">
      {!compact && <Head above="EVOLUÇÃO DO PERÍODO" title="Faturamento e lucro" />}
      <EvolutionChart rows={points} series={known} label="Evolução de faturamento e lucro" compact={compact} />
      <small className="quiet">
        Melhor resultado: {formatShortDate(best.key, true)} • {currency(best.revenue)}
      </small>
    </section>
  )
}
