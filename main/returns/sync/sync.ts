import { type Fields, positive } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { ensureSharedCatalogKeys } from '../../catalog/keys/product-binding'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { deviceFingerprint, getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { missingRoute, saysSomething } from '../../server/answer'
import { type CloudRecord, serverRequest } from '../../server/request'
import type { ProductReturnEvent } from '../records'
import { productReturnOutboxEnvelope, type SentEvent } from './events'
import { applyProductReturnSyncConfirmations, noteOutcomes } from './outcomes'
import { importProductReturnCloudSnapshot } from './snapshot/import'

const mostEvents = 200
const mostPages = 10
const limit = 500
const patience = { timeout: 60_000, retries: 1 }

export type ReturnsSync =
  | { ok: false; skipped: true; reason: string; pending?: number }
  | {
      ok: true
      sent: number
      confirmed: number
      rejected: number
      cursor: number
      currentRevision: number
      pages: number
      hasMore: boolean
      totalMaterialized: number
      pending: number
    }

/** Returns and containers that the cloud has not confirmed yet. */
export const pendingReturns = (): number =>
  statement<{ count: number }>(
    state.db,
    "SELECT count(*) AS count FROM product_return_outbox WHERE status IN ('pending', 'failed')",
  ).get()!.count

/**
 * Tells the cloud of the returns made here and takes in those of the other computers. One run at a time. An event whose
 * answer was lost goes again under its own name, and the cloud counts it once. What `whenConfirmed` writes is stored
 * together with the confirmation.
 */
export async function syncProductReturns(whenConfirmed: () => void): Promise<ReturnsSync> {
  if (!getSetting('auth_token')) return { ok: false, skipped: true, reason: 'not_authenticated' }
  const context = tenantRequestContext()
  // By these the other computers' returns name the products.
  await ensureSharedCatalogKeys()
  const waiting = ['pending', 'failed'].flatMap(eventsOf).slice(0, mostEvents)
  const { rows, events } = readable(waiting)
  const answer = await send(events).catch(error => {
    if (missingRoute(error)) return null
    // The company may be another one by now.
    if (!tenantContextChanged(context))
      setSetting('returns_last_sync_error', messageOf(error) || 'Falha na sincronização de devoluções.')
    throw error
  })
  assertTenantRequestContext(context)
  if (!answer) return { ok: false, skipped: true, reason: 'cloud_update_required', pending: waiting.length }

  // First of all: whatever is wrong with the page, these events have arrived.
  const outcome = applyProductReturnSyncConfirmations(rows, answer, now(), whenConfirmed)
  let page = importProductReturnCloudSnapshot(recordOf(answer.snapshot))
  let pages = 1
  let currentRevision = page.currentRevision
  let totalMaterialized = page.obligationsInserted + page.returnsInserted
  while (page.hasMore && pages < mostPages) {
    const since = page.nextSince
    const query = new URLSearchParams({ fingerprint: deviceFingerprint(), since: `${since}`, limit: `${limit}` })
    const next = await serverRequest(`/api/returns/snapshot?${query}`, { ...patience, cacheTtl: 0 })
    assertTenantRequestContext(context)
    page = importProductReturnCloudSnapshot(next)
    if (page.hasMore && page.nextSince <= since)
      throw new Error('O cursor de devoluções não avançou durante a paginação do Cloud.')
    currentRevision = Math.max(currentRevision, page.currentRevision)
    totalMaterialized += page.obligationsInserted + page.returnsInserted
    pages++
  }
  setSetting('returns_last_sync_at', now())
  setSetting('returns_last_sync_error', '')
  return {
    ok: true,
    sent: events.length,
    ...outcome,
    cursor: page.nextSince,
    currentRevision,
    pages,
    hasMore: page.hasMore,
    totalMaterialized,
    pending: pendingReturns(),
  }
}

/** What the cloud refused waits behind what it has not seen yet. */
const eventsOf = (status: string): ProductReturnEvent[] =>
  statement<ProductReturnEvent>(
    state.db,
    `SELECT * FROM product_return_outbox WHERE status = ? ORDER BY id LIMIT ${mostEvents}`,
  ).all(status)

/** One that nobody can read holds up none of the others. */
function readable(waiting: readonly ProductReturnEvent[]): { rows: ProductReturnEvent[]; events: SentEvent[] } {
  const rows: ProductReturnEvent[] = []
  const events: SentEvent[] = []
  for (const row of waiting) {
    try {
      events.push(productReturnOutboxEnvelope(row))
      rows.push(row)
    } catch (error) {
      noteOutcomes([row], now(), () => ({ status: 'failed', error: messageOf(error) }))
    }
  }
  return { rows, events }
}

async function send(events: readonly SentEvent[]): Promise<CloudRecord> {
  const since = positive(getSetting('returns_cloud_revision'))
  const body = { fingerprint: deviceFingerprint(), events, since, limit } satisfies Fields
  const answer = await serverRequest('/api/returns/sync', { method: 'POST', body, ...patience })
  if (!saysSomething(answer)) throw new Error('Falha na sincronização de devoluções.')
  return answer
}
