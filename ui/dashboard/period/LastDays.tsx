/*
 * Shows two sections side by side: the daily course of revenue and profit, and the goods sold in
 * the largest quantity. The first reads the dashboard data and the second the insights, which may
 * be there independently of each other. The heading of the first names the best day, found by a
 * single pass over the rows.
 */
import type { DayFigures } from '../../../common/reports/dashboard'
import { allSales, paidAsMade } from '../../../common/reports/holds'
import { moneyText } from '../../shell/kit/fields/money-text'
import { numberText } from '../../shell/kit/fields/number-text'
import { BarChart } from '../../shell/kit/figures/BarChart'
import { EvolutionChart } from '../../shell/kit/figures/EvolutionChart'
import { Head } from '../../shell/kit/figures/Head'
import type { Dashboard } from '../use-dashboard'
import { chosenDay, weekdayOf } from '../words'

/**
 * Each key names the field of a day's row that its line is drawn from, so it must match
 * DayFigures.
 */
const series = [
  { key: 'revenue', label: 'Vendido', color: 'var(--text)' },
  { key: 'profit', label: 'Lucro', color: 'var(--success)' },
]

/** Which day was best, and what sells most. */
export function LastDays({ of: { data, insights } }: { of: Dashboard }) {
  const days = data?.management.analytics.days ?? []
  const top = insights?.top ?? []
  const day = chosenDay(data)
  return (
    <div className="last-days">
      <section>
        <Head
          above={day ? `30 DIAS ATÉ ${day}` : 'ÚLTIMOS 30 DIAS'}
          title={bestOf(days)}
          below={`Vendas ${allSales}`}
        />
        {data ? (
          <EvolutionChart rows={days} rowKey="day" series={series} label="Vendido e lucro por dia" compact />
        ) : (
          <div className="skeleton" />
        )}
      </section>
      <section>
        <Head above="ÚLTIMOS 30 DIAS • QUANTIDADE" title="Mais vendidos" below={`Vendas ${paidAsMade}`} />
        <BarChart
          bars={top.map(({ name, quantity }) => ({
            label: name,
            // Grams matter only where there is little else.
            figure: numberText(quantity, quantity < 10 ? 3 : 0),
            value: quantity,
          }))}
        />
      </section>
    </div>
  )
}

/**
 * Starting from 0 with a strict comparison means a day without revenue is never best, and the
 * earlier of two equal days wins. Revenues of 0, 120, 120 and 80 give the second day; if all are
 * 0, or there are no rows, the neutral title is returned.
 */
function bestOf(days: readonly DayFigures[]): string {
  const best = days.reduce<DayFigures | undefined>(
    (best, day) => (day.revenue > (best?.revenue ?? 0) ? day : best),
    undefined,
  )
  return best ? `Melhor dia: ${weekdayOf(best.day)} • ${moneyText(best.revenue)}` : 'Dia a dia'
}
