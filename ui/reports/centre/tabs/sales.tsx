/*
 * Builds the sales tab of the report centre from a single overview object, handed in as `of`. The
 * exported part bundles the question, its answer, the main area, the side column and the next
 * step. Nothing here fetches or keeps state: each figure is read from the overview while drawing,
 * so a new overview redraws the tab. The payment table needs columns made for the overview at
 * hand, because one of them is a share of a sum, while the channel table gets by with fixed ones.
 */
import { currency } from '../../../../common/money'
import type { StudioBestPeriod, StudioChannel, StudioOverview } from '../../../../common/reports/studio'
import { changeText } from '../../../dashboard/words'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { BarChart } from '../../../shell/kit/figures/BarChart'
import { Head } from '../../../shell/kit/figures/Head'
import type { Column } from '../../../shell/kit/lists/Table'
import { formatShortDate } from '../../../shell/words/dates'
import { runReport } from '../../run/run-report'
import { monthText } from '../months'
import type { CentrePart } from '../part'
import { Figures } from '../parts/Figures'
import { PartTable } from '../parts/PartTable'
import { BestSellers } from '../parts/Sold'
import { SoldOverTime } from '../parts/SoldOverTime'
import { paymentsHold, soldAnswer } from '../words'

/**
 * One limit for two lists, cut from opposite ends: the first twelve entries of `peakHours`, but
 * the last twelve of `trend`. With 30 days in `trend`, entries 19 to 30 are drawn.
 */
const shownDays = 12

/**
 * Null means that there is no best period yet, and the line then says so instead of showing a
 * zero.
 */
const bestLine = (best: StudioBestPeriod | null) =>
  best ? `${currency(best.revenue)} • ${best.sales} pedidos` : 'Ainda sem histórico'

/** Day by day, hour by hour, and by which ways of paying. */
export const sales: CentrePart = {
  question: 'Quanto vendemos',
  answer: soldAnswer,
  // The lists go to the charts and tables in the order in which the overview holds them; no
  // sorting happens here. The channel table is left out entirely unless `orderChannels.available`
  // is set, and its third row is the combined one, taken ready-made and not added up here.
  Work: ({ of }) => (
    <>
      <SoldOverTime of={of} />
      <div className="centre-parts">
        <TicketByDay of={of} />
        <section>
          <Head title="Horários mais fortes" below="Quando concentrar equipe e estoque" />
          <BarChart
            bars={of.peakHours.slice(0, shownDays).map(({ hour, sales, revenue }) => ({
              label: hour,
              detail: `${sales} venda(s)`,
              figure: moneyText(revenue),
              value: revenue,
            }))}
          />
        </section>
      </div>
      <PartTable
        above="FORMAS DE PAGAMENTO"
        title="Valor e quantidade de pedidos"
        below={paymentsHold(of)}
        columns={paymentColumns(of)}
        rows={of.payments}
      />
      {of.orderChannels.available && (
        <PartTable
          title="Balcão e mesas"
          columns={channelColumns}
          rows={[of.orderChannels.normal, of.orderChannels.tables, of.orderChannels.combined]}
        />
      )}
    </>
  ),
  // Each figure has to stand without its data: an empty `peakHours` leaves `peak` undefined, and a
  // best month or year may be null. The value then falls back to a dash, and for the hour the
  // small line below is left undefined as well.
  Aside: ({ of }) => {
    const { summary, peakHours, bestMonth, bestYear } = of
    const [peak] = peakHours
    return (
      <>
        <BestSellers of={of} most={5} title="O que mais vende" />
        <Figures
          lines={[
            [
              'Ticket médio',
              moneyText(summary.averageTicket),
              `${changeText(summary.averageTicketChangePercent)} vs. anterior`,
            ],
            ['Pedidos', String(summary.sales), `${changeText(summary.saleCountChangePercent)} em volume`],
            ['Melhor horário', peak?.hour ?? '—', peak && `${peak.sales} venda(s) • ${currency(peak.revenue)}`],
            ['Melhor mês histórico', bestMonth ? monthText(bestMonth.period) : '—', bestLine(bestMonth)],
            ['Melhor ano histórico', bestYear?.period ?? '—', bestLine(bestYear)],
          ]}
        />
      </>
    )
  },
  // Leads from the summary to the full report of type 'sales'; the second argument is the title it
  // is opened with.
  next: () => ({ words: 'Abrir relatório detalhado', onClick: () => runReport('sales', 'Vendas e lucratividade') }),
}

/**
 * A day without an average ticket counts as 0, so it keeps its place on the axis with an empty bar
 * instead of handing undefined to `moneyText`.
 */
const TicketByDay = ({ of: { trend } }: { of: StudioOverview }) => (
  <section>
    <Head title="Ticket médio por dia" below="Veja se o valor de cada venda está aumentando." />
    <BarChart
      bars={trend.slice(-shownDays).map(({ date, averageTicket = 0 }) => ({
        label: formatShortDate(date),
        figure: moneyText(averageTicket),
        value: averageTicket,
      }))}
    />
  </section>
)

type Payment = StudioOverview['payments'][number]
/**
 * Made anew for each overview, since the share column needs the sum of all payments. With amounts
 * of 30 and 90 the total is 120, and the cells show 25% and 75%.
 */
function paymentColumns({ payments }: StudioOverview): Column<Payment>[] {
  const total = payments.reduce((sum, { amount }) => sum + amount, 0)
  // Without any amount the total is 0, and the division would put NaN in the cells; the share is 0
  // then.
  const share = (amount: number) => (total ? (amount / total) * 100 : 0)
  return [
    { key: 'name', label: 'Forma', cell: ({ name }) => name },
    { key: 'sales', label: 'Pedidos', number: true, cell: ({ sales }) => sales },
    {
      key: 'share',
      label: 'Participação',
      number: true,
      // At most one decimal, written the Brazilian way: a third becomes "33,3%", while an even
      // quarter stays "25%".
      cell: ({ amount }) => `${share(amount).toLocaleString('pt-BR', { maximumFractionDigits: 1 })}%`,
    },
    { key: 'fees', label: 'Taxas', number: true, cell: ({ fees }) => moneyText(fees) },
    { key: 'amount', label: 'Recebido', number: true, cell: ({ amount }) => <b>{moneyText(amount)}</b> },
  ]
}

/**
 * Can be a constant, unlike the payment columns, because each cell needs nothing but its own row.
 */
const channelColumns: Column<StudioChannel>[] = [
  { key: 'label', label: 'Operação', cell: ({ label }) => label },
  { key: 'orders', label: 'Pedidos', number: true, cell: ({ orders }) => orders },
  { key: 'gross', label: 'Bruto vendido', number: true, cell: ({ gross }) => moneyText(gross) },
  { key: 'revenue', label: 'Total recebido', number: true, cell: ({ revenue }) => moneyText(revenue) },
  { key: 'ticket', label: 'Ticket médio', number: true, cell: ({ averageTicket }) => moneyText(averageTicket) },
  { key: 'profit', label: 'Lucro', number: true, cell: ({ profit }) => moneyText(profit) },
]
