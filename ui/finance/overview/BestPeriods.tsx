/*
 * Shows the best days and months by sales as two short rankings under a headline naming the best
 * day. Both lists come ready from the dashboard, and their order is kept as it is: nothing is
 * sorted here, so the first must already be the best.
 */
import type { BestPeriod, FinanceDashboard } from '../../../common/finance/dashboard'
import { currency } from '../../../common/money'
import { paidSales } from '../../../common/reports/holds'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { formatIsoDate } from '../../shell/words/dates'

/** When the shop sold most. */
export function BestPeriods({ of: { bestDays, bestMonths } }: { of: FinanceDashboard }) {
  // Undefined when no day had sales; the line below the title is then left out.
  const [best] = bestDays
  return (
    <section className="best-periods">
      <Head
        above="MELHORES RESULTADOS"
        title="Dias e meses com maior faturamento"
        below={
          best && `Melhor dia selecionado: ${formatIsoDate(best.period_key)} • ${currency(best.gross)} • ${paidSales}`
        }
      />
      <Ranking title="Melhores dias do período" rows={bestDays} name={formatIsoDate} />
      <Ranking title="Melhores meses de todo histórico" rows={bestMonths} name={month => month} />
    </section>
  )
}

/**
 * Of seven rows the first five are shown, numbered 1 to 5 by their place in the list. Without rows
 * a sentence takes the list's place.
 */
const Ranking = ({
  title,
  rows,
  name,
}: {
  title: string
  rows: readonly BestPeriod[]
  /**
   * Turns the period's key into words: days are formatted as dates, months are shown as they come.
   */
  name(period: string): string
}) => (
  <div>
    <h3>{title}</h3>
    {rows.length ? (
      <dl className="bill">
        {rows.slice(0, 5).map(({ period_key, sale_count, gross }, at) => (
          <Line key={period_key} name={`${at + 1}. ${name(period_key)}`} hint={`${sale_count} vendas`}>
            {moneyText(gross)}
          </Line>
        ))}
      </dl>
    ) : (
      <p className="quiet">Sem vendas no período.</p>
    )}
  </div>
)
