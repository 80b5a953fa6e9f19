/*
 * Turns the counts that came with `found` into buttons that double as a status filter for the
 * list. The figures come from `found` and the pressed state from the query of `list`. Until
 * `found` is there, a dash stands in for the figures; after that, a status without a row in
 * `counts` reads 0.
 */
import type { OrderStatus } from '../../main/records'
import type { Deliveries } from '../frame/use-deliveries'
import { reaisOf } from './order'

/**
 * Cancelled orders have no button here, so while they are listed none of the three is pressed.
 */
const counted: [status: OrderStatus, label: string][] = [
  ['waiting', 'Aguardando saída'],
  ['in_transit', 'Em entrega'],
  ['delivered', 'Entregues · histórico'],
]

/** Of all orders, whatever is listed. A press lists those alone, and another one all of them again. */
export function Counts({ screen: { found, list } }: { screen: Deliveries }) {
  // An empty status means no filter: with 'waiting' listed, its own button asks for '' and the one
  // beside it for 'in_transit'.
  const { status: listed } = list.query
  return (
    <dl className="delivery-counts">
      {counted.map(([status, label]) => (
        <div key={status}>
          <dt>{label}</dt>
          <dd>
            <button
              type="button"
              aria-label={`Mostrar: ${label}`}
              aria-pressed={status === listed}
              onClick={() => list.ask({ status: status === listed ? '' : status })}
            >
              {found ? (found.counts.find(row => row.status === status)?.count ?? 0) : '—'}
            </button>
          </dd>
        </div>
      ))}
      <div data-extra>
        <dt>A receber · pedidos abertos</dt>
        <dd>{found ? reaisOf(found.pendingCents) : '—'}</dd>
      </div>
    </dl>
  )
}
