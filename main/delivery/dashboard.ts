/*
 * Answers the delivery dashboard and the list of runs from the cache, and has the cloud asked for
 * a newer answer when there is a store. Each set of filters has a cache key of its own. For the
 * dashboard, orders in the local inbox fill in where the cloud has given no list; runs have no
 * such source and start empty.
 */
import type { Fields } from '../../common/fields'
import { listOf, numberOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import type { onlineOrderInbox } from '../database/schema/storefront'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { readFastRemoteCache } from '../frame/remote/fast-remote-cache'
import { state } from '../frame/state'
import { storefrontOnlineReady } from '../storefront/provisioning'
import { type Head, keyOf, makeRoom, queryOf, refreshInBackground } from './answers'

const quick = { timeout: 4500, routeMode: 'direct-only' } as const

/** An answer to these filters, and whether the cloud is asked for a newer one. */
function shown(head: Head, path: string, filters: Fields | undefined) {
  const query = queryOf(filters)
  const key = keyOf(head, query)
  const known = readFastRemoteCache<Fields | null>(key, null)
  const refreshing = storefrontOnlineReady()
  if (refreshing) {
    // Only filters without a kept answer add an entry; a known one is replaced under its key and
    // needs no room.
    if (!known) makeRoom(head)
    refreshInBackground({ key, path: `${path}?${query}`, ...quick })
  }
  return { known, marks: { localFirst: true, refreshing, offline: !refreshing } }
}

export function deliveryDashboard(filters?: Fields) {
  const { known, marks } = shown('delivery_dashboard', 'delivery-dashboard', filters)
  const answer: Fields = recordOf(known ?? ordersHere())
  // The list may be called `rows` or `orders`. If the answer has neither, the local rows fill in,
  // while its other fields stay.
  return { ...answer, rows: listOf(answer.rows ?? answer.orders ?? ordersHere().rows), ...marks }
}

export function deliveryRuns(filters?: Fields) {
  const { known, marks } = shown('delivery_runs', 'delivery-runs', filters)
  const answer: Fields = recordOf(known)
  return { ...answer, rows: listOf(answer.rows), ...marks }
}

const over = ['completed', 'cancelled', 'refunded']

/** The orders that this computer has heard of, while the cloud has said nothing yet. */
function ordersHere() {
  const orders = statement<RowOf<typeof onlineOrderInbox>>(
    state.db,
    "SELECT * FROM online_order_inbox WHERE fulfillment = 'delivery' ORDER BY remote_id DESC LIMIT 200",
  ).all()
  const rows = orders.map(({ order_json: _, ...order }) => ({
    ...{ ...order, id: order.remote_id, total: numberOf(order.total), source: 'local-cache' },
  }))
  // Pending is whatever is not over, counted among the 200 orders read above, not the whole inbox.
  return { rows, orders: rows, stats: { pending: rows.filter(({ status }) => !over.includes(status)).length } }
}
