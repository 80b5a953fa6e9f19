import { type Fields, idOf, isSet, numberOf, textOf } from '../../common/fields'
import { isRecord } from '../../common/json'
import { toCents } from '../../common/money'
import { amountOf } from '../../common/selling/order-line'
import { now } from '../frame/clock'

/** An order from outside the shop: all that its channel said, with the fields that everybody reads made sure. */
export type OnlineOrder = Fields & {
  remote_id: number
  order_number: string
  customer_name: string
  customer_phone: string
  customer_email: string
  customer_document: string
  total: number
  total_cents: number
  status: string
  approval_status: string
  preparation_status: string
  collection_status: string
  payment_method: string
  payment_detail_method: string
  payment_label: string
  fulfillment: string
  fulfillment_label: string
  delivery_status: string
  created_at: string
  remote_updated_at: string
  paid: boolean
}

/** Those in which a new order still wants somebody's attention. */
export const activeStatuses: ReadonlySet<string> = new Set([
  'created',
  'awaiting_payment',
  'awaiting_proof',
  'paid',
  'confirmed',
  'preparing',
  'ready',
])

/** Nobody waits for such an order any more, seen or not. */
export const closedStatuses = ['completed', 'cancelled', 'refunded', 'failed'] as const

/** Nobody here has looked at such an order yet, and somebody waits for it. */
export const unseenOrder = `seen_at IS NULL AND status NOT IN (${closedStatuses.map(status => `'${status}'`).join()})`

const payments = new Map([
  ['mercadopago', 'Pagamento online • Mercado Pago'],
  ['manual_pix', 'Pix por chave'],
  ['cash_on_delivery', 'Pagamento na entrega'],
  ['pay_at_store', 'Pagamento na retirada'],
  ['whatsapp', 'Pagamento a confirmar'],
])

const paymentDetails = new Map([
  ['cash', 'Dinheiro'],
  ['pix', 'Pix'],
  ['debit_card', 'Cartão de débito'],
  ['credit_card', 'Cartão de crédito'],
])

const fulfillments = new Map([
  ['pickup', 'Retirada na loja'],
  ['delivery', 'Entrega / motoboy'],
  ['table', 'Mesa / comanda'],
  ['in_store', 'Balcão'],
  ['appointment', 'Agendamento'],
])

/** A record where a word is meant would be stored as "[object Object]". */
const wordOf = (value: unknown): string => (typeof value === 'object' ? '' : textOf(value))

export function paymentLabel(copy: Fields): string {
  const known = wordOf(copy.payment_label)
  if (known) return known
  const method = wordOf(copy.payment_method)
  const base = payments.get(method) ?? (method || 'Não informado')
  const detail = paymentDetails.get(wordOf(copy.payment_detail_method))
  return detail ? `${base} • ${detail}` : base
}

const fulfillmentLabel = (copy: Fields): string => fulfillments.get(wordOf(copy.fulfillment)) ?? 'Pedido online'

const isPaid = (copy: Fields): boolean =>
  isSet(copy.paid) || copy.collection_status === 'paid' || copy.status === 'paid' || wordOf(copy.paid_at) !== ''

const isThere = (value: unknown): boolean => value !== undefined && value !== null && value !== ''

/** The cloud's answer about one order holds it by itself or under a name. */
export const orderIn = (answer: Fields): Fields => (isRecord(answer.order) ? answer.order : answer)

/** 0 for none. A number that the database can't take would stop the orders behind it. */
export const orderIdOf = ({ id, remote_id, order_id }: Fields): number =>
  [id, remote_id, order_id].map(idOf).find(number => number && Number.isSafeInteger(number)) ?? 0

/** One cloud copy as it is listed, counted and announced. Without an id, `remote_id` is 0. */
export function normalizeOrder(given: unknown): OnlineOrder {
  const copy: Fields = isRecord(given) ? given : {}
  const remote_id = orderIdOf(copy)
  const paid = isPaid(copy)
  const created = wordOf(copy.created_at)
  const total = amountOf(copy, ['total'], ['total_cents'])
  return {
    ...copy,
    remote_id,
    order_number: wordOf(copy.order_number) || `WEB-${remote_id}`,
    customer_name: wordOf(copy.customer_name) || 'Cliente online',
    customer_phone: wordOf(copy.customer_phone),
    customer_email: wordOf(copy.customer_email),
    customer_document: wordOf(copy.customer_document),
    total,
    total_cents: isThere(copy.total_cents) ? Math.round(numberOf(copy.total_cents)) : toCents(total),
    status: wordOf(copy.status) || 'created',
    approval_status: wordOf(copy.approval_status) || 'pending',
    preparation_status: wordOf(copy.preparation_status) || 'pending',
    collection_status: wordOf(copy.collection_status) || (paid ? 'paid' : 'pending'),
    payment_method: wordOf(copy.payment_method),
    payment_detail_method: wordOf(copy.payment_detail_method),
    payment_label: paymentLabel(copy),
    fulfillment: wordOf(copy.fulfillment),
    fulfillment_label: wordOf(copy.fulfillment_label) || fulfillmentLabel(copy),
    delivery_status: wordOf(copy.delivery_status),
    created_at: created || now(),
    remote_updated_at: wordOf(copy.updated_at) || wordOf(copy.remote_updated_at) || created || now(),
    paid,
  }
}
