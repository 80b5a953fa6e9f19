import { ChevronDown } from 'lucide-react'
import { currency } from '../../common/money'
import type { FinancialSummary } from '../../common/reports/dashboard'
import { allSales } from '../../common/reports/holds'
import { Icon } from '../shell/kit/buttons/Icon'
import { moneyText } from '../shell/kit/fields/money-text'
import { BarChart } from '../shell/kit/figures/BarChart'
import { Head } from '../shell/kit/figures/Head'
import { Line } from '../shell/kit/figures/Line'
import { resultOf } from './result'

/** How what was sold becomes what is left. */
export function ResultCompositionPanel({
  summary = {},
  scope = 'Período selecionado',
}: {
  summary?: Partial<FinancialSummary>
  /** Whose figures these are. */
  scope?: string
}) {
  const { gross, revenue, received, spent, result, ...of } = resultOf(summary)
  return (
    <section className="composition" aria-label="Composição do resultado">
      <Head title="Da venda ao resultado" below={`${scope} · ${allSales}`} />
      <BarChart
        bars={[
          {
            label: 'Vendas brutas',
            detail: `Descontos: ${currency(of.discounts)} · acréscimos: ${currency(of.surcharges)}`,
            figure: moneyText(gross),
            value: gross,
          },
          {
            label: 'Receita após taxas e impostos',
            detail: `Taxas: ${currency(of.paymentFees)} · impostos: ${currency(of.taxes)}`,
            figure: moneyText(received),
            value: received,
          },
          {
            label: 'Custos e gastos totais',
            detail: 'Mercadorias, taxas, impostos, despesas e perdas',
            figure: moneyText(spent),
            value: spent,
            from: Math.max(0, result),
            tone: 'less',
          },
          {
            label: 'Resultado estimado',
            detail: `Vendido ${currency(revenue)} menos gastos ${currency(spent)}`,
            figure: moneyText(result),
            value: result,
            tone: result < 0 ? 'loss' : 'gain',
          },
        ]}
      />
      <details>
        <summary>
          Ver como os valores são calculados
          <Icon of={ChevronDown} />
        </summary>
        <dl className="bill">
          <Line name="Valor das vendas">{currency(revenue)}</Line>
          <Line name="Custo das mercadorias">{currency(of.productCost)}</Line>
          {of.additionalCosts > 0 && <Line name="Custos adicionais dos produtos">{currency(of.additionalCosts)}</Line>}
          <Line name="Taxas de pagamento">{currency(of.paymentFees)}</Line>
          <Line name="Impostos registrados">{currency(of.taxes)}</Line>
          <Line name="Despesas operacionais">{currency(of.operatingExpenses)}</Line>
          <Line name="Perdas registradas">{currency(of.waste)}</Line>
        </dl>
        <small className="quiet">
          Orçamentos não entram no faturamento. Receber uma dívida não cria uma segunda venda. Saldo de caixa e lucro
          são medidas diferentes; sangrias e suprimentos são movimentações de caixa.
        </small>
      </details>
    </section>
  )
}
