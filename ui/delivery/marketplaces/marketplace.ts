import { type Fields, idOf, numberOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import type { NoticeType } from '../../shell/kit/notices/Notice'
import { labelOf } from '../../shell/words/labels'
import { deliveryStatusLabels, platformNames } from '../../shell/words/orders/labels'

/* iFood and 99Food, and one of their orders as the marketplace itself tells of it. */

export type Provider = keyof typeof platformNames
export const providers = Object.keys(platformNames) as Provider[]
export const isProvider = (name: unknown): name is Provider => Object.hasOwn(platformNames, textOf(name))

export const isLinked = (shop: unknown): boolean => {
  const { configured, bound } = recordOf(shop)
  return !!configured && !!bound
}

export const statusOf = (order: Fields): string => textOf(order.status)
export const statusLabel = (order: Fields): string => labelOf(deliveryStatusLabels, statusOf(order)) ?? statusOf(order)
export const statusType = (order: Fields): NoticeType | undefined =>
  statusOf(order) === 'created' ? 'warning' : undefined

/** Whose courier brings it. */
export const isBroughtByShop = ({ deliveryBy }: Fields): boolean => deliveryBy === 'MERCHANT'

export const numberLabel = ({ isTest, number }: Fields): string => `${isTest ? 'TESTE • ' : ''}#${plainNumber(number)}`
const plainNumber = (number: unknown) => textOf(number).replace(/^#/, '')

/** Who wants how much of the money, in reais. */
export function moneyOf(order: Fields) {
  const [total, prepaid, toCollect, fromCourier] = [
    ...[order.totalCents, order.prepaidCents, order.collectCents, order.courierCollectCents],
  ].map(cents => numberOf(cents) / 100) as [number, number, number, number]
  return { total, prepaid, toCollect, fromCourier, paidInChannel: !!order.paidInChannel }
}

/** An order that somebody looks for: as the marketplace tells of it, or the little that the list of all channels knows. */
export type SoughtOrder = Fields & { provider: Provider; page: number }

/** The marketplace's side of an order from the list of all channels; undefined for one of another channel. */
export function soughtOf(row: Fields | undefined): SoughtOrder | undefined {
  const provider = row?.order_source || row?.external_platform
  if (!row || !isProvider(provider)) return undefined
  return { provider, page: 1, number: row.order_number, totalCents: row.total_cents, customer: row.customer_name }
}

/** The two lists count their rows each for itself, and numbers come again: number and total together are one order. */
export const isSame = (one: Fields, other: Fields): boolean =>
  one.id !== undefined && other.id !== undefined
    ? idOf(one.id) === idOf(other.id)
    : plainNumber(one.number) === plainNumber(other.number) && numberOf(one.totalCents) === numberOf(other.totalCents)

export type Step = 'accept' | 'prepare' | 'ready' | 'dispatch' | 'own-courier'

export const stepNames: Record<Step, string> = {
  accept: 'Aceitar pedido',
  prepare: 'Iniciar preparo',
  ready: 'Pedido pronto',
  dispatch: 'Saiu para entrega',
  'own-courier': 'Saiu para entrega',
}

/** What the shop can tell the marketplace about its order now, the usual next step first. */
export function stepsOf(order: Fields): Step[] {
  const status = statusOf(order)
  const isIfood = order.provider === 'ifood'
  const underWay = status === 'confirmed' || status === 'preparing'
  if (status === 'created') return ['accept']
  if (!underWay && status !== 'ready') return []
  const steps: Step[] = []
  if (isIfood && status === 'confirmed') steps.push('prepare')
  if (underWay) steps.push('ready')
  if (isBroughtByShop(order)) {
    if (!isIfood) steps.push('own-courier')
    else if (!underWay) steps.push('dispatch')
  }
  return steps
}

/** Nothing more can be asked of the marketplace. */
export const isOver = (order: Fields): boolean => ['cancelled', 'completed'].includes(statusOf(order))

/** "2 × Bacon": what was chosen with a dish. */
export const optionText = ({ quantity, amount, name }: Fields): string =>
  `${numberOf(quantity ?? amount ?? 1)} × ${textOf(name)}`
