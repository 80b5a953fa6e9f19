import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { formatIsoDate } from '../../shell/words/dates'
import type { SheetImport, SheetRow } from './use-sheet-import'

const shown = 100

/** The first rows as they will be stored. What is unticked stays out. */
export function SheetRows({
  of: { preview, rows: read, leftOut, leaveOut, busy },
  today,
}: {
  of: SheetImport
  today: string
}) {
  const rows = read
    .slice(0, shown)
    .filter(({ valid }) => valid)
    // What is new has to be looked at, and is easily lost among what isn't.
    .sort((one, other) => Number(one.duplicate) - Number(other.duplicate))
  if (!rows.length) return null
  const used = new Set(rows.map(({ sourceRow }) => sourceRow).filter(row => !leftOut.has(row)))
  return (
    <section className="sheet-rows" inert={busy}>
      <Head
        title="O que vai entrar"
        below={
          preview.summary.total > shown
            ? 'Prévia das primeiras 100 linhas. As demais serão processadas em lotes no segundo plano.'
            : 'Desmarque o que deve ficar de fora.'
        }
      />
      <Table
        columns={columnsOf(today)}
        rows={rows}
        rowKey={({ sourceRow }) => sourceRow}
        rowName={({ sourceRow }) => `linha ${sourceRow}`}
        selected={used}
        onSelect={chosen => leaveOut(new Set(rows.map(({ sourceRow }) => sourceRow).filter(row => !chosen.has(row))))}
      />
    </section>
  )
}

const columnsOf = (today: string): Column<SheetRow>[] => [
  { key: 'line', label: 'Linha', cell: ({ sourceRow }) => sourceRow },
  { key: 'person', label: 'Pessoa', cell: ({ person }) => person || '—' },
  {
    key: 'description',
    label: 'Descrição',
    cell: ({ description, duplicate }) => (
      <span className="two">
        {description}
        {duplicate && <small className="quiet">Já existe — não será duplicada</small>}
      </span>
    ),
  },
  {
    key: 'due',
    label: 'Vencimento',
    cell: row => (
      <span className="two">
        {formatIsoDate(row.due_date)}
        <small className="quiet">{stateOf(row, today)}</small>
      </span>
    ),
  },
  {
    key: 'amount',
    label: 'Valor',
    number: true,
    cell: ({ type, amount }) => (
      <span className="two">
        <b>{moneyText(amount)}</b>
        <small className="quiet">{type === 'payable' ? 'a pagar' : 'a receber'}</small>
      </span>
    ),
  },
]

function stateOf({ status, due_date }: SheetRow, today: string): string {
  if (status === 'paid') return 'Paga'
  if (status === 'cancelled') return 'Cancelada'
  return due_date < today ? 'Vencida' : 'Em aberto'
}
