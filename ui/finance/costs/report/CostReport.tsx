import type { ReactNode } from 'react'
import type { CostDashboard } from '../../../../common/finance/cost'
import { currency } from '../../../../common/money'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { BarChart } from '../../../shell/kit/figures/BarChart'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Head } from '../../../shell/kit/figures/Head'
import { formatIsoDate, formatShortDate } from '../../../shell/words/dates'
import { DrawerMovements } from './DrawerMovements'

/** What some days cost the shop, month by month, and what was taken out of the drawers in them. */
export function CostReport({
  report,
  children,
}: {
  report: CostDashboard
  /** Turns the pages of the drawers' movements. */
  children: ReactNode
}) {
  const { period, summary, monthly } = report
  return (
    <>
      <Head
        above="PERÍODO DO RELATÓRIO"
        title={`${formatIsoDate(period.dateFrom)} até ${formatIsoDate(period.dateTo)}`}
      />
      <div className="figures">
        <Figure name="Despesas" hint={`${summary.expense_count} lançamento(s)`}>
          {moneyText(summary.expenses)}
        </Figure>
        <Figure name="Desperdícios" hint={`${summary.waste_count} lançamento(s)`}>
          {moneyText(summary.waste)}
        </Figure>
        <Figure name="Sangrias do caixa" hint={`${summary.withdrawal_count} retirada(s) detalhada(s)`}>
          {moneyText(summary.withdrawals)}
        </Figure>
        <Figure name="Desconto total no lucro" hint="Sem duplicar as sangrias">
          {moneyText(summary.total)}
        </Figure>
      </div>
      <section>
        <Head above="EVOLUÇÃO" title="Resumo mensal" />
        {monthly.length ? (
          <BarChart
            bars={monthly.map(({ period_key, expenses, waste }) => ({
              label: formatShortDate(period_key, true),
              detail: `Despesas ${currency(expenses)} • perdas ${currency(waste)}`,
              figure: moneyText(expenses + waste),
              value: expenses + waste,
            }))}
          />
        ) : (
          <p className="quiet">Sem evolução para mostrar.</p>
        )}
      </section>
      <DrawerMovements movements={report.cashMovements} purposes={report.cashPurposeCategories}>
        {children}
      </DrawerMovements>
    </>
  )
}
