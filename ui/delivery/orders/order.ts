import { type Fields, idOf, numberOf, textOf } from '../../../common/fields'
import type { NoticeType } from '../../shell/kit/notices/Notice'
import { formatShortDate, formatTime, localIsoDate } from '../../shell/words/dates'
import { labelOf } from '../../shell/words/labels'
import { centreOrderStatusLabels } from '../../shell/words/orders/labels'
import { onShopClock } from '../../shell/words/shop-clock'

/* One order of any channel, as it is listed. */

const statusOf = (order: Fields): string => textOf(order.status)

export const statusLabel = (order: Fields): string =>
  labelOf(centreOrderStatusLabels, statusOf(order)) ?? statusOf(order)

export const customerOf = (order: Fields): string => textOf(order.customer_name) || 'Cliente'

const ways: Record<string, string> = { delivery: 'Entrega', pickup: 'Retirada' }

export const wayOf = (order: Fields): string => {
  const way = textOf(order.fulfillment)
  return labelOf(ways, way) ?? (way || 'Pedido')
}

export const totalOf = (order: Fields): number => numberOf(order.total_cents) / 100

export const placedAt = (order: Fields): Date => onShopClock(textOf(order.created_at))

const finished = ['delivered', 'completed', 'cancelled', 'refunded', 'failed', 'rejected']
export const isFinished = (order: Fields): boolean => finished.includes(statusOf(order))

/** What somebody in the shop has to do something about; undefined while others are at it. */
export function waitsForShop(order: Fields): NoticeType | undefined {
  const status = statusOf(order)
  if (status === 'cancellation_requested') return 'error'
  const isLeft = status === 'ready' && order.fulfillment === 'delivery' && !idOf(order.driver_id)
  return isLeft || ['created', 'paid', 'awaiting_proof'].includes(status) ? 'warning' : undefined
}

const underWay = ['out_for_delivery', 'ready', 'preparing', 'confirmed', 'awaiting_payment']

/** Those that wait for the shop come first, then those under way, each time the longest waiting one; what is over, last. */
export function inTurn(orders: readonly Fields[]): Fields[] {
  const rank = (order: Fields) => {
    if (waitsForShop(order)) return -underWay.length - 1
    return isFinished(order) ? 1 : -underWay.indexOf(statusOf(order))
  }
  const at = (order: Fields) => placedAt(order).getTime() || 0
  return [...orders].sort(
    (one, other) => rank(one) - rank(other) || (isFinished(one) ? at(other) - at(one) : at(one) - at(other)),
  )
}

/** How long somebody has waited; of what is over, when it was placed. */
export function timeText(order: Fields, now: Date): string {
  const at = placedAt(order)
  if (Number.isNaN(at.getTime())) return ''
  const minutes = Math.floor((now.getTime() - at.getTime()) / 60_000)
  const day = localIsoDate(at)
  // An evening goes on after midnight.
  if (day !== localIsoDate(now) && minutes >= 12 * 60) return formatShortDate(day)
  if (isFinished(order)) return formatTime(order.created_at)
  if (minutes < 1) return 'agora'
  return minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)} h ${minutes % 60} min`
}

const partsOf = (order: Fields, ...parts: string[]): string =>
  parts
    .map(part => textOf(order[`shipping_${part}`]))
    .filter(Boolean)
    .join(' • ')

/** The door, and the part of the town that it is in. */
export const addressOf = (order: Fields) => ({
  door: partsOf(order, 'address', 'street', 'number', 'complement'),
  town: partsOf(order, 'neighborhood', 'city', 'state', 'zip'),
})
