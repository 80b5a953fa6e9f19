import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { formatDate } from '../../../../ui/shell/words/dates'
import { formatPhone } from '../../../../ui/shell/words/formats'
import type { DeliveryCustomerRow } from '../../main/customers/search'
import { addressOf, reaisOf } from '../orders/order'
import { reachedAt, recencyText, reminderText } from './customer'
import type { DeliveryCustomers } from './use-delivery-customers'

const columns: Column<DeliveryCustomerRow>[] = [
  {
    key: 'name',
    label: 'Cliente',
    like: 'Um cliente com o seu nome',
    cell: customer => (
      <span className="two" title={addressOf(customer)}>
        <span>{customer.name}</span>
        <small className="quiet">
          {[formatPhone(reachedAt(customer)), customer.neighborhood].filter(Boolean).join(' • ')}
        </small>
      </span>
    ),
  },
  {
    key: 'purchase',
    label: 'Última compra',
    like: 'Há 30 dias sem comprar',
    cell: ({ days_since_purchase, last_purchase_at, last_purchase_cents }) => (
      <span className="two">
        <span>{recencyText(days_since_purchase)}</span>
        {last_purchase_at && (
          <small className="quiet">
            Última compra: {formatDate(last_purchase_at)}
            {last_purchase_cents > 0 && ` · ${reaisOf(last_purchase_cents)}`}
          </small>
        )}
      </span>
    ),
  },
  {
    key: 'reminder',
    label: 'Alerta',
    like: 'Alerta a cada 30 dias',
    cell: customer =>
      customer.reminder_due ? (
        <Tag type="warning">{reminderText(customer)}</Tag>
      ) : (
        <small className="quiet">{reminderText(customer)}</small>
      ),
  },
]

/** A line for each customer; only who should be called is coloured. */
export const CustomersTable = ({
  customers: { rows, loading },
  chosen,
  onChoose,
}: {
  customers: DeliveryCustomers
  chosen: number
  onChoose(customer: DeliveryCustomerRow): void
}) => (
  <div className="rows fixed delivery-customers" aria-busy={loading || undefined}>
    <Table
      columns={columns}
      rows={rows}
      rowKey={({ id }) => id}
      current={chosen}
      onRest={onChoose}
      onOpen={onChoose}
      empty={<EmptyState title="Nenhum cliente nesses filtros." text="Ajuste o período ou busque outro nome." />}
    />
  </div>
)
