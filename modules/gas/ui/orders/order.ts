import { timeText } from '../../../../ui/delivery/orders/order'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { formatShortDate, formatTime, localIsoDate } from '../../../../ui/shell/words/dates'
import { formatPhone, formatQuantity3 } from '../../../../ui/shell/words/formats'
import { onShopClock } from '../../../../ui/shell/words/shop-clock'
import { orderStates } from '../../common/states'
import type { DeliveryCustomer, DeliveryItem, DeliveryMethod, DeliveryOrderDetail } from '../../main/records'

/* One order, as it is told on the screen. */

export type Order = DeliveryOrderDetail

export const reaisOf = (cents: number): string => moneyText(cents / 100)

export const statusOf = ({ status }: Pick<Order, 'status'>): string => orderStates[status] ?? status

export const isOpen = ({ status }: Order): boolean => status === 'waiting' || status === 'in_transit'
export const isPaid = (order: Order): boolean => order.sale_id !== null || order.payment_state === 'paid'
/** What the driver has to bring back. */
export const dueOf = (order: Order): number => (isPaid(order) || !isOpen(order) ? 0 : order.total_cents)
/** What the driver takes along to give change. */
export const changeOf = (order: Order): number =>
  dueOf(order) ? Math.max(0, order.change_for_cents - dueOf(order)) : 0

/** How it was agreed to be paid; what the shop no longer takes gives way to what a list without it shows. */
export const methodCodeOf = ({ method_code }: Order, methods: readonly DeliveryMethod[]): string =>
  (methods.find(({ code }) => code === method_code) ?? methods[0])?.code ?? method_code

/** Wanted later: it waits for its hour, and not for the shop. */
export const isPlanned = ({ status, scheduled_at }: Order, now: number): boolean =>
  status === 'waiting' && Date.parse(scheduled_at) > now

/** How long somebody has waited or a driver is away; of what is planned or over, when. */
export function timeOf(order: Order, now: number): string {
  const { status, scheduled_at, created_at, dispatched_at, delivered_at, cancelled_at } = order
  if (isPlanned(order, now)) {
    const day = localIsoDate(onShopClock(scheduled_at))
    return day === localIsoDate(onShopClock(now)) ? formatTime(scheduled_at) : formatShortDate(day)
  }
  const since = { waiting: scheduled_at, in_transit: dispatched_at, delivered: delivered_at, cancelled: cancelled_at }
  return timeText({ status, created_at: since[status] || created_at }, onShopClock(now))
}

export const nameOf = ({ name, variant_name }: Pick<DeliveryItem, 'name' | 'variant_name'>): string =>
  variant_name ? `${name} · ${variant_name}` : name

export const goodsOf = (items: readonly DeliveryItem[], between = ' / '): string =>
  items.map(item => `${formatQuantity3(item.quantity)} × ${nameOf(item)}`).join(between)

/** What a driver has to load for several orders, each thing once. */
export function loadOf(orders: readonly Order[]): string {
  const pieces = new Map<string, number>()
  for (const item of orders.flatMap(({ items }) => items))
    pieces.set(nameOf(item), (pieces.get(nameOf(item)) ?? 0) + item.quantity)
  return [...pieces].map(([name, quantity]) => `${formatQuantity3(quantity)} × ${name}`).join(' • ')
}

type Address = Partial<Record<keyof DeliveryCustomer, unknown>>

const joined = (between: string, ...parts: unknown[]) => parts.filter(Boolean).join(between)

/** The door, and the part of the town that it is in. */
export const doorOf = ({ address, number, complement }: Address): string =>
  joined(' · ', joined(', ', address, number), complement)
export const townOf = ({ neighborhood, city, state, zip_code }: Address): string =>
  joined(' · ', neighborhood, joined(' / ', city, state), zip_code && `CEP ${zip_code}`)
export const addressOf = (address: Address): string => joined(' · ', doorOf(address), townOf(address))

export const phoneOf = ({ phone }: Pick<DeliveryCustomer, 'phone'>): string => (phone ? formatPhone(phone) : '')

/** Who drives, with what. */
export const driverText = (driver: { name: string; vehicle: string; plate: string }): string =>
  joined(' · ', driver.name, driver.vehicle, driver.plate)

/** One was read later than the other: the screen shows that. */
export const newest = <Versioned extends { version: number }>(
  one: Versioned | undefined,
  other: Versioned | undefined,
): Versioned | undefined => (one && other ? (one.version > other.version ? one : other) : (one ?? other))
