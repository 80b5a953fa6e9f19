/*
 * Answers how much customers owe and who should be asked first. The object gives the report centre
 * a headline, a work area, an aside and a next step, all drawn from the overview it is handed, so
 * nothing is fetched or added up here. The headline and aside read the summary totals, while the
 * work area sets credit issued against credit received and then lists the customers in alert. The
 * column list stands below the object that uses it, which works because it is read at render time,
 * after the module has finished loading.
 */
import { currency } from '../../../../common/money'
import type { StudioCreditAlert } from '../../../../common/reports/studio'
import { phoneText } from '../../../../common/text'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { BarChart } from '../../../shell/kit/figures/BarChart'
import { Head } from '../../../shell/kit/figures/Head'
import type { Column } from '../../../shell/kit/lists/Table'
import { formatIsoDate } from '../../../shell/words/dates'
import type { CentrePart } from '../part'
import { Figures } from '../parts/Figures'
import { PartTable } from '../parts/PartTable'

/** What customers owe, and who is to be asked for it first. */
export const credit: CentrePart = {
  question: 'Como vão os fiados',
  // The overdue amount, not the count, picks the wording: 120 overdue in 3 instalments gives a bad
  // change and "3 parcela(s) atrasada(s)", while 0 gives the up-to-date text in both places.
  answer: ({ summary: { creditOpen, creditOverdue, creditOverdueCount } }) => ({
    amount: creditOpen,
    change: creditOverdue
      ? { words: `${currency(creditOverdue)} vencidos`, good: false }
      : { words: 'A carteira está em dia', good: true },
    words: 'saldo aberto de todos os fiados e carnês',
    small: creditOverdue ? `${creditOverdueCount} parcela(s) atrasada(s)` : 'Nenhum cliente vencido',
  }),
  // Nothing is sorted here, so creditAlerts has to arrive with the largest overdue balance first
  // for the line under the title to hold.
  Work: ({ of }) => (
    <>
      <BarChart
        bars={[
          { label: 'Fiado no período', figure: moneyText(of.summary.creditIssued), value: of.summary.creditIssued },
          {
            label: 'Recebido no período',
            figure: moneyText(of.summary.creditReceived),
            value: of.summary.creditReceived,
            tone: 'gain',
          },
        ]}
      />
      <PartTable
        above="CLIENTES EM ALERTA"
        title="Prioridade de cobrança"
        below="Ordenado pelo maior saldo vencido"
        columns={columns}
        rows={of.creditAlerts}
        empty="Nenhum cliente vencido"
      />
    </>
  ),
  Aside: ({ of: { summary } }) => (
    <>
      <Head title="Os fiados no período" />
      <Figures
        lines={[
          ['Fiado no período', moneyText(summary.creditIssued), `${summary.creditIssuedCount} venda(s)`],
          ['Total recebido', moneyText(summary.creditReceived), `${summary.creditReceivedCount} baixa(s)`],
          ['Saldo total aberto', moneyText(summary.creditOpen), 'Parcelas ainda a receber'],
          ['Total vencido', moneyText(summary.creditOverdue), `${summary.creditOverdueCount} parcela(s) atrasada(s)`],
        ]}
      />
    </>
  ),
  // Returning undefined leaves the tab without a next step when go.leads refuses the route.
  next: go => (go.leads('/fiados') ? { words: 'Abrir cobranças', onClick: () => go.route('/fiados') } : undefined),
}

const columns: Column<StudioCreditAlert>[] = [
  {
    key: 'who',
    label: 'Cliente',
    // An empty phone text falls back to a dash, so the second line of the cell is not left blank.
    cell: ({ customer_name, phone }) => (
      <span className="two">
        {customer_name}
        <small className="quiet">{phoneText(phone) || '—'}</small>
      </span>
    ),
  },
  { key: 'parts', label: 'Parcelas', number: true, cell: ({ overdue_installments }) => overdue_installments },
  { key: 'days', label: 'Atraso mais antigo', number: true, cell: ({ overdue_days }) => `${overdue_days} dia(s)` },
  { key: 'due', label: 'Primeiro vencimento', cell: ({ oldest_due_date }) => formatIsoDate(oldest_due_date) },
  {
    key: 'total',
    label: 'Total vencido',
    number: true,
    cell: ({ overdue_total }) => <b className="loss">{moneyText(overdue_total)}</b>,
  },
]
