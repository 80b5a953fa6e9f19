/*
 * Counts what the order tables still hold back, straight from the database at each call. One
 * answer sums up the inbox and the three outboxes, the other adds the last ten pending actions
 * that have failed at least once.
 */
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { unseenOrder } from '../order'
import type { OutboxRow } from './waiting-steps'

/**
 * A count gives one row even for an empty table, so the result is 0 there and not undefined.
 */
const count = (from: string): number => statement<number>(state.db, `SELECT count(*) FROM ${from}`).pluck().get()!

/**
 * Each text follows FROM and ends inside its WHERE, so a caller can add another AND, as the list
 * of failed actions does.
 */
const waiting = {
  actions: "online_order_outbox WHERE status = 'pending'",
  acknowledgements: 'online_order_ack_outbox WHERE sent_at IS NULL',
  views: 'online_order_view_outbox WHERE sent_at IS NULL',
}

/** What waits for somebody here, and what waits for the cloud. */
export const onlineQueueStatus = () => ({
  persistent: true as const,
  localCached: count('online_order_inbox'),
  unseen: count(`online_order_inbox WHERE ${unseenOrder}`),
  oldestPendingAt: statement<string | null>(
    state.db,
    'SELECT min(created_at) FROM online_order_inbox WHERE seen_at IS NULL',
  )
    .pluck()
    .get()!,
  pendingActions: count(waiting.actions),
  pendingAcknowledgements: count(waiting.acknowledgements),
  pendingViews: count(waiting.views),
})

/** What could not be sent, with the reason. */
export const outboxStatus = () => ({
  pending: count(waiting.actions),
  ackPending: count(waiting.acknowledgements),
  viewPending: count(waiting.views),
  failed: statement<OutboxRow>(
    state.db,
    `SELECT * FROM ${waiting.actions} AND last_error <> '' ORDER BY id DESC LIMIT 10`,
  ).all(),
})
