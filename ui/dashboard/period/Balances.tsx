/*
 * Shows three linked figures for the analytics it is given: expenses of the period, open customer
 * credit and the best month so far. Each leads to the page where its rows can be looked up. It
 * computes no totals itself and only picks wording for missing values.
 */
import { currency } from '../../../common/money'
import type { DashboardAnalytics } from '../../../common/reports/dashboard'
import { allSales } from '../../../common/reports/holds'
import { moneyText } from '../../shell/kit/fields/money-text'
import { formatShortDate } from '../../shell/words/dates'
import { earnedBetween, monthAround, reportOf } from '../links'
import { Way } from '../Way'

/**
 * The empty text for custom is falsy, so the heading falls back to the day passed in.
 */
const periodWords = { today: 'HOJE', week: '7 DIAS', month: 'MÊS', custom: '' }

/** What was spent, what customers still owe, and the month that all others are measured by. */
export function Balances({ of, day }: { of: DashboardAnalytics; day: string }) {
  // bestMonth may be missing; the link then opens the plain reports page. Otherwise its key is
  // widened to a whole month: a key in February 2024 gives 2024-02-01 to 2024-02-29.
  const { expenses, waste, credit, bestMonth: best } = of
  return (
    <div className="figures three">
      <Way to={earnedBetween(of.dateFrom, of.dateTo)}>
        <small>DESPESAS • {periodWords[of.period] || day}</small>
        <b>{moneyText(expenses)}</b>
        <small>{waste ? `${currency(waste)} em perdas/desperdícios` : 'Sem perdas lançadas no período'}</small>
      </Way>
      <Way to="/fiados">
        <small>FIADO EM ABERTO</small>
        <b>{moneyText(credit.open)}</b>
        <small>
          {currency(credit.overdue)} vencido • {credit.overdueCount} parcela(s)
        </small>
      </Way>
      <Way to={best ? reportOf('sales', ...monthAround(best.period_key)) : '/relatorios'}>
        <small>MELHOR MÊS DO HISTÓRICO</small>
        <b>{moneyText(best?.revenue)}</b>
        <small>
          {best ? formatShortDate(best.period_key, true) : 'Aguardando histórico'} • {best?.sale_count ?? 0} venda(s) •{' '}
          {allSales}
        </small>
      </Way>
    </div>
  )
}
