import { type Fields, idOf, isSet, listOf, numberOf, positive, textOf } from '../../../common/fields'
import { recordOf, storedList } from '../../../common/json'
import { largestAmount, roundCurrency } from '../../../common/money'
import { itemsSubtotal, lineTotal } from '../../../common/pricing/totals'
import { shortText } from './values'

/** In the order in which a vehicle goes through them; the first six have a column on the board. */
export const ORDER_STATUSES = {
  checkin: 'Check-in',
  diagnosis: 'Diagnóstico',
  awaiting_approval: 'Aguardando aprovação',
  approved: 'Aprovado',
  in_progress: 'Em execução',
  finished: 'Finalizado',
  delivered: 'Entregue',
  cancelled: 'Cancelado',
} as const

export const boardStatuses = [
  'checkin',
  'diagnosis',
  'awaiting_approval',
  'approved',
  'in_progress',
  'finished',
] as const

export const WARRANTY_STATUSES = {
  opened: 'Aberta',
  inspection: 'Em inspeção',
  sent_supplier: 'Enviada ao fornecedor',
  approved: 'Aprovada',
  rejected: 'Recusada',
  closed: 'Encerrada',
} as const

const textIn = (names: Readonly<Record<string, string>>) => (status: string) =>
  Object.hasOwn(names, status) ? names[status]! : status

export const orderStatusText = textIn(ORDER_STATUSES)
export const warrantyStatusText = textIn(WARRANTY_STATUSES)

export type OrderItem = {
  productId: number | null
  type: 'part' | 'service'
  description: string
  quantity: number
  unitPrice: number
  cost: number
  mechanicId: number | null
}

/** Not given, it is one; nothing is done or sold less than a thousandth of. */
export const itemQuantity = (quantity: unknown): number => Math.max(0.001, numberOf(quantity) || 1)

const orderItem = (item: Fields): OrderItem => ({
  productId: idOf(item.productId ?? item.product_id) || null,
  type: item.type === 'service' ? 'service' : 'part',
  description: shortText(item.description || item.name, 300),
  quantity: itemQuantity(item.quantity),
  unitPrice: positive(item.unitPrice ?? item.unit_price),
  cost: positive(item.cost),
  mechanicId: idOf(item.mechanicId ?? item.mechanic_id) || null,
})

/** Parts and work as an order keeps them: without those that nobody has named. */
export const orderItems = (items: unknown): OrderItem[] =>
  listOf(items)
    .map(orderItem)
    .filter(({ description }) => description)

export const orderLineTotal = ({ unitPrice, quantity }: OrderItem): number => lineTotal(unitPrice, quantity)

/** What an order comes to, while it is typed, as it is stored and on paper. */
export function orderTotals(items: readonly OrderItem[], discount: unknown) {
  const subtotal = itemsSubtotal(items.map(({ unitPrice, quantity }) => ({ price: unitPrice, quantity })))
  const off = Math.min(subtotal, roundCurrency(positive(discount)))
  return { subtotal, discount: off, total: roundCurrency(subtotal - off) }
}

const isSound = (value: unknown) => numberOf(value) >= 0 && numberOf(value) <= largestAmount

/** Whether somebody can have meant these figures. */
export const isSoundItem = (item: Fields): boolean =>
  [item.quantity, item.unitPrice ?? item.unit_price, item.cost].every(isSound) &&
  orderLineTotal(orderItem(item)) <= largestAmount

export type ChecklistEntry = { label: string; checked: boolean }

export const checklistOf = (stored: unknown): ChecklistEntry[] =>
  storedList(stored)
    .map(entry => {
      const { label, name, checked, ok } = recordOf(entry)
      return { label: textOf(typeof entry === 'string' ? entry : label || name), checked: isSet(checked) || isSet(ok) }
    })
    .filter(({ label }) => label)
