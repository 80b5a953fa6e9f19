import { type Fields, idOf, textOf } from '../../../../common/fields'
import { isRecord } from '../../../../common/json'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { labelOf } from '../../../shell/words/labels'
import { onlineOrderStatusLabels } from '../../../shell/words/orders/labels'

/* What an online order goes through. What one can do at each point says `orderSteps`. */

/** The order as it stands after a change; older clouds answer the order itself. */
export type OrderAnswer = { detail?: unknown; order?: unknown; [field: string]: unknown }

type Change = { /** What the screen shows at once. */ patch: Fields; done: string }

const accepted = { approval_status: 'accepted' }

/** The changes that this computer makes by itself; the cloud hears of them later. */
export const orderActions = {
  approve: {
    patch: { status: 'confirmed', ...accepted },
    done: 'Pedido aceito na hora. Sincronizando com o Cloud.',
  },
  reject: {
    patch: { status: 'rejected', approval_status: 'rejected' },
    done: 'Pedido não aceito. O cliente receberá o motivo.',
  },
  mark_pending: {
    patch: { status: 'awaiting_payment', payment_status: 'pending', collection_status: 'pending' },
    done: 'Pagamento marcado como pendente.',
  },
  prepare: {
    patch: { status: 'preparing', ...accepted, preparation_status: 'preparing' },
    done: 'Pedido enviado para preparo.',
  },
  ready: { patch: { status: 'ready', preparation_status: 'ready' }, done: 'Pedido marcado como pronto.' },
  out_for_delivery: {
    patch: { status: 'out_for_delivery', ...accepted, preparation_status: 'completed' },
    done: 'Pedido saiu para entrega.',
  },
  delivered: {
    patch: { status: 'delivered', ...accepted, preparation_status: 'completed' },
    done: 'Pedido marcado como entregue.',
  },
  complete: { patch: { status: 'completed', preparation_status: 'completed' }, done: 'Pedido concluído.' },
  cancel: { patch: { status: 'cancelled' }, done: 'Pedido cancelado.' },
} satisfies Record<string, Change>

export type OrderAction = keyof typeof orderActions

const chosenStatuses = [
  'created',
  'awaiting_payment',
  'paid',
  'confirmed',
  'rejected',
  'preparing',
  'ready',
  'out_for_delivery',
  'delivered',
  'completed',
  'cancellation_requested',
  'cancelled',
] as const

/**
 * What one may choose, and how the order stands. That it is paid is no choice: the till sees to it, and while a payment
 * holds it, it waits for none.
 */
export function orderChoices(now: string, isPaymentHeld = false): [status: string, label: string][] {
  const statuses = chosenStatuses.filter(status => status === now || !isPaymentHeld || status !== 'awaiting_payment')
  const shown = (statuses as readonly string[]).includes(now) ? statuses : [now, ...statuses]
  return shown.map(status => [
    status,
    status === 'paid' && now !== 'paid' ? 'Cobrar no caixa' : (labelOf(onlineOrderStatusLabels, status) ?? status),
  ])
}

const actionOfStatus: Record<string, OrderAction> = {
  awaiting_payment: 'mark_pending',
  confirmed: 'approve',
  rejected: 'reject',
  preparing: 'prepare',
  ready: 'ready',
  out_for_delivery: 'out_for_delivery',
  delivered: 'delivered',
  completed: 'complete',
  cancelled: 'cancel',
}

/** What leads to a status: an action, the till, or, for the few others, nothing but its name. */
export const wayTo = (status: string): OrderAction | 'charge' | undefined =>
  status === 'paid' ? 'charge' : actionOfStatus[status]

/** By what the site knows the order. */
export const orderNumberOf = ({ sale, order = {} }: Pick<SaleDetailAnswer, 'sale' | 'order'>): number =>
  [(sale as Fields).remote_id, order.id, order.remote_id, textOf(sale.id).replace(/^online:/, '')]
    .map(idOf)
    .find(Boolean) ?? 0

/** The order itself, as other screens know it. */
export const orderOf = (details: Pick<SaleDetailAnswer, 'sale' | 'order'>): Fields => ({
  ...details.order,
  ...details.sale,
  id: orderNumberOf(details),
})

/** The order as an answer has it, if it says. */
export function detailIn(answer: OrderAnswer): Partial<SaleDetailAnswer> | undefined {
  const found = [answer.detail, answer.order, answer].find(isRecord)
  return found && isRecord(found.sale) ? (found as Partial<SaleDetailAnswer>) : undefined
}
