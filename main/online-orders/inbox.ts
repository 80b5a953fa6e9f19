import { type Fields, idOf, textOf } from '../../common/fields'
import { isRecord, storedRecord } from '../../common/json'
import { deviceRoleState } from '../computer/role'
import type { onlineOrderInbox } from '../database/schema/storefront'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { inTurns, withCheck } from '../frame/turns'
import { handNotesToOrder } from '../kitchen/ordered'
import { isPaidInVain, tellMoneyBack } from './money-back'
import { activeStatuses, closedStatuses, normalizeOrder, type OnlineOrder } from './order'
import { asCloudSays, waitingSteps, withSteps } from './outbox/waiting-steps'
import { isPacked, packedOrder } from './packed'

export type InboxRow = RowOf<typeof onlineOrderInbox>

export type CachedOrders = {
  /** Those that this computer did not have yet and that somebody waits for. */
  fresh: OnlineOrder[]
  /** All that were given, usable or not. */
  count: number
  /** How many differ from what was stored. */
  changed: number
}

export const inboxRow = (id: number): InboxRow | undefined =>
  statement<InboxRow>(state.db, 'SELECT * FROM online_order_inbox WHERE remote_id = ?').get(id)

/** What follows a new copy. What happened to an order at this computer stays: who saw it, and who was told. */
const copied = [
  ...['order_number', 'customer_name', 'customer_phone', 'customer_email', 'customer_document', 'total', 'total_cents'],
  ...['status', 'approval_status', 'preparation_status', 'collection_status', 'payment_method'],
  ...['payment_detail_method', 'payment_label', 'fulfillment', 'fulfillment_label', 'delivery_status', 'created_at'],
  ...['remote_updated_at', 'order_json', 'cached_at'],
]
const columns = ['remote_id', 'announced_at', ...copied]
const write = `INSERT INTO online_order_inbox (${columns.join()}) VALUES (${columns.map(name => `@${name}`).join()})
  ON CONFLICT (remote_id) DO UPDATE SET ${copied.map(name => `${name} = excluded.${name}`).join()}`

/** Stores what the cloud says of some orders; what is stored already is not written again. All of them or none. */
export function cacheOnlineOrders(copies: unknown): CachedOrders {
  const cached: CachedOrders = { fresh: [], count: 0, changed: 0 }
  if (!Array.isArray(copies)) return cached
  cached.count = copies.length
  const paidInVain: OnlineOrder[] = []
  const isNews = newsRule()
  const forgotten = idOf(getSetting('online_orders_forgotten_id'))
  const told = idOf(getSetting('online_orders_told_id'))
  state.db
    .transaction(() => {
      for (const copy of copies.filter(isRecord)) {
        const { remote_id, status } = normalizeOrder(copy)
        if (!remote_id || (remote_id <= forgotten && isOver(status))) continue
        const before = statement<Pick<InboxRow, 'order_json'>>(
          state.db,
          'SELECT order_json FROM online_order_inbox WHERE remote_id = ?',
        ).get(remote_id)
        // A step that was taken here holds until the cloud has heard of it, whatever its copies say meanwhile.
        const said = { ...asCloudSays(storedRecord(before?.order_json)), ...copy }
        const merged = withSteps(said, waitingSteps(remote_id))
        const order_json = JSON.stringify(merged)
        if (before?.order_json === order_json) continue
        const order = { ...normalizeOrder(merged), remote_id }
        const announced_at = !isNews(order) ? '' : remote_id > told ? null : now()
        const row: Fields = { ...order, order_json, cached_at: now(), announced_at }
        statement(state.db, write).run(Object.fromEntries(columns.map(name => [name, row[name]])))
        cached.changed++
        if (isPacked(order)) handNotesToOrder(remote_id, `${packedOrder}:${remote_id}`)
        if (before) {
          if (isPaidInVain(storedRecord(before.order_json), merged)) paidInVain.push(order)
          continue
        }
        acknowledge(remote_id)
        if (activeStatuses.has(order.status)) cached.fresh.push(order)
      }
    })
    .immediate()
  // Each register hears of it; one of them tells it.
  if (deviceRoleState().isHost) for (const order of paidInVain) tellMoneyBack(order.remote_id, order)
  return cached
}

const isOver = (status: string): boolean =>
  (closedStatuses as readonly string[]).includes(status) || ['delivered', 'rejected'].includes(status)

/** The cloud wants to know which orders have arrived. Once for each: an old one is not told of anew each week. */
function acknowledge(id: number): void {
  statement(
    state.db,
    `INSERT OR IGNORE INTO online_order_ack_outbox (remote_id, operator, created_at, updated_at)
     VALUES (@id, 'PDV automático', @at, @at)`,
  ).run({ id, at: now() })
}

const dayMs = 86_400_000

/**
 * Which of the orders that this computer hears of for the first time are news to the shop. One that came after all that it
 * knows is. Of older ones, which a new computer gets by the thousand, only those of today that nobody has accepted yet: the
 * kitchen must not cook last week's dinners.
 */
function newsRule(): (order: OnlineOrder) => boolean {
  const lastId = idOf(getSetting('online_orders_live_last_id'))
  const isNew = !lastId && !getSetting('online_orders_history_synced_at')
  return order => {
    if (!activeStatuses.has(order.status)) return false
    if (!isNew && order.remote_id > lastId) return true
    const isAccepted =
      order.approval_status === 'accepted' || ['confirmed', 'preparing', 'ready'].includes(order.status)
    return !isAccepted && !(Date.now() - Date.parse(order.created_at) > dayMs)
  }
}

const turnLength = 25

/** The same for as many as the cloud sends: thousands, when a computer is new. The till goes on meanwhile. */
export function cacheInTurns(copies: unknown): Promise<CachedOrders> {
  const context = tenantRequestContext()
  return inTurns(withCheck(cachedInPieces(copies), () => assertTenantRequestContext(context)))
}

function* cachedInPieces(copies: unknown): Generator<unknown, CachedOrders> {
  const all: CachedOrders = { fresh: [], count: 0, changed: 0 }
  if (!Array.isArray(copies)) return all
  for (let at = 0; at < copies.length; at += turnLength) {
    const { fresh, count, changed } = cacheOnlineOrders(copies.slice(at, at + turnLength))
    all.fresh.push(...fresh)
    all.count += count
    all.changed += changed
    yield
  }
  return all
}

/** Somebody opened it here. Who looks at it again and again writes it once. */
export function markSeenLocal(orderId: unknown, operator: unknown = 'PDV'): InboxRow | null {
  const id = idOf(orderId)
  const by = (textOf(operator) || 'PDV').slice(0, 180)
  statement(
    state.db,
    `UPDATE online_order_inbox SET seen_at = COALESCE(seen_at, @at), seen_by = @by
     WHERE remote_id = @id AND (seen_at IS NULL OR seen_by <> @by)`,
  ).run({ id, by, at: now() })
  return inboxRow(id) ?? null
}
