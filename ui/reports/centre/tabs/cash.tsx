/*
 * Describes the cash part of the centre: money taken out as the answer, the movements and each
 * register's result as the work, operators and counting differences beside them. Most of it is
 * read from the overview, but the movements come through useLedger and may still be undefined on a
 * render. Once narrowed to the drawers, that one list feeds both the table and the sums by
 * purpose.
 */
import { currency } from '../../../../common/money'
import type { StudioGroup, StudioOverview } from '../../../../common/reports/studio'
import { Ranking } from '../../../dashboard/period/Ranking'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { BarChart } from '../../../shell/kit/figures/BarChart'
import { Head } from '../../../shell/kit/figures/Head'
import type { Column } from '../../../shell/kit/lists/Table'
import { runReport } from '../../run/run-report'
import type { CentrePart } from '../part'
import { Figures } from '../parts/Figures'
import { LedgerTable } from '../parts/LedgerTable'
import { PartTable } from '../parts/PartTable'
import { useLedger } from '../use-ledger'

/**
 * Applied after sorting, so the smallest purposes fall away, with no bar for the rest.
 */
const mostPurposes = 6

/** What was taken out of the drawers, by whom and for what. */
export const cash: CentrePart = {
  question: 'Quanto saiu dos caixas',
  answer: ({ summary }) => ({
    amount: summary.withdrawals,
    words: `em ${summary.movementCount} movimentação(ões), com ${currency(summary.supplies)} de suprimentos`,
    small: 'Sangria não diminui o lucro: o dinheiro só mudou de lugar.',
  }),
  Work: ({ of }) => {
    // While the ledger is on its way this stays undefined, which LedgerTable accepts and Purposes
    // waits for; an empty array means there were no such movements. The source is matched by its
    // exact text, so other wording there would leave the list empty.
    const drawers = useLedger(of)?.filter(({ source }) => source === 'Movimentação de caixa')
    return (
      <>
        <section className="centre-part">
          <Head above="SANGRIAS E ENTRADAS" title="Detalhamento da operação" />
          <LedgerTable rows={drawers} empty="Nenhuma sangria ou suprimento no período" />
          {drawers && <Purposes of={drawers} />}
        </section>
        <PartTable
          title="Resultado por caixa"
          below={`${of.cashGroups.length} caixa(s) no recorte escolhido`}
          columns={registerColumns}
          rows={of.cashGroups}
        />
      </>
    )
  },
  Aside: ({ of }) => (
    <>
      <Ranking
        title="Resultado por operador"
        rows={of.operatorGroups.map(({ name, sales, revenue }) => ({ name, detail: `${sales} venda(s)`, revenue }))}
      />
      <Differences of={of} />
    </>
  ),
  next: () => ({
    words: 'Relatório de sangrias',
    onClick: () => runReport('cash_movements', 'Sangrias e movimentações'),
  }),
}

/**
 * Standing below cash does no harm, since it is read only when Work renders, after the module has
 * been evaluated. In the ticket column, no sales give 0 instead of a division by zero.
 */
const registerColumns: Column<StudioGroup>[] = [
  { key: 'name', label: 'Caixa', cell: ({ name }) => name },
  { key: 'sessions', label: 'Aberturas', number: true, cell: ({ sessions = 0 }) => sessions },
  { key: 'sales', label: 'Vendas', number: true, cell: ({ sales }) => sales },
  { key: 'ticket', label: 'Ticket', number: true, cell: ({ sales, revenue }) => moneyText(sales && revenue / sales) },
  { key: 'revenue', label: 'Faturamento', number: true, cell: ({ revenue }) => <b>{moneyText(revenue)}</b> },
  { key: 'profit', label: 'Lucro', number: true, cell: ({ profit }) => moneyText(profit) },
]

/**
 * Adds up what was taken out by category and draws the largest sums as bars. Two withdrawals of 50
 * and 30 in one category become one bar of 80 with a count of 2.
 */
function Purposes({ of: movements }: { of: readonly { direction: string; category: string; amount: number }[] }) {
  const sums = new Map<string, { count: number; amount: number }>()
  for (const { direction, category, amount } of movements) {
    // Supplies are in the same list, but they are money put in and would swell the sums.
    if (direction === 'entry') continue
    const { count, amount: before } = sums.get(category) ?? { count: 0, amount: 0 }
    sums.set(category, { count: count + 1, amount: before + amount })
  }
  // A single purpose has nothing to be compared with, so the heading and chart appear from two on.
  if (sums.size < 2) return null
  return (
    <>
      <Head title="Para que saiu" />
      <BarChart
        bars={[...sums]
          .sort(([, one], [, other]) => other.amount - one.amount)
          .slice(0, mostPurposes)
          .map(([label, { count, amount }]) => ({
            label,
            detail: `${count} retirada(s)`,
            figure: moneyText(amount),
            value: amount,
          }))}
      />
    </>
  )
}

/** What was missing or over when the registers were counted. */
function Differences({ of: { sessionBalances } }: { of: StudioOverview }) {
  // Goes over the balances once for each sign, and Math.max turns those of the other sign into 0.
  // Differences of 5 and −3 give 5 over and 3 missing, both positive, where a plain sum would show
  // only 2.
  const [over, missing] = [1, -1].map(sign =>
    sessionBalances.reduce((sum, { difference }) => sum + Math.max(0, sign * difference), 0),
  )
  return (
    <Figures
      lines={[
        ['Sobrou na conferência', moneyText(over), `${sessionBalances.length} caixa(s) no período`],
        ['Faltou na conferência', moneyText(missing)],
      ]}
    />
  )
}
