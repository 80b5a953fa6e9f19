import { Wrench } from 'lucide-react'
import { useState } from 'react'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { useShell } from '../../../../ui/shell/layout/shell'
import { isCharged } from '../../common/states'
import type { RepairListRow, ShownOrder } from '../../main/records'
import { amountOf, deviceText, priorityChoices, statusText, statusTones } from '../words'
import type { Orders } from './use-orders'

/** Until the device is ready it can be urgent. */
function Priority({ of: { priority, status, paid_at } }: { of: ShownOrder }) {
  const [, label] = priorityChoices.find(([key]) => key === priority && key !== 'normal') ?? []
  if (!label || isCharged({ paid_at }) || ['ready', 'delivered', 'cancelled'].includes(status)) return null
  return <Tag type={priority === 'urgent' ? 'error' : undefined}>{label}</Tag>
}

const columns: Column<RepairListRow>[] = [
  {
    key: 'customer',
    label: 'Cliente',
    like: 'Um cliente com o seu nome',
    cell: order => (
      <span className="two">
        <span>{order.customer_name}</span>
        <small className="quiet">{order.order_number}</small>
      </span>
    ),
  },
  {
    key: 'device',
    label: 'Aparelho e defeito',
    like: 'Celular com o seu modelo',
    cell: order => (
      <span className="two">
        <span>{deviceText(order)}</span>
        <small className="quiet">{order.reported_defect}</small>
      </span>
    ),
  },
  { key: 'priority', label: '', like: ' ', cell: order => <Priority of={order} /> },
  {
    key: 'status',
    label: 'Status',
    like: 'Aguardando',
    cell: ({ status }) => <Tag type={statusTones[status]}>{statusText(status)}</Tag>,
  },
  {
    key: 'total',
    label: 'Total',
    number: true,
    cell: order => (
      <span className="two">
        <b>{moneyText(amountOf(order))}</b>
        {!!order.returned_total && <small className="quiet">de {moneyText(order.total)}</small>}
      </span>
    ),
  },
]

/** More than one looks at without scrolling; drawn in such steps, hundreds of them answer each key at once. */
const step = 60

export function OrdersTable({
  orders: { found, busy, chosen, choose },
  onOpen,
  onNew,
}: {
  orders: Orders
  onOpen(order: ShownOrder): void
  onNew(): void
}) {
  const [drawn, draw] = useState(step)
  const { deviceRole } = useShell('deviceRole')
  return (
    <div
      className="rows fixed repair-orders"
      aria-busy={busy || undefined}
      onScroll={({ currentTarget: list }) => {
        const below = list.scrollHeight - list.scrollTop - list.clientHeight
        if (below < list.clientHeight && drawn < (found?.rows.length ?? 0)) draw(drawn + step)
      }}
    >
      <Table
        columns={columns}
        rows={found?.rows.slice(0, drawn)}
        rowKey={({ id }) => id}
        current={chosen?.id}
        onRest={order => choose(order)}
        onOpen={onOpen}
        empty={
          <EmptyState
            icon={Wrench}
            title="Nenhuma ordem encontrada"
            text={
              deviceRole.isOneOfSeveral
                ? 'Cada computador guarda as ordens que abriu. Se o aparelho foi deixado em outro caixa, a ordem está lá.'
                : 'Abra uma nova OS para registrar o aparelho e o defeito do cliente.'
            }
          >
            <Button onClick={onNew}>Nova ordem</Button>
          </EmptyState>
        }
      />
    </div>
  )
}
