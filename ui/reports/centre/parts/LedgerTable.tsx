/*
 * Shows movements of money as a table, with their reason, the other side, who was in charge and a
 * signed amount. The columns are built once for the module, so each render hands the table the
 * same array; the caller brings the rows and the words for an empty list. Rows are keyed by
 * ledger_id, which has to be unique among them.
 */
import type { StudioLedgerEntry } from '../../../../common/reports/studio'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { formatReportValue } from '../../run/values'
import { Signed } from './Signed'

const columns: Column<StudioLedgerEntry>[] = [
  { key: 'when', label: 'Data', cell: ({ occurred_at }) => formatReportValue(occurred_at, 'date') },
  {
    key: 'why',
    label: 'Motivo',
    // The upper text is the title too, so hovering shows it in full even where the column cuts it.
    cell: ({ category, description }) => (
      <span className="two" title={description}>
        <span>{description}</span>
        <small className="quiet">{category}</small>
      </span>
    ),
  },
  {
    key: 'who',
    label: 'Destino / cliente',
    cell: ({ counterparty, payment_method }) => (
      <span className="two" title={counterparty}>
        <span>{counterparty}</span>
        <small className="quiet">{payment_method}</small>
      </span>
    ),
  },
  {
    key: 'where',
    label: 'Responsável',
    cell: ({ operator, cash_label }) => (
      <span className="two" title={operator}>
        <span>{operator}</span>
        <small className="quiet">{cash_label}</small>
      </span>
    ),
  },
  {
    key: 'amount',
    label: 'Valor',
    number: true,
    // The sign comes from the direction: an exit of 50 is passed as −50, which Signed marks as a
    // loss.
    cell: ({ direction, amount }) => <Signed of={direction === 'entry' ? amount : -amount} />,
  },
]

/** Where each amount came from or went to. */
export const LedgerTable = ({
  rows,
  empty = 'Nenhuma movimentação no período',
}: {
  /** Undefined while they are on their way. */
  rows: readonly StudioLedgerEntry[] | undefined
  empty?: string
}) => (
  <div className="rows fixed centre-rows centre-ledger">
    <Table
      columns={columns}
      rows={rows}
      rowKey={({ ledger_id }) => ledger_id}
      empty={<EmptyState title={empty} text="" />}
    />
  </div>
)
