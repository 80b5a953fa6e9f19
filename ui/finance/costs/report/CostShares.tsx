import type { CostDashboard } from '../../../../common/finance/cost'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { numberText } from '../../../shell/kit/fields/number-text'
import { type Bar, BarChart } from '../../../shell/kit/figures/BarChart'
import { Head } from '../../../shell/kit/figures/Head'
import { kindLabel, paymentLabel } from '../words'

/** Beside the report: what the costs were for, and how they were paid. */
export function CostShares({ report }: { report: CostDashboard | undefined }) {
  const { categories = [], paymentMethods = [], summary } = report ?? {}
  const share = (amount: number) => numberText(summary?.total ? (100 * amount) / summary.total : 0, 1)
  const part = (above: string, title: string, bars: readonly Bar[], nothing: string) => (
    <>
      <Head above={above} title={title} />
      {bars.length ? <BarChart bars={bars} /> : report && <p className="quiet">{nothing}</p>}
    </>
  )
  return (
    <section className="aside" aria-label="Distribuição dos custos">
      {part(
        'DISTRIBUIÇÃO',
        'Custos por categoria',
        categories.map(({ kind, category, amount }) => ({
          label: category,
          detail: `${kindLabel(kind)} • ${share(amount)}%`,
          figure: moneyText(amount),
          value: amount,
        })),
        'Sem dados no período.',
      )}
      {part(
        'FORMAS DE PAGAMENTO',
        'Como as despesas foram pagas',
        paymentMethods.map(({ payment_method, count, amount }) => ({
          label: paymentLabel(payment_method),
          detail: `${count} lançamento(s)`,
          figure: moneyText(amount),
          value: amount,
        })),
        'Nenhuma despesa no período.',
      )}
    </section>
  )
}
