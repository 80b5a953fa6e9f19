/*
 * Walks through the cloud's list of orders page by page and stores each page in the inbox before
 * asking for the next. The time of the last complete walk is kept in a setting, and while it is
 * recent only a forced call reads again. A walk that fails on the way leaves that time as it was,
 * though the pages before it are stored.
 */
import { isWithin } from '../../../common/dates'
import { idOf } from '../../../common/fields'
import { now } from '../../frame/clock'
import { createCompanyGate } from '../../frame/company-gate'
import { getSetting, setSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import { cacheInTurns } from '../inbox'
import { hasStore, type WithoutStore, withoutStore } from '../store'

type OrderHistory = { ok: true; total: number; cached: number; pages: number } | { ok: true; cached: true }

const restMs = 30 * 60_000
const mostPages = 1000
const pageSize = 100

const oneAtATime = createCompanyGate()

/** Fills the inbox with every order that the cloud has. What it finds is stored; nobody is told of it. */
export async function syncOnlineOrderHistory({ force = false } = {}): Promise<OrderHistory | WithoutStore> {
  if (!hasStore()) return withoutStore
  // `force` skips the rest time, not the gate.
  return oneAtATime<OrderHistory>(() => (force || !isRecent() ? readHistory() : { ok: true, cached: true }))
}

const isRecent = (): boolean => isWithin(Date.parse(getSetting('online_orders_history_synced_at')), restMs)

async function readHistory(): Promise<OrderHistory> {
  const context = tenantRequestContext()
  let total = 0
  let cached = 0
  let pages = 1
  for (let page = 1; page <= pages; page++) {
    const answer = await serverRequest(`/api/storefront/orders?page=${page}&pageSize=${pageSize}`, {
      timeout: 18_000,
      retries: 0,
      cacheTtl: 0,
    })
    if (!Array.isArray(answer.rows)) throw new Error('O Cloud devolveu um histórico de pedidos incompleto.')
    const { count } = await cacheInTurns(answer.rows)
    cached += count
    total = idOf(answer.total) || total || count
    // Each answer sets the end anew: 3 on the first page leads to two more requests, 5000 is cut
    // to 1000, and 0 becomes 1, which ends the loop.
    pages = Math.min(mostPages, Math.max(1, idOf(answer.pages)))
  }
  // Must stay before the setting: if this throws, the walk isn't noted as done.
  assertTenantRequestContext(context)
  setSetting('online_orders_history_synced_at', now())
  return { ok: true, total, cached, pages }
}
