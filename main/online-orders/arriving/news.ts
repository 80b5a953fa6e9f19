import { type Fields, idOf, textOf } from '../../../common/fields'
import { isRecord } from '../../../common/json'
import { now } from '../../frame/clock'
import { createCompanyGate } from '../../frame/company-gate'
import { push } from '../../frame/push'
import { getSetting, setSetting } from '../../frame/settings'
import { isAhead } from '../../server/ahead'
import { serverRequest } from '../../server/request'
import { type CachedOrders, cacheInTurns } from '../inbox'
import { orderIdOf } from '../order'
import { sendOrderNews } from '../outbox/background'
import { keepPaid } from '../till/keep-paid'
import { ordersArrived, untoldOrders } from './arrival'

export type News = { answer: Fields; count: number; newOrders: number }

const oneAtATime = createCompanyGate()

/** Asks for orders that came or changed since the last time. Who asks meanwhile shares the question. */
export const askForNews = (): Promise<News> => oneAtATime(readNews)

async function readNews(): Promise<News> {
  const updatedAfter = getSetting('online_orders_live_updated_at')
  const query = new URLSearchParams({
    lastId: String(idOf(getSetting('online_orders_live_last_id'))),
    ...(updatedAfter && { updatedAfter }),
  })
  return takeNews(
    await serverRequest(`/api/storefront/orders/live?${query}`, { timeout: 12_000, retries: 0, cacheTtl: 0 }),
  )
}

/** The same for the newest of a list. */
export async function takeNews(answer: Fields): Promise<News> {
  const rows = [answer.rows, answer].find(Array.isArray) as unknown[] | undefined
  const { count, fresh } = await takeOrders(rows)
  // Also where somebody who looked at an order has heard before of how it stands: each change comes here once.
  if (rows && keepPaid(rows.filter(isRecord))) sendOrderNews()
  // Only now, and only by what came: what a stop in the middle or half an answer left out is asked for again.
  if (rows) keepCursors(answer, rows)
  return { answer, count, newOrders: fresh.length }
}

/** Stores what the cloud says of some orders, tells of the new ones and lets every screen read them. */
export async function takeOrders(rows: unknown): Promise<CachedOrders> {
  const cached = await cacheInTurns(rows)
  ordersArrived(untoldOrders())
  if (cached.changed) push('online-orders:updated', { id: 0, at: now() })
  return cached
}

/** The cloud's own numbers and times: this computer's clock is another one. */
function keepCursors(answer: Fields, rows: readonly unknown[]): void {
  const orders = rows.filter(isRecord)
  const before = idOf(getSetting('online_orders_live_last_id'))
  const lastId = Math.max(before, orderIdOf({ id: answer.latestId }), ...orders.map(orderIdOf))
  if (lastId) setSetting('online_orders_live_last_id', lastId)
  const latest = textOf(answer.latestUpdatedAt) || textOf(answer.latest_updated_at)
  const updatedAt = isAhead(latest) ? latestOf(orders) : latest
  if (updatedAt) setSetting('online_orders_live_updated_at', updatedAt)
}

const latestOf = (orders: readonly Fields[]): string | undefined =>
  [getSetting('online_orders_live_updated_at'), ...orders.map(({ updated_at }) => textOf(updated_at))]
    .filter(time => Date.parse(time) && !isAhead(time))
    .sort()
    .at(-1)
