/*
 * Shows the marked orders as one load: what to put on the vehicle, a line for each order, the
 * money for the whole trip and the choice of driver. Rows, sums and count are all derived from
 * `sendOut.orders`, so they agree with each other. Clearing goes back through `screen.marked`,
 * sending through `sendOut.send`.
 */
import { Banknote, X } from 'lucide-react'
import type { Ref } from 'react'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { useNow } from '../../../../ui/shell/use-now'
import type { Deliveries } from '../frame/use-deliveries'
import { DriverChoice } from './DriverChoice'
import { changeOf, doorOf, dueOf, isPaid, loadOf, reaisOf, timeOf } from './order'
import type { SendOut } from './use-send-out'

/** The orders that leave together: what to load, which change to take along and what to bring back. */
export function MarkedOrders({
  screen,
  sendOut,
  corner,
}: {
  screen: Deliveries
  sendOut: SendOut
  /**
   * Has to end on the NextStep button, since OrdersPart gives the same ref to its keys as `next`.
   */
  corner: Ref<HTMLButtonElement>
}) {
  // `driver` is missing until one is chosen; the hint then asks for one instead of naming them.
  const { orders, driver } = sendOut
  // One moment for all rows, so that their times can be compared with each other.
  const now = useNow(30_000)
  // Adds up one figure in cents over the orders. `dueOf` and `changeOf` both fit, as they take an
  // order and return a number.
  const sum = (of: typeof dueOf) => orders.reduce((all, order) => all + of(order), 0)
  // Change comes first in the bill if there is some. With dues of 5000 and 3000 and changes of 0
  // and 2000, it shows 2000 to take along and 8000 to receive below. With no change at all,
  // `change ||` falls through and 8000 takes the main place.
  const change = sum(changeOf)
  const count = `${orders.length} pedido(s)`
  return (
    <>
      <section className="aside delivery-marked" aria-label="Pedidos marcados">
        <Head above={`Carregar ${loadOf(orders)}`} title={`${count} selecionado(s)`} />
        <div className="roll">
          <ol>
            {orders.map(order => (
              <li key={order.id} className="line">
                <small>{timeOf(order, now)}</small>
                <span className="two">
                  {order.customer.name}
                  <small>
                    {doorOf(order.customer)} • {order.customer.neighborhood}
                  </small>
                </span>
                {isPaid(order) ? <span className="quiet">✓ Pago</span> : <b>{reaisOf(order.total_cents)}</b>}
              </li>
            ))}
          </ol>
        </div>
        <div className="bill">
          <DriverChoice screen={screen} sendOut={sendOut} />
          <p>
            <Icon of={Banknote} />
            <span className="two">
              {change ? 'Levar de troco' : 'A receber'}
              {change > 0 && <small>e receber {reaisOf(sum(dueOf))} na entrega</small>}
            </span>
            <b>{reaisOf(change || sum(dueOf))}</b>
          </p>
        </div>
        <Keys
          label="Estes pedidos"
          keys={[{ id: 'clear', label: 'Limpar seleção', icon: X, shortcut: 'Esc' }]}
          onPress={() => screen.marked.mark(new Set())}
        />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        hint={driver ? `${count} com ${driver.name}` : 'Quem vai entregar?'}
        busy={screen.busy === 'dispatch'}
        disabled={screen.busy !== ''}
        onClick={sendOut.send}
      >
        Preparar saída
      </NextStep>
    </>
  )
}
