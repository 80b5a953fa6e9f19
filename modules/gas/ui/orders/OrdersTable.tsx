/*
 * Draws the orders of the current page and reports back to `screen` which one is chosen and which
 * are marked. The columns depend on the clock, so they are built by `columnsAt` from one moment
 * and rebuilt when that moment changes. Marks travel as ids: the table gets a set made from
 * `marked.orders` and returns a set to `marked.mark`. Only waiting orders can be marked.
 */
import { useMemo } from 'react'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { useNow } from '../../../../ui/shell/use-now'
import type { Deliveries } from '../frame/use-deliveries'
import { changeOf, goodsOf, isPaid, isPlanned, type Order, reaisOf, statusOf, timeOf } from './order'

/**
 * Colour, elapsed time and the word for scheduled orders all depend on `now`, so it is passed in
 * once and every cell works with the same moment.
 */
const columnsAt = (now: number): Column<Order>[] => [
  {
    key: 'status',
    label: 'Situação',
    like: 'Aguardando saída',
    // Waiting alone does not bring the colour: a planned order stays plain. Since `isPlanned`
    // looks at `now`, a row can gain its colour although the order itself has not changed.
    cell: order =>
      order.status === 'waiting' && !isPlanned(order, now) ? (
        <Tag type="warning">{statusOf(order)}</Tag>
      ) : (
        <span>{statusOf(order)}</span>
      ),
  },
  { key: 'time', label: 'Tempo', number: true, like: '24 min', cell: order => timeOf(order, now) },
  {
    key: 'customer',
    label: 'Cliente',
    like: 'Um cliente com o seu nome',
    // The title repeats the goods, so a long list can still be read by hovering where the row has
    // no room for it.
    cell: ({ customer, number, items }) => (
      <span className="two" title={goodsOf(items)}>
        <span>{customer.name}</span>
        <small className="quiet">
          {number} • {goodsOf(items)}
        </small>
      </span>
    ),
  },
  {
    key: 'where',
    label: 'Para onde',
    like: 'Um bairro',
    // A planned order says so in place of a driver. Otherwise the driver of the route is named,
    // and without a route the small line stays empty.
    cell: order => (
      <span className="two">
        <span>{order.customer.neighborhood}</span>
        <small className="quiet">{isPlanned(order, now) ? 'Agendada' : order.route?.driver_name}</small>
      </span>
    ),
  },
  { key: 'payment', label: 'Pagamento', like: 'Dinheiro', cell: order => <Payment of={order} /> },
  { key: 'total', label: 'Total', number: true, cell: order => <b>{reaisOf(order.total_cents)}</b> },
]

function Payment({ of: order }: { of: Order }) {
  // Comes before the paid test, so a cancelled order reads as cancelled even if it was paid.
  if (order.status === 'cancelled') return <span className="quiet">Cancelado</span>
  if (isPaid(order)) return <span className="quiet">✓ Pago</span>
  // A change of 0 falls to the plain note that the money is still to be received.
  const change = changeOf(order)
  return (
    <span className="two">
      <span>{order.method_name}</span>
      <small className="quiet">{change ? `Levar ${reaisOf(change)} de troco` : 'a receber'}</small>
    </span>
  )
}

/** A line for each order: what waits for the shop is on top, and only that is coloured. */
export function OrdersTable({ screen, chosen }: { screen: Deliveries; chosen: number }) {
  // Resting on a row and opening it both lead to `choose`, so moving through the table already
  // fills the column beside it.
  const { list, marked, choose } = screen
  const now = useNow(30_000)
  // Without the memo each render, such as one for a changed mark, would hand the table new column
  // objects though the time is the same.
  const columns = useMemo(() => columnsAt(now), [now])
  return (
    <div className="rows fixed delivery-orders" aria-busy={list.loading || undefined}>
      <Table
        columns={columns}
        rows={list.rows}
        rowKey={({ id }) => id}
        rowName={({ number }) => number}
        allName="Selecionar esta página"
        current={chosen}
        onRest={order => choose(order)}
        onOpen={order => choose(order)}
        selectable={({ status }) => status === 'waiting'}
        selected={new Set(marked.orders.map(({ id }) => id))}
        onSelect={ids => marked.mark(ids as Set<number>)}
        empty={
          screen.found?.atHost === false ? (
            <EmptyState
              title="Os pedidos estão no computador Host"
              text="As entregas são administradas no computador Host desta empresa."
            />
          ) : (
            <EmptyState title="Nenhum pedido nesta consulta" text="Crie um pedido ou ajuste os filtros para começar." />
          )
        }
      />
    </div>
  )
}
