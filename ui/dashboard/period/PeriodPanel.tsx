/*
 * Puts together the period view: the choice of period, the comparisons, the result, orders,
 * balances and two rankings. Everything is drawn from one dashboard object, whose analytics part
 * decides how much can appear. Until it arrives, the comparisons and last days are drawn without
 * figures, and the sections below them are left out.
 */
import { Link } from 'react-router'
import { currency } from '../../../common/money'
import { allSales, paidSales } from '../../../common/reports/holds'
import { Head } from '../../shell/kit/figures/Head'
import { reportOf } from '../links'
import { QuickStart } from '../QuickStart'
import { ResultCompositionPanel } from '../ResultCompositionPanel'
import type { Dashboard } from '../use-dashboard'
import { useLeads } from '../Way'
import { chosenDay } from '../words'
import { Balances } from './Balances'
import { Comparisons } from './Comparisons'
import { LastDays } from './LastDays'
import { Orders } from './Orders'
import { PeriodChoice } from './PeriodChoice'
import { Ranking } from './Ranking'

/**
 * Caps the bars in each ranking but not the count in the heading: with 12 registers the text says
 * 12 while 8 bars are drawn.
 */
const mostRanked = 8

/** Whether the shop is doing better than before, and who and what makes the difference. */
export function PeriodPanel({ of: dashboard, isNew }: { of: Dashboard; isNew: boolean }) {
  const { data } = dashboard
  // Only data is guarded, so loaded data must carry management and analytics.
  const of = data?.management.analytics
  // Decides by route whether the link to the full reports is shown at the end.
  const leads = useLeads()
  // Of other registers the cloud tells only what came in, so all are ranked by that.
  const ranked = of?.cashRanking.some(({ online }) => online !== undefined) ? paidSales : allSales
  // A new shop sees the quick start in place of the comparisons and last days, but only once data
  // is there. The sections that need analytics follow in either case. In the label chosen above,
  // an online value of 0 still counts as present, since the test is for undefined.
  return (
    <>
      <section>
        <Head
          above="INTELIGÊNCIA DO NEGÓCIO"
          title="Compare períodos e descubra quem mais vende"
          below={`Vendas feitas neste caixa, ${allSales}.`}
        />
        <PeriodChoice of={dashboard} />
      </section>
      {isNew && data ? (
        <QuickStart of={data} />
      ) : (
        <>
          <Comparisons of={data} />
          <LastDays of={dashboard} />
        </>
      )}
      {of && (
        <>
          <ResultCompositionPanel summary={of.financialSummary} scope={`${of.dataScopeLabel} · período selecionado`} />
          <Orders of={of} />
          <Balances of={of} day={chosenDay(data)} />
          <Ranking
            title="Resultado por caixa"
            below={`${of.cashRanking.length} caixa(s) no período • ${ranked}`}
            rows={of.cashRanking.slice(0, mostRanked).map(row => ({
              rank: row.rank,
              name: row.cash_name,
              detail: `${row.sale_count} venda(s) • ticket ${currency(row.average_ticket)}`,
              revenue: row.revenue,
            }))}
          />
          <Ranking
            title="Resultado por operador"
            below={`Desempenho individual • ${ranked}`}
            rows={of.operatorRanking.slice(0, mostRanked).map(row => ({
              rank: row.rank,
              name: row.operator_name,
              detail: `${row.sale_count} venda(s) • lucro ${currency(row.profit)}`,
              revenue: row.revenue,
            }))}
          />
          {leads('/relatorios') && (
            <Link className="btn ghost" to={reportOf('performance_compare', of.dateFrom, of.dateTo)}>
              Abrir comparativos completos nos relatórios
            </Link>
          )}
        </>
      )}
    </>
  )
}
