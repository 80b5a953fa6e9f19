import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import type { Column } from '../../../../ui/shell/kit/lists/Table'
import { formatDate } from '../../../../ui/shell/words/dates'
import { plateText } from '../../common/plate'
import { orderStatusText } from '../../common/workshop'
import type { ListedOrder } from '../../main/workshop/orders/list'
import { RecordTable } from '../list/RecordTable'
import type { Orders } from './use-orders'

const columns: Column<ListedOrder>[] = [
  {
    key: 'customer',
    label: 'Entregues e canceladas',
    cell: order => (
      <span className="two">
        <span>{order.customer_name}</span>
        <small className="quiet">{order.order_number}</small>
      </span>
    ),
  },
  {
    key: 'vehicle',
    label: 'Veículo',
    cell: order => (
      <span className="two">
        <span>{plateText(order.plate) || 'Sem placa'}</span>
        <small className="quiet">{order.vehicle_description}</small>
      </span>
    ),
  },
  { key: 'status', label: 'Status', cell: ({ status }) => orderStatusText(status) },
  { key: 'date', label: 'Entrada', cell: ({ created_at }) => formatDate(created_at) },
  { key: 'total', label: 'Total', number: true, cell: ({ total }) => <b>{moneyText(total)}</b> },
]

/** Cars that have left the workshop: they are looked for, and their paper is printed once more. */
export const OverOrders = ({ orders, onOpen }: { orders: Orders; onOpen(order: ListedOrder): void }) => (
  <RecordTable
    className="parts-over"
    records={orders}
    page={orders.found?.over}
    columns={columns}
    onOpen={onOpen}
    empty={<p className="quiet">Nenhuma ordem entregue ou cancelada.</p>}
  />
)
