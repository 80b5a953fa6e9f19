import { type Fields, textOf } from '../fields'
import type { MoneyOutside } from './money-back'
import { amountOf } from './order-line'
import { isSalePaid, lower } from './sale-record'

/* What can be done with an order from outside the shop: one answer for every screen that shows it, and for the till. */

export type OrderStep =
  'approve' | 'prepare' | 'ready' | 'out_for_delivery' | 'delivered' | 'complete' | 'charge' | 'cancel'

const ends: Record<string, string> = { cancelled: 'cancelado', refunded: 'reembolsado', rejected: 'recusado' }

export const isCalledOff = ({ status }: Fields): boolean => Object.hasOwn(ends, lower(status))

/** "cancelado"; empty while somebody is to get the order. */
export const howCalledOff = ({ status }: Fields): string => (isCalledOff({ status }) ? ends[lower(status)]! : '')

/** Why an order cannot be charged; empty where it can. Whether it is paid already is another question. */
export const chargeObstacle = (order: Fields): string =>
  isCalledOff(order) ? `Este pedido foi ${howCalledOff(order)} e não pode ser cobrado.` : ''

export const isOrderPaid = (order: Fields): boolean =>
  isSalePaid(order) ||
  lower(order.collection_status) === 'paid' ||
  // Where its sale was taken back since, the moment of the payment may still stand there.
  (order.paid !== false && textOf(order.paid_at) !== '') ||
  lower(order.status) === 'paid'

const fulfillmentOf = (order: Fields): string => lower(order.fulfillment || order.fulfillment_type)
const travels = (order: Fields): boolean => ['delivery', 'shipping'].includes(fulfillmentOf(order))
const isPickedUp = (order: Fields): boolean => ['pickup', 'takeaway'].includes(fulfillmentOf(order))

const onItsWay: Record<string, string> = { on_route: 'out_for_delivery', delivered: 'delivered' }

/**
 * How far an order has come. Whose sale was taken back, or charged again after that, tells by its status only of the money:
 * kitchen and driver go on where they were.
 */
function standingOf(order: Fields): string {
  const status = lower(order.status) || 'created'
  if (!['awaiting_payment', 'paid'].includes(status)) return status
  const prepared = lower(order.preparation_status)
  return (
    onItsWay[lower(order.delivery_status)] ??
    (['preparing', 'ready', 'completed'].includes(prepared) ? prepared : status)
  )
}

/** Somebody stands at the counter for it. */
export const isFetched = (order: Fields): boolean => isPickedUp(order) && standingOf(order) === 'ready'

/** How an order goes on from there. */
function wayOn(order: Fields): OrderStep | undefined {
  const status = standingOf(order)
  // A payment that failed can still be made at the counter, or at the door.
  if (['created', 'awaiting_payment', 'awaiting_proof', 'failed'].includes(status)) return 'approve'
  if (['confirmed', 'paid'].includes(status)) return 'prepare'
  if (status === 'preparing') return 'ready'
  if (status === 'ready') return travels(order) ? 'out_for_delivery' : 'complete'
  if (status === 'out_for_delivery') return 'delivered'
  return status === 'delivered' ? 'complete' : undefined
}

/** Whoever fetches an order pays before it is handed over; whoever got it owes nothing else. */
function isMoneyNext(order: Fields): boolean {
  const status = standingOf(order)
  return ['delivered', 'completed'].includes(status) || (status === 'ready' && !travels(order))
}

/** The steps from here, the usual one last. */
export function orderSteps(order: Fields): OrderStep[] {
  if (isCalledOff(order)) return []
  const charge: OrderStep[] = isOrderPaid(order) ? [] : ['charge']
  // The customer waits for a word: to call it off is the usual one, and the shop may keep it.
  if (lower(order.status) === 'cancellation_requested') return [...charge, 'approve', 'cancel']
  const on = wayOn(order)
  const way: OrderStep[] = on ? [on] : []
  const cancel: OrderStep[] = lower(order.status) === 'completed' ? [] : ['cancel']
  return [...cancel, ...(isMoneyNext(order) ? [...way, ...charge] : [...charge, ...way])]
}

/** What fills the corner; none where all that is left is to call it off. */
export function nextOrderStep(order: Fields): OrderStep | undefined {
  const step = orderSteps(order).at(-1)
  return step === 'cancel' && lower(order.status) !== 'cancellation_requested' ? undefined : step
}

const names: Record<OrderStep, string> = {
  approve: 'Aceitar pedido',
  prepare: 'Iniciar preparo',
  ready: 'Marcar pronto',
  out_for_delivery: 'Saiu para entregar',
  delivered: 'Marcar entregue',
  complete: 'Concluir',
  charge: 'Cobrar no caixa',
  cancel: 'Cancelar',
}

export function orderStepName(order: Fields, step: OrderStep): string {
  const status = lower(order.status)
  if (status === 'cancellation_requested' && step === 'approve') return 'Manter pedido'
  if (status === 'cancellation_requested' && step === 'cancel') return 'Cancelar pedido'
  if (step !== 'complete') return names[step]
  return standingOf(order) === 'delivered'
    ? 'Finalizar pedido'
    : isPickedUp(order)
      ? 'Confirmar retirada'
      : names.complete
}

/** Its customer, its money and its codes are the marketplace's. */
export const isOfMarketplace = (order: Fields): boolean =>
  ['ifood', '99food'].includes(lower(order.order_source || order.external_platform))

/** What the customer paid elsewhere than at a till, and the shop has to give back. A marketplace does that itself. */
export function paidOutside(order: Fields): MoneyOutside[] {
  const isReturned = [order.status, order.collection_status].some(word => lower(word) === 'refunded')
  if (isOfMarketplace(order) || isReturned || !isOrderPaid(order) || order.payment_collected_channel === 'caixa')
    return []
  return [{ name: wayOfPaying(order), amount: amountOf(order, ['total'], ['total_cents']) }]
}

/** "Mercado Pago" of "Pagamento online • Mercado Pago". */
function wayOfPaying({ payment_collected_method, payment_label }: Fields): string {
  const way = textOf(payment_collected_method) || textOf(payment_label).split('•').at(-1)!.trim()
  return /^pix\b/i.test(way) ? 'PIX' : way || 'pagamento online'
}
