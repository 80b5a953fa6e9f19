/*
 * Draws three pairs of bars, each setting the revenue of a span against that of the span before
 * it. The outer component picks the spans and looks up their figures by period key; the inner one
 * draws a pair and the line of change, count and ticket below it.
 */
import { currency } from '../../../common/money'
import type { DashboardPeriod, FullDashboard, SalesComparison } from '../../../common/reports/dashboard'
import { allSales } from '../../../common/reports/holds'
import { moneyText } from '../../shell/kit/fields/money-text'
import { BarChart } from '../../shell/kit/figures/BarChart'
import { changeText, chosenDay } from '../words'

/** Day, week and month, each above what came before it: longer is better. */
export function Comparisons({ of: data }: { of: FullDashboard | undefined }) {
  const day = chosenDay(data)
  // The first element is also the key into comparisons. When a day was chosen, the first pair
  // reads custom instead of today; week and month stay as they are.
  const pairs: [DashboardPeriod, string, string][] = [
    day ? ['custom', day, 'x dia anterior'] : ['today', 'Hoje', 'x ontem'],
    ['week', '7 dias', 'x anteriores'],
    ['month', 'Mês', 'x mês anterior'],
  ]
  return (
    <div className="figures three">
      {pairs.map(([period, now, before]) => (
        <div key={now} aria-current={period === data?.selectedPeriod ? 'step' : undefined}>
          <Comparison now={now} before={before} of={data?.management.analytics.comparisons[period]} />
        </div>
      ))}
    </div>
  )
}

function Comparison({ now, before, of }: { now: string; before: string; of: SalesComparison | undefined }) {
  // The zeros keep the bars drawable before data has come. Whether of exists is tested separately
  // below, so an unknown revenue shows a dash and a real zero shows as money.
  const { revenue = 0, previousRevenue = 0, revenueChange = 0, saleCount = 0, averageTicket = 0 } = of ?? {}
  return (
    <>
      <BarChart
        bars={[
          { label: now, detail: allSales, figure: of ? moneyText(revenue) : '—', value: revenue },
          {
            label: <small>{before}</small>,
            figure: <small>{of ? moneyText(previousRevenue) : '—'}</small>,
            value: previousRevenue,
            tone: 'less',
          },
        ]}
      />
      <small>
        {of ? <b className={revenueChange < 0 ? 'loss' : 'gain'}>{changeText(revenueChange)}</b> : '—'} {saleCount}{' '}
        venda(s) • ticket {currency(averageTicket)}
      </small>
    </>
  )
}
