/*
 * Shows one order from its head down to its history, with OrderStep below it for the next step.
 * The parts only read `order`; whatever changes it goes through `screen`, which opens a layer,
 * prints or closes the column. Whether `sendOut` is given decides if the driver can be chosen here
 * or is only shown, and it also steers the key for payments and the button in OrderStep.
 */
import { Banknote, ChevronDown, Clock, MapPin, Pencil, Printer, ReceiptText, StickyNote, Truck, X } from 'lucide-react'
import type { Ref } from 'react'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { type KeyChoice, Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { formatCents, formatQuantity3 } from '../../../../ui/shell/words/formats'
import type { Deliveries } from '../frame/use-deliveries'
import { DriverChoice } from './DriverChoice'
import { OrderStep } from './OrderStep'
import {
  changeOf,
  doorOf,
  driverText,
  isOpen,
  isPaid,
  nameOf,
  type Order,
  phoneOf,
  reaisOf,
  statusOf,
  townOf,
} from './order'
import type { SendOut } from './use-send-out'

/**
 * Shared by the column and its address block, which both open layers of the screen.
 */
type Shown = { screen: Deliveries; order: Order }

/** One order: for whom, where to, what is in it, how it is paid and who brings it. */
export function OrderColumn({
  screen,
  order,
  sendOut,
  corner,
}: Shown & {
  /** As long as it can leave. */
  sendOut: SendOut | undefined
  /**
   * Passed through to OrderStep untouched, so that the shortcut of OrdersPart reaches the button
   * rendered there.
   */
  corner: Ref<HTMLButtonElement>
}) {
  // Printing has its own flag: `printing.ticket` holds back the two print keys, while receiving
  // and cancelling wait for `screen.busy`.
  const { openLayer, print, printing } = screen
  const { id, number, customer, status } = order
  // `screen.busy` holds the name of the step under way and '' for none. Whichever step it is, the
  // keys that change the order wait for it.
  const busy = screen.busy !== ''
  // The ids must match those in `keys`, because `press[key]?.()` does nothing, without a word, for
  // an id it does not find. `completes: false` records the payment and leaves the delivery open,
  // whereas the corner of an order in transit sends `completes: true`.
  const press: Record<string, () => unknown> = {
    driver: () => print(id, 'driver'),
    customer: () => print(id, 'customer'),
    receive: () => openLayer({ kind: 'receive', completes: false }),
    cancel: () => openLayer({ kind: 'cancel' }),
  }
  // Conditions leave `false` in the list, which is filtered out before Keys sees it. An unpaid
  // waiting order payable on delivery comes with `sendOut`, so the corner dispatches it and
  // receiving needs a key here. An unpaid waiting one to be paid now comes without, the corner
  // itself receives, and a second key would only repeat it.
  const keys: (KeyChoice | false)[] = [
    { id: 'driver', label: 'Reimprimir entrega', icon: Printer, disabled: printing.ticket },
    { id: 'customer', label: 'Imprimir cliente', icon: ReceiptText, disabled: printing.ticket },
    // Else the corner does it.
    isOpen(order) &&
      !isPaid(order) &&
      (status === 'in_transit' || sendOut !== undefined) && {
        id: 'receive',
        label: 'Marcar como recebido',
        icon: Banknote,
        disabled: busy,
      },
    isOpen(order) && { id: 'cancel', label: 'Cancelar entrega', icon: X, disabled: busy },
  ]
  return (
    <>
      <section className="aside delivery-order" aria-label={`Pedido ${number}`}>
        <Head
          above={`${number} · ${formatDateTimeShort(order.created_at)}`}
          title={customer.name}
          below={
            <>
              {phoneOf(customer)} <Tag type={status === 'waiting' ? 'warning' : undefined}>{statusOf(order)}</Tag>
            </>
          }
        >
          <span className="tools">
            {status === 'waiting' && !isPaid(order) && (
              <IconButton icon={Pencil} label="Editar pedido" onClick={() => openLayer({ kind: 'edit' })} />
            )}
            <IconButton icon={X} label="Fechar pedido" onClick={() => screen.choose(undefined)} />
          </span>
        </Head>
        <Where screen={screen} order={order} />
        <div className="roll">
          <Goods of={order} />
        </div>
        <div className="bill">
          <Payment of={order} />
          {sendOut ? <DriverChoice screen={screen} sendOut={sendOut} /> : <Driver of={order} />}
        </div>
        <History of={order} />
        <Keys label="Este pedido" keys={keys.filter(key => key !== false)} onPress={key => press[key]?.()} />
      </section>
      <OrderStep screen={screen} order={order} sendOut={sendOut} corner={corner} />
    </>
  )
}

/**
 * The address can be changed as long as the order is open, also when it is paid or on its way. The
 * pencil in the head is narrower: it needs a waiting order that is not paid.
 */
function Where({ screen, order }: Shown) {
  // Schedule and notes take up a line only if the order has them.
  const { customer, notes, scheduled_at } = order
  return (
    <div className="bill">
      <div>
        <Icon of={MapPin} />
        <span className="two">
          {doorOf(customer)}
          <small>{townOf(customer)}</small>
          {customer.reference && <small>Referência: {customer.reference}</small>}
        </span>
        {isOpen(order) && (
          <IconButton
            icon={Pencil}
            label="Editar endereço / observações"
            onClick={() => screen.openLayer({ kind: 'address' })}
          />
        )}
      </div>
      {scheduled_at && (
        <p>
          <Icon of={Clock} />
          Agendada: {formatDateTimeShort(scheduled_at)}
        </p>
      )}
      {notes && (
        <p>
          <Icon of={StickyNote} />
          <span>Observações: {notes}</span>
        </p>
      )}
    </div>
  )
}

/**
 * Fee and discount share one closing line whose amount is their difference: a fee of 500 and a
 * discount of 200 give 300 cents, a discount of 200 alone gives -200. If neither is above 0 the
 * line is left out.
 */
function Goods({ of: { items, fee_cents: fee, discount_cents: discount } }: { of: Order }) {
  return (
    <ol>
      {items.map(item => (
        <li key={item.id} className="line">
          <b>{formatQuantity3(item.quantity)}</b>
          <span className="two">{nameOf(item)}</span>
          <b>{reaisOf(item.total_cents)}</b>
        </li>
      ))}
      {(fee > 0 || discount > 0) && (
        <li className="line">
          <span />
          <span className="two">
            Entrega / acréscimos: {reaisOf(fee)}
            {discount > 0 && <small>Desconto: {reaisOf(discount)}</small>}
          </span>
          <b>{reaisOf(fee - discount)}</b>
        </li>
      )}
    </ol>
  )
}

/** What the driver has to ask for at the door, and which change to take along. */
function Payment({ of: order }: { of: Order }) {
  // Cancelled is tested before paid below, so a cancelled order that has been paid still reads as
  // cancelled. The amount at the right is the full total in every case; only the words tell
  // whether to ask for it.
  const change = changeOf(order)
  const mark =
    order.status === 'cancelled' ? 'CANCELADO — NÃO COBRAR' : isPaid(order) ? 'PAGO — NÃO COBRAR' : 'COBRAR DO CLIENTE'
  // Whatever is not 'now' reads as payment at the door. The number of the sale follows only when
  // the order has one.
  const when = order.payment_timing === 'now' ? 'na hora' : 'na entrega'
  return (
    <p>
      <Icon of={Banknote} />
      <span className="two">
        <strong>{mark}</strong>
        <small>
          {order.method_name} · {when}
          {order.sale_id && ` · venda #${order.sale_id}`}
        </small>
        {change > 0 && (
          <small>
            Troco de {formatCents(change)} para {formatCents(order.change_for_cents)}
          </small>
        )}
      </span>
      <b>{reaisOf(order.total_cents)}</b>
    </p>
  )
}

/**
 * Takes the place of DriverChoice when there is no `sendOut`. The route keeps the name as
 * `driver_name` while `driverText` reads `name`, hence the copy with that field set. Without a
 * route only the note that nobody is assigned remains.
 */
const Driver = ({ of: { route } }: { of: Order }) => (
  <p>
    <Icon of={Truck} />
    <span className="two">
      {route ? driverText({ ...route, name: route.driver_name }) : 'Entregador ainda não vinculado.'}
      {route && <small>Saída #{route.id}</small>}
    </span>
  </p>
)

/**
 * The toggle event also comes when the block closes, so `open` is tested before scrolling. The
 * browser keeps the open state itself; OrdersPart keys the column by order id, so another order
 * starts with it closed.
 */
const History = ({ of: { events } }: { of: Order }) => (
  // What it has to say lies under the edge of the column.
  <details onToggle={({ currentTarget }) => currentTarget.open && currentTarget.scrollIntoView()}>
    <summary>
      Histórico do pedido
      <Icon of={ChevronDown} />
    </summary>
    <ul className="entries">
      {events.map(event => (
        <li key={event.id}>
          <span className="two">
            {event.action}
            <small className="quiet">
              {formatDateTimeShort(event.created_at)} · {event.operator_name}
            </small>
            {event.details && <small className="quiet">{event.details}</small>}
          </span>
        </li>
      ))}
    </ul>
  </details>
)
