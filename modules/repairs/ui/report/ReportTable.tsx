/*
 * Draws the orders of a report as a table, one row per order, keyed by its id. The column list
 * stands outside the component, so it is built once and stays the same object from render to
 * render. Cells take their wording and amounts from the shared words, so that a status or a device
 * reads the same wherever those are used.
 */
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { formatDate, formatTime } from '../../../../ui/shell/words/dates'
import { isCharged } from '../../common/states'
import type { ReportedOrder } from '../../main/records'
import { amountOf, deviceText, statusText, statusTones } from '../words'

const columns: Column<ReportedOrder>[] = [
  { key: 'number', label: 'OS', cell: ({ order_number }) => <small>{order_number}</small> },
  {
    key: 'customer',
    label: 'Cliente / aparelho',
    cell: order => (
      <span className="two">
        <span>{order.customer_name}</span>
        <small className="quiet">{deviceText(order)}</small>
      </span>
    ),
  },
  {
    key: 'status',
    label: 'Status',
    cell: ({ status }) => <Tag type={statusTones[status]}>{statusText(status)}</Tag>,
  },
  {
    key: 'created',
    label: 'Abertura',
    cell: ({ created_at }) => (
      <span className="two">
        <span>{formatDate(created_at)}</span>
        <small className="quiet">{formatTime(created_at)}</small>
      </span>
    ),
  },
  {
    key: 'total',
    label: 'Total',
    number: true,
    // The double negation matters: a bare 0 before && would be printed by React as a zero under
    // the total.
    cell: order => (
      <span className="two">
        <b>{moneyText(amountOf(order))}</b>
        {!!order.returned_total && <small className="quiet">Devolvido: {moneyText(order.returned_total)}</small>}
      </span>
    ),
  },
  {
    key: 'charge',
    label: 'Cobrança',
    // A sale number goes first: an order with sale 12 reads “Venda #12” whatever isCharged says of
    // it.
    cell: order => (order.sale_id ? `Venda #${order.sale_id}` : isCharged(order) ? 'Pago' : 'Pendente'),
  },
]

export const ReportTable = ({ rows }: { rows: readonly ReportedOrder[] | undefined }) => (
  <div className="rows fixed repair-report">
    <Table columns={columns} rows={rows} rowKey={({ id }) => id} empty="Nenhuma ordem no período." />
  </div>
)
