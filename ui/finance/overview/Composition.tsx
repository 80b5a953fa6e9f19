/*
 * Draws two bar charts for the finance overview: what costs and discounts took from the sales,
 * closing with the net profit, and what came in by each payment method. All sums come finished
 * from the dashboard. The first chart lifts small bars so that they can be seen; the second uses
 * the amounts as they are.
 */
import type { FinanceDashboard, FinanceIndicators } from '../../../common/finance/dashboard'
import { currency } from '../../../common/money'
import { moneyText } from '../../shell/kit/fields/money-text'
import { BarChart } from '../../shell/kit/figures/BarChart'
import { Head } from '../../shell/kit/figures/Head'
import { EmptyState } from '../../shell/kit/lists/EmptyState'

/**
 * Keys of the summary with their labels, in the order in which they are drawn. The const assertion
 * keeps each key literal, so that summary[key] is checked against FinanceIndicators.
 */
const parts = [
  ['surcharges', 'Acréscimos cobrados'],
  ['discounts', 'Descontos concedidos'],
  ['product_cost', 'Custo dos produtos'],
  ['additional_product_costs', 'Custos adicionais'],
  ['payment_fees', 'Taxas de pagamento'],
  ['taxes', 'Impostos'],
  ['operating_expenses', 'Despesas financeiras'],
  ['managed_expenses', 'Despesas lançadas'],
  ['waste_total', 'Desperdícios'],
] as const

/** What lies between the sales and the profit. */
export function Composition({ of: summary }: { of: FinanceIndicators }) {
  // Few shops have goods with costs of their own.
  const shown = parts.filter(([key]) => key !== 'additional_product_costs' || summary[key] > 0)
  // Never below 1, so there is a length to measure by even when all parts are 0. It sets the
  // shortest bar: with 2000 as the longest, a cost of 30 is drawn as 100, a twentieth, while its
  // figure still says 30. A part of exactly 0 stays 0 and is not lifted.
  const longest = Math.max(1, ...shown.map(([key]) => summary[key]))
  // Taken as the dashboard gives it, not worked out from the bars above. Zero counts as a gain.
  const profit = summary.real_net_profit
  return (
    <section>
      <Head above="PARA ONDE O DINHEIRO FOI" title="Custos e descontos do resultado" />
      <BarChart
        bars={shown.map(([key, label]) => ({
          label,
          figure: moneyText(summary[key]),
          // However little it is, it can be seen.
          value: summary[key] && Math.max(summary[key], longest / 20),
        }))}
      />
      <dl className="bill">
        <div>
          <dt>Lucro líquido</dt>
          <b className={profit < 0 ? 'loss' : 'gain'}>{moneyText(profit)}</b>
        </div>
      </dl>
    </section>
  )
}

/** How the customers paid. */
export const PaymentMethods = ({ of: payments }: { of: FinanceDashboard['payments'] }) => (
  <section>
    <Head above="FORMAS DE PAGAMENTO" title="Recebimentos do Frente de Caixa" />
    {payments.length ? (
      <BarChart
        bars={payments.map(({ name, sale_count, fees, amount }) => ({
          label: name,
          detail: `${sale_count} venda(s) • taxas ${currency(fees)}`,
          figure: moneyText(amount),
          value: amount,
        }))}
      />
    ) : (
      <EmptyState title="Sem pagamentos no período" text="" />
    )}
  </section>
)
