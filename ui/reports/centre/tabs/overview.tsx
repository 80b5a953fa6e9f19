/*
 * Gives the general picture of the business, from sales over time to insights, payments and other
 * money movements. Its parts receive the same overview and mostly display what is already
 * calculated there, leaving rankings, insights and the result breakdown to shared helpers. The
 * aside and the insights also serve as signposts, leading to other tabs, routes or reports through
 * the navigation object or the report runner.
 */
import { currency } from '../../../../common/money'
import type { StudioOverview } from '../../../../common/reports/studio'
import { ResultCompositionPanel } from '../../../dashboard/ResultCompositionPanel'
import { changeText } from '../../../dashboard/words'
import { Button } from '../../../shell/kit/buttons/Button'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { numberText } from '../../../shell/kit/fields/number-text'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Head } from '../../../shell/kit/figures/Head'
import { Tag } from '../../../shell/kit/figures/Tag'
import { CostCheck } from '../../costs/CostCheck'
import { runReport } from '../../run/run-report'
import { openGeneralReport } from '../general/open-general-report'
import { businessInsights, type Insight } from '../insights'
import type { CentrePart, Go } from '../part'
import { Figures } from '../parts/Figures'
import { BestSellers, Payments } from '../parts/Sold'
import { SoldOverTime } from '../parts/SoldOverTime'
import { bestSupplier, soldAnswer } from '../words'

type Props = { of: StudioOverview; go: Go }

/** The whole of the business: is it doing better, which day was best, what sells, and what needs somebody. */
export const overview: CentrePart = {
  question: 'Quanto vendemos',
  answer: soldAnswer,
  // An empty or missing scope label falls back to "Este caixa", so the result panel has a scope to
  // name.
  Work: ({ of, go }) => (
    <>
      <SoldOverTime of={of} />
      <CostCheck />
      <Insights of={of} go={go} />
      <ResultCompositionPanel summary={of.summary} scope={of.dataScopeLabel || 'Este caixa'} />
      <Payments of={of} />
      <Money of={of} />
    </>
  ),
  Aside,
  // This next step can be asked for before an overview exists, so the button stays disabled until
  // there is one.
  next: (_go, of) => ({ words: 'Montar relatório geral', disabled: !of, onClick: openGeneralReport }),
}

/**
 * Must stay a function declaration: the object above takes its value while the module loads, and a
 * const declared down here would not be ready at that point.
 */
function Aside({ of, go }: Props) {
  const { summary, creditAlerts, peakHours } = of
  // Takes the first hour without comparing any, so peakHours must arrive with the strongest first.
  // An empty list leaves this undefined, and the line shows a dash and "Sem movimento".
  const [peak] = peakHours
  // May find no supplier, in which case the line shows 0 with its own wording.
  const supplier = bestSupplier(of)
  // The supplier line has no fourth entry and so no click handler. The withdrawals line opens a
  // report instead of a tab, and void discards the result of that call.
  return (
    <>
      <BestSellers of={of} most={5} title="O que mais vende" />
      <Figures
        lines={[
          [
            'Lucro líquido estimado',
            moneyText(summary.realProfit),
            `${numberText(summary.marginPercent, 1)}% de margem`,
            () => go.tab('finance'),
          ],
          [
            'Horário mais forte',
            peak?.hour ?? '—',
            peak ? `${peak.sales} venda(s) • ${currency(peak.revenue)}` : 'Sem movimento',
            () => go.tab('sales'),
          ],
          [
            'Fornecedor destaque',
            moneyText(supplier?.revenue ?? 0),
            supplier ? `${supplier.name}, em produtos vendidos` : 'Sem fornecedor identificado',
          ],
          [
            'Sangrias',
            moneyText(summary.withdrawals),
            'Ver onde foi gasto',
            () => void runReport('cash_movements', 'Sangrias e movimentações'),
          ],
          [
            'Fiados e carnês',
            moneyText(summary.creditOpen),
            `Vencido: ${currency(summary.creditOverdue)} • ${creditAlerts.length} cliente(s) em alerta`,
            () => go.tab('credit'),
          ],
        ]}
      />
    </>
  )
}

/**
 * Translates the tone of an insight into a Tag type. The two vocabularies differ, for example
 * critical becomes error and positive becomes success.
 */
const tones = { critical: 'error', warning: 'warning', positive: 'success', info: 'info' } as const

function Insights({ of, go }: Props) {
  // An insight points either to a tab or to a route. Tabs belong to this report centre and need no
  // check, while a route has to pass go.leads before its button is shown.
  const leads = ({ to }: Insight) => 'tab' in to || go.leads(to.route)
  // Insight titles serve as React keys, so two insights in one list must not share a title. The
  // click handler makes the same tab-or-route choice as the check above, because the two targets
  // need different navigation calls.
  return (
    <section className="centre-part">
      <Head
        above="ANÁLISE INTELIGENTE"
        title="Pontos a melhorar e oportunidades"
        below="Regras calculadas com os resultados reais do período e comparação equivalente."
      />
      <ol className="bill centre-insights">
        {businessInsights(of).map(insight => (
          <li key={insight.title}>
            <Tag type={tones[insight.tone]}>{insight.module}</Tag>
            <p className="two">
              <b>{insight.title}</b>
              <small>{insight.text}</small>
            </p>
            {leads(insight) && (
              <Button
                look="ghost"
                onClick={() => ('tab' in insight.to ? go.tab(insight.to.tab) : go.route(insight.to.route))}
              >
                {insight.action}
              </Button>
            )}
          </li>
        ))}
      </ol>
    </section>
  )
}

/** What else came in and went out. */
function Money({ of: { summary, fiscal } }: { of: StudioOverview }) {
  // The first two figures are set against the previous period with a percentage. The others carry
  // plain context, such as credit received beside the credit issued in the same period.
  return (
    <div className="figures three">
      <Figure name="Ticket médio" hint={`${changeText(summary.averageTicketChangePercent)} contra o período anterior`}>
        {moneyText(summary.averageTicket)}
      </Figure>
      <Figure name="Pedidos / vendas" hint={`${changeText(summary.saleCountChangePercent)} em volume`}>
        {summary.sales}
      </Figure>
      <Figure name="Fiado recebido" hint={`de ${currency(summary.creditIssued)} gerados no período`}>
        {moneyText(summary.creditReceived)}
      </Figure>
      <Figure name="Notas autorizadas" hint={`${fiscal.pending} pendente(s) • ${fiscal.rejected} rejeitada(s)`}>
        {fiscal.authorized}
      </Figure>
      <Figure name="Entradas" hint="Recebimentos consolidados">
        {moneyText(summary.totalIn)}
      </Figure>
      <Figure name="Saídas" hint="Despesas, perdas e movimentações">
        {moneyText(summary.totalOut)}
      </Figure>
    </div>
  )
}
