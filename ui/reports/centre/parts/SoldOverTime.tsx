/*
 * Draws the revenue of the period, by day or by hour, depending on how many rows the overview has
 * of each.
 */
import type { StudioOverview } from '../../../../common/reports/studio'
import { EvolutionChart } from '../../../shell/kit/figures/EvolutionChart'
import { ReportInsightChart } from '../../dialog/chart/InsightChart'

const sold = [{ key: 'revenue', label: 'Faturamento', color: 'var(--text)' }]

/** Day by day; a single day by its hours. */
export function SoldOverTime({ of: { trend, peakHours } }: { of: StudioOverview }) {
  // Hours need at least two rows to make a line; otherwise, and with an empty trend, the daily
  // chart stays.
  if (trend.length !== 1 || peakHours.length < 2) return <ReportInsightChart rows={trend} compact />
  // Copied first, because sort works in place and the insights read the overview's first hour as
  // the peak.
  const hours = [...peakHours].sort((one, other) => (one.hour < other.hour ? -1 : 1))
  return <EvolutionChart rows={hours} rowKey="hour" series={sold} label="Faturamento por hora" compact />
}
