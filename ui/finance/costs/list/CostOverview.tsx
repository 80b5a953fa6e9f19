import { moneyText } from '../../../shell/kit/fields/money-text'
import { BarChart } from '../../../shell/kit/figures/BarChart'
import { Head } from '../../../shell/kit/figures/Head'
import type { Costs } from '../use-costs'

/** As long as no entry stands in the column: what the listed ones were for. */
export const CostOverview = ({ costs: { list } }: { costs: Costs }) => (
  <section className="aside" aria-label="Resumo dos custos">
    <Head
      above="RESULTADO REAL DA EMPRESA"
      title="Despesas, desperdícios e sangrias"
      below="Controle custos fixos, variáveis, parcelas, perdas e veja onde cada retirada do caixa foi usada, sem duplicar valores no lucro."
    />
    {!!list?.categories.length && (
      <>
        <h3>Custos por categoria</h3>
        <BarChart
          bars={list.categories.map(({ category, count, amount }) => ({
            label: category,
            detail: `${count} lançamento(s)`,
            figure: moneyText(amount),
            value: amount,
          }))}
        />
      </>
    )}
  </section>
)
