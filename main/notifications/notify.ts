import { randomBytes } from 'node:crypto'
import { now } from '../frame/clock'
import { push } from '../frame/push'
import { getSetting } from '../frame/settings'
import { notifyOnDesktop } from './on-desktop'

const categories = {
  order: 'notification_orders_enabled',
  reminder: 'notification_reminders_enabled',
  payable: 'notification_payable_enabled',
  receivable: 'notification_receivable_enabled',
  stock: 'notification_stock_enabled',
  failure: 'notification_failures_enabled',
} as const
export type NotificationCategory = keyof typeof categories

/** On until the shop switches it off. */
export const notificationCategoryEnabled = (category: NotificationCategory): boolean =>
  getSetting(categories[category], '1') !== '0'

type Notice = {
  /** Of what `notifications:important` lists under the same id: the page then shows the two as one. */
  id?: string
  title?: string
  body: string
  route?: string
  type?: string
  category?: NotificationCategory
  onClick?(): void
}

const categoryOf = (type: string): NotificationCategory =>
  Object.hasOwn(categories, type) ? (type as NotificationCategory) : type === 'error' ? 'failure' : 'order'

/** Tells whoever is at this computer, in the program and on the desktop; null when the shop switched such notices off. */
export function emitPdvNotification({ title = 'QuorvoOnline', body, route = '', type = 'info', ...more }: Notice) {
  const category = more.category ?? categoryOf(type)
  if (!notificationCategoryEnabled(category)) return null
  const notice = {
    id: more.id ?? `live-${category}-${Date.now()}-${randomBytes(4).toString('hex')}`,
    title,
    message: body,
    body,
    route,
    type,
    category,
    createdAt: now(),
  }
  push('notification:center', notice)
  notifyOnDesktop({ title, body, route, onClick: more.onClick })
  return notice
}
