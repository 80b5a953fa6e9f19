import type { OrderStatus } from '../../main/records'
import type { Deliveries } from '../frame/use-deliveries'
import { reaisOf } from './order'

const counted: [status: OrderStatus, label: string][] = [
  ['waiting', 'Aguardando saída'],
  ['in_transit', 'Em entrega'],
  ['delivered', 'Entregues · histórico'],
]

/** Of all orders, whatever is listed. A press lists those alone, and another one all of them again. */
export function Counts({ screen: { found, list } }: { screen: Deliveries }) {
  const { status: listed } = list.query
  return (
    <fieldset className="tabs delivery-counts" aria-label="Pedidos por situação">
      {counted.map(([status, label]) => (
        <button
          key={status}
          type="button"
          aria-pressed={status === listed}
          onClick={() => list.ask({ status: status === listed ? '' : status })}
        >
          <span className="two">
            <small>{label}</small>
            <b>{found ? (found.counts.find(row => row.status === status)?.count ?? 0) : '—'}</b>
          </span>
        </button>
      ))}
      <p className="two" data-extra>
        <small>A receber · pedidos abertos</small>
        <b>{found ? reaisOf(found.pendingCents) : '—'}</b>
      </p>
    </fieldset>
  )
}
