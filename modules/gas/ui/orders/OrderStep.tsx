/*
 * Picks one button by trying the cases from top to bottom: an order that can leave is dispatched,
 * another waiting one is paid, one in transit is delivered, and what remains offers a new order
 * for the same customer.
 */
import type { Ref } from 'react'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import type { Deliveries } from '../frame/use-deliveries'
import { dueOf, type Order } from './order'
import type { SendOut } from './use-send-out'

/** The one next step of an order. */
export function OrderStep({
  screen,
  order,
  sendOut,
  corner,
}: {
  screen: Deliveries
  order: Order
  sendOut: SendOut | undefined
  corner: Ref<HTMLButtonElement>
}) {
  const { busy, openLayer, newOrder } = screen
  const due = dueOf(order)
  // Common to the four buttons, so each carries the shortcut and waits while a step is under way.
  const step = { ref: corner, shortcut: 'Ctrl+Enter', disabled: busy !== '' }
  // Must stay ahead of the test for 'waiting', as orders that come with `sendOut` are waiting too
  // and would be asked for payment instead.
  if (sendOut)
    return (
      <NextStep
        {...step}
        busy={busy === 'dispatch'}
        hint={sendOut.driver ? `com ${sendOut.driver.name}` : 'Quem vai entregar?'}
        onClick={sendOut.send}
      >
        Preparar saída
      </NextStep>
    )
  if (order.status === 'waiting')
    return (
      <NextStep {...step} total={due / 100} onClick={() => openLayer({ kind: 'receive', completes: false })}>
        Receber
      </NextStep>
    )
  // A due sum of 4550 cents is shown as 45.5. At 0 there is no total, and the hint says it is
  // paid.
  if (order.status === 'in_transit')
    return (
      <NextStep
        {...step}
        total={due ? due / 100 : undefined}
        hint={due ? undefined : '✓ Pago'}
        onClick={() => openLayer({ kind: 'receive', completes: true })}
      >
        Entregar
      </NextStep>
    )
  // `customer_id` overrides any id within the order's copy of the customer, so the new order
  // points to the customer's own record.
  return (
    <NextStep
      {...step}
      hint={`para ${order.customer.name}`}
      onClick={() => newOrder({ ...order.customer, id: order.customer_id })}
    >
      Novo pedido
    </NextStep>
  )
}
