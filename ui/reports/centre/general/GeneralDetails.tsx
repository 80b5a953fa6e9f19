/*
 * Draws the details of a consolidated report from the result in the store: rankings, the first
 * movements of money and the closing of the registers. Four lists of different shape are first
 * brought to name, detail and revenue, so that one Ranking component can draw them all. A block
 * without rows is left out together with its heading.
 */
import '../centre.css'
import { currency } from '../../../../common/money'
import type { StudioSession } from '../../../../common/reports/studio'
import { Ranking } from '../../../dashboard/period/Ranking'
import { Button } from '../../../shell/kit/buttons/Button'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { formatDayAndTime } from '../../../shell/words/dates'
import { formatQuantity3 } from '../../../shell/words/formats'
import { useReports } from '../../store'
import { LedgerTable } from '../parts/LedgerTable'
import { Signed } from '../parts/Signed'
import type { GeneralResult } from './build'
import { openStatement } from './open-general-report'

/**
 * Both limits take from the front and do not sort, so the lists must arrive in the order to be
 * shown. The twelve entries are a sample; the button above them opens the full statement.
 */
const mostRanked = 6
const mostEntries = 12

/** What the consolidated report shows above its table. */
export function GeneralDetails() {
  // The cast only informs the compiler. The result may be absent or come without details, and the
  // check of detail below is what really decides.
  const result = useReports(state => state.result) as GeneralResult | null
  // Whoever opens the statement wants to read it.
  if (!result?.detail || result.generalMode === 'cashflow') return null
  // Ranking reads its amount from revenue, so payments put the amount received there: 100 received
  // with 2 in fees gives a revenue of 100 and mentions the 2 in the detail. Profit and fees are
  // text only. The filter at the end drops the lists that are empty.
  const { topProducts, topSuppliers, payments, peakHours, ledger, sessionBalances } = result.detail
  const ranked = [
    {
      title: 'Produtos que mais venderam',
      below: 'Quantidade, faturamento e lucro',
      rows: topProducts.map(({ name, quantity, revenue }) => ({
        name,
        detail: `${formatQuantity3(quantity)} un.`,
        revenue,
      })),
    },
    {
      title: 'Fornecedores em destaque',
      below: 'Resultado dos produtos vendidos',
      rows: topSuppliers.map(({ name, revenue, profit }) => ({ name, detail: `lucro ${currency(profit)}`, revenue })),
    },
    {
      title: 'Formas de pagamento',
      below: 'Distribuição recebida no período',
      rows: payments.map(({ name, amount, fees }) => ({ name, detail: `taxas ${currency(fees)}`, revenue: amount })),
    },
    {
      title: 'Horários mais fortes',
      below: 'Quando concentrar equipe e estoque',
      rows: peakHours.map(({ hour, sales, revenue }) => ({ name: hour, detail: `${sales} venda(s)`, revenue })),
    },
  ].filter(({ rows }) => rows.length)
  // The title serves as the key of a ranking, so the titles have to differ. With all three blocks
  // empty, the fragment draws nothing.
  return (
    <>
      {ranked.length > 0 && (
        <div className="centre-parts">
          {ranked.map(({ rows, ...ranking }) => (
            <Ranking key={ranking.title} {...ranking} rows={rows.slice(0, mostRanked)} />
          ))}
        </div>
      )}
      {ledger.length > 0 && (
        <section className="centre-part">
          <Head
            title="Entradas e saídas detalhadas"
            below="Cada valor com motivo, destino, forma de pagamento, caixa e responsável"
          >
            <Button look="ghost" onClick={openStatement}>
              Abrir extrato completo
            </Button>
          </Head>
          <LedgerTable rows={ledger.slice(0, mostEntries)} />
        </section>
      )}
      {sessionBalances.length > 0 && (
        <section className="centre-part">
          <Head
            title="Conferência final dos caixas"
            below="O que abriu, o esperado, o contado e o que sobrou ou faltou"
          />
          <div className="rows centre-rows">
            <Table columns={sessionColumns} rows={sessionBalances} rowKey={({ id }) => id} />
          </div>
        </section>
      )}
    </>
  )
}

/**
 * Stands below the component that uses it, which is fine because it is read at rendering, when the
 * module has long been loaded.
 */
const sessionColumns: Column<StudioSession>[] = [
  {
    key: 'cash',
    label: 'Caixa',
    // Operator, register and opening time share a cell, since one register can have several
    // sessions in a period.
    cell: ({ cash_label, operator, opened_at }) => (
      <span className="two">
        {operator}
        <small className="quiet">
          Caixa {cash_label} • {formatDayAndTime(opened_at)}
        </small>
      </span>
    ),
  },
  { key: 'opening', label: 'Abertura', number: true, cell: session => moneyText(session.opening_amount) },
  // What an open drawer holds changes with every sale, and nobody has counted it yet.
  {
    key: 'expected',
    label: 'Esperado',
    number: true,
    // A dash and not a zero: 0,00 would read as an amount really expected. The closing time
    // decides, not the amount, so a closed session that expected nothing still shows its zero.
    cell: ({ closed_at, expected_amount }) => (closed_at ? moneyText(expected_amount) : '—'),
  },
  {
    key: 'counted',
    label: 'Contado',
    number: true,
    // Hangs on the same closing time as the expected amount, so the two columns fill together.
    cell: ({ closed_at, closing_amount }) => (closed_at ? moneyText(closing_amount) : '—'),
  },
  {
    key: 'difference',
    label: 'Sobra / falta',
    number: true,
    // A closed session whose count was right has a difference of 0 and still goes to Signed;
    // testing the difference itself would turn it into a dash.
    cell: ({ closed_at, difference }) => (closed_at ? <Signed of={difference} /> : '—'),
  },
]
