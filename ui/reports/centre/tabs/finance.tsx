/*
 * Explains how sales turn into profit and where the money went. The summary feeds the headline,
 * the step chart and the aside, while the statement and the monthly table both come from one
 * ledger obtained through a hook. That ledger may not be there yet, so the parts that need it cope
 * with its absence. Accounts payable and receivable come straight from the overview and are signed
 * by their type.
 */
import { currency } from '../../../../common/money'
import { allSales, withCostsUntil } from '../../../../common/reports/holds'
import type { StudioOverview } from '../../../../common/reports/studio'
import { resultOf } from '../../../dashboard/result'
import { Button } from '../../../shell/kit/buttons/Button'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { numberText } from '../../../shell/kit/fields/number-text'
import { BarChart } from '../../../shell/kit/figures/BarChart'
import { Head } from '../../../shell/kit/figures/Head'
import type { Column } from '../../../shell/kit/lists/Table'
import { formatIsoDate } from '../../../shell/words/dates'
import { runReport } from '../../run/run-report'
import { useReports } from '../../store'
import { accountType } from '../executive/payload'
import { openStatement } from '../general/open-general-report'
import { type MonthOfMoney, monthlyLedger, monthText } from '../months'
import type { CentrePart } from '../part'
import { Figures } from '../parts/Figures'
import { LedgerTable } from '../parts/LedgerTable'
import { PartTable } from '../parts/PartTable'
import { Signed } from '../parts/Signed'
import { useLedger } from '../use-ledger'

/**
 * Limits the statement table alone. The monthly table is worked out from the uncut ledger, so its
 * totals do not stop at 30 entries.
 */
const shownEntries = 30

/** From what was sold to what is left, and every amount on the way. */
export const finance: CentrePart = {
  question: 'Quanto sobrou',
  // A margin of exactly 0 still counts as good. The note on costs up to the end date is added
  // unless unallocatedCostsHidden is set, since such costs are then not part of the figure on
  // show.
  answer: ({ summary: { realProfit, marginPercent, revenue, unallocatedCostsHidden }, period }) => ({
    amount: realProfit,
    change: { words: `Margem ${numberText(marginPercent, 1)}%`, good: marginPercent >= 0 },
    words: `de ${currency(revenue)} vendidos`,
    // The finance screen counts what was paid.
    small: unallocatedCostsHidden ? allSales : `${allSales}, ${withCostsUntil(period.dateTo)}`,
  }),
  // Work has to be rendered as a component, because it calls hooks. While the ledger is undefined,
  // LedgerTable receives undefined rather than an empty list, and the monthly table is left out
  // altogether. The timezone goes to monthlyLedger because the month an entry belongs to depends
  // on it.
  Work: ({ of }) => {
    const ledger = useLedger(of)
    const timezone = useReports(state => state.timezone)
    return (
      <>
        <Flow of={of} />
        <section className="centre-part">
          <Head above="EXTRATO OPERACIONAL" title="Para onde foi cada valor">
            <Button look="ghost" onClick={openStatement}>
              Abrir extrato completo
            </Button>
          </Head>
          <LedgerTable rows={ledger?.slice(0, shownEntries)} />
        </section>
        <PartTable
          above="CONTAS A PAGAR E RECEBER"
          title="Vencimento, pessoa e saldo em aberto"
          below={`${of.accounts.rows.length} conta(s)`}
          columns={accountColumns}
          rows={of.accounts.rows}
          empty="Nenhuma conta em aberto"
        />
        {ledger && (
          <PartTable
            above="VISÃO MENSAL"
            title="O que entrou, o que saiu e o saldo"
            columns={monthColumns}
            rows={monthlyLedger(ledger, timezone)}
          />
        )}
      </>
    )
  },
  // Each line holds a label, a figure and a note, and may carry a click handler in fourth place.
  // Here the withdrawals line alone has one, and it switches to the cash tab.
  Aside: ({ of: { summary, accounts }, go }) => (
    <>
      <Head title="O dinheiro no período" />
      <Figures
        lines={[
          ['Total de entradas', moneyText(summary.totalIn), 'Vendas, fiados recebidos e suprimentos'],
          ['Total de saídas', moneyText(summary.totalOut), 'Despesas, sangrias, perdas e contas'],
          ['Saldo do fluxo', moneyText(summary.balance), 'Entradas menos saídas registradas'],
          ['Sangrias', moneyText(summary.withdrawals), 'O que saiu dos caixas, e para onde', () => go.tab('cash')],
          ['Contas a pagar', moneyText(accounts.payableOpen), `${currency(accounts.payableOverdue)} vencido`],
          ['Contas a receber', moneyText(accounts.receivableOpen), `${currency(accounts.receivableOverdue)} vencido`],
          ['Impostos a pagar', moneyText(summary.taxes), 'Estimativa registrada nas vendas'],
        ]}
      />
    </>
  ),
  next: () => ({ words: 'Abrir financeiro', onClick: () => runReport('finance', 'Financeiro e DRE') }),
}

/** Each step begins where the one before left off. */
function Flow({ of: { summary } }: { of: StudioOverview }) {
  // Additional costs are derived by resultOf, whereas the other amounts in the chart are read
  // directly from the summary.
  const { additionalCosts } = resultOf(summary)
  // The running remainder. It is local to one render, so each render starts again from the full
  // revenue.
  let left = summary.revenue
  // Has a side effect: each call lowers the remainder, so the calls must run in the order the bars
  // are shown. With revenue 1000, a product cost of 400 gives a bar from 600 with length 400, and
  // fees of 50 then give a bar from 550 with length 50.
  const taken = (label: string, amount: number) => {
    left -= amount
    // Just the drawn start is held at 0, and the remainder itself may go negative. With revenue
    // 100 and a cost of 130 the remainder is -30 and the bar starts at 0. A zero amount is shown
    // without the minus sign.
    return {
      label,
      figure: amount > 0 ? `− ${moneyText(amount)}` : moneyText(amount),
      value: amount,
      from: Math.max(0, left),
      tone: 'less' as const,
    }
  }
  // The array is evaluated from top to bottom, which is what keeps the remainder right. Additional
  // costs get a bar when above 0, while the other deductions stay even at 0. The last bar shows
  // realProfit from the summary instead of the remainder, so a new kind of cost needs its own step
  // here for the bars to meet.
  return (
    <section className="centre-part">
      <Head title="Do faturamento ao dinheiro que realmente sobrou" />
      <BarChart
        bars={[
          { label: 'Faturamento', figure: moneyText(summary.revenue), value: summary.revenue },
          taken('Custo dos produtos', summary.productCost),
          ...(additionalCosts > 0 ? [taken('Custos adicionais', additionalCosts)] : []),
          taken('Taxas de pagamento', summary.paymentFees),
          taken('Impostos', summary.taxes),
          taken('Despesas', summary.operatingExpenses),
          taken('Desperdícios', summary.waste),
          {
            label: 'Lucro real',
            figure: moneyText(summary.realProfit),
            value: summary.realProfit,
            tone: summary.realProfit < 0 ? 'loss' : 'gain',
          },
        ]}
      />
    </section>
  )
}

/**
 * Taken from the overview type, so the columns are checked against whatever shape its account rows
 * have.
 */
type Account = StudioOverview['accounts']['rows'][number]
const accountColumns: Column<Account>[] = [
  { key: 'due', label: 'Vencimento', cell: ({ due_date }) => formatIsoDate(due_date) },
  {
    key: 'what',
    label: 'Descrição',
    cell: ({ description, category }) => (
      <span className="two">
        {description || 'Sem descrição'}
        <small className="quiet">{category || '—'}</small>
      </span>
    ),
  },
  { key: 'who', label: 'Pessoa / empresa', cell: ({ person }) => person || '—' },
  {
    key: 'type',
    label: 'Tipo',
    // The overdue mark is added beside the type, so one column tells both what the account is and
    // whether it is late.
    cell: ({ type, overdue }) => (
      <span className="two whole">
        {accountType(type)}
        {overdue && <small className="loss">vencida</small>}
      </span>
    ),
  },
  {
    key: 'open',
    label: 'Saldo aberto',
    number: true,
    // The balance is given its sign here: 80 on a receivable shows as 80, and 80 on any other type
    // shows as -80.
    cell: ({ type, open_balance }) => <Signed of={type === 'receivable' ? open_balance : -open_balance} />,
  },
]

/**
 * Entries and exits get their sign as text, so monthlyLedger must supply exits as positive
 * amounts. The balance can go either way and is left to Signed.
 */
const monthColumns: Column<MonthOfMoney>[] = [
  { key: 'month', label: 'Mês', cell: ({ month }) => monthText(month) },
  { key: 'movements', label: 'Movimentos', number: true, cell: ({ movements }) => movements },
  { key: 'entries', label: 'Entradas', number: true, cell: ({ entries }) => `+ ${moneyText(entries)}` },
  { key: 'exits', label: 'Saídas', number: true, cell: ({ exits }) => `− ${moneyText(exits)}` },
  { key: 'balance', label: 'Saldo', number: true, cell: ({ balance }) => <Signed of={balance} /> },
]
