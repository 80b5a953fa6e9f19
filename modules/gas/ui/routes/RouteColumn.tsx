/*
 * Draws the route that RoutesPart has opened, with a line per order, and works on the state kept
 * in screen. Closing sets that route to undefined, which makes RoutesPart take this column away;
 * rereading fetches the same id and puts the answer in its place. Pressing an order hands its id
 * to showOrder, and the large button prints the round.
 */
import { RefreshCw, X } from 'lucide-react'
import type { Ref } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import type { DeliveryRouteDetail } from '../../main/records'
import type { Deliveries } from '../frame/use-deliveries'
import { addressOf, dueOf, isPaid, reaisOf, statusOf } from '../orders/order'

/** One driver's round: where it goes and what comes back. Its paper is the next step. */
export function RouteColumn({
  screen,
  route,
  corner,
}: {
  screen: Deliveries
  route: DeliveryRouteDetail
  /**
   * Created by RoutesPart, which also gives it to the part's keys. It has to end up on the
   * NextStep below, or those keys would have no button to reach.
   */
  corner: Ref<HTMLButtonElement>
}) {
  // Two separate signs of work: busy blocks the reread key, while printing.sheet marks the print
  // button.
  const { busy, run, setRoute, showOrder, printing, printRoute } = screen
  const { id, orders, vehicle, plate } = route
  // Summed in cents, as reaisOf expects: dues of 4500, 0 and 3000 give 7500. The sum starts at 0,
  // so a round without orders is fine.
  const due = orders.reduce((sum, order) => sum + dueOf(order), 0)

  const reread = () => run('route', async () => setRoute(await rendererApi.invoke('gas:route', { id })))

  // A cancelled order shows no amount and a paid one says that nothing is to be collected; the
  // others show their full total_cents.
  return (
    <>
      <section className="aside delivery-route" aria-label={`Saída #${id}`}>
        <Head
          above={[vehicle, plate && `Placa ${plate}`, `Saída em ${formatDateTimeShort(route.created_at)}`]
            .filter(Boolean)
            .join(' · ')}
          title={`Saída #${id} · ${route.driver_name}`}
          below={`${orders.length} pedido(s) · A receber ${reaisOf(due)}`}
        >
          <IconButton icon={X} label="Fechar saída" onClick={() => setRoute(undefined)} />
        </Head>
        <ul className="menu">
          {orders.map(order => (
            <li key={order.id}>
              <button type="button" className="line" title="Abrir pedido" onClick={() => showOrder(order.id)}>
                <span className="two">
                  {order.number} · {order.customer.name}
                  <small>{addressOf(order.customer)}</small>
                  <small>
                    {statusOf(order)}
                    {order.status !== 'cancelled' && !isPaid(order) && ` · ${order.method_name}`}
                  </small>
                </span>
                {order.status === 'cancelled' ? null : isPaid(order) ? (
                  <span className="quiet">Pago — não cobrar</span>
                ) : (
                  <b>{reaisOf(order.total_cents)}</b>
                )}
              </button>
            </li>
          ))}
        </ul>
        <Keys
          label="Esta saída"
          keys={[{ id: 'reread', label: 'Atualizar saída', icon: RefreshCw, disabled: busy !== '' }]}
          onPress={reread}
        />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        busy={printing.sheet}
        hint="Endereços, valores e troco para o entregador"
        onClick={() => printRoute(id)}
      >
        Imprimir relação da saída
      </NextStep>
    </>
  )
}
