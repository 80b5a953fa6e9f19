/*
 * Records in the outbox what became of the events sent to the cloud, and carries the result over
 * to the returns and containers they belong to. The cloud's answer is sorted into confirmed and
 * rejected uuids, each event gets its outcome from these, and then each record's sync state is
 * worked out anew from its events that are still unsent.
 */
import { type Fields, listOf, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { ProductReturnEvent } from '../records'

type Outcome = { status: 'sent' | 'failed' | 'pending'; error: string }

/** What the cloud said to each event that it was sent. */
export function applyProductReturnSyncConfirmations(
  events: readonly ProductReturnEvent[],
  answer: Fields,
  stamp: string,
  whenConfirmed: () => void,
): { confirmed: number; rejected: number } {
  const confirmed = new Set(Array.isArray(answer.confirmedEventUuids) ? answer.confirmedEventUuids.map(textOf) : [])
  const rejected = new Map(
    listOf(answer.rejected).map(({ eventUuid, error }) => [
      textOf(eventUuid),
      textOf(error) || 'Evento rejeitado pelo Cloud.',
    ]),
  )
  // Rejections that name no event would all gather under the empty uuid.
  rejected.delete('')
  // The outcomes and the caller's whenConfirmed stand or fall together: if it throws, no event
  // stays marked as sent.
  state.db.transaction(() => {
    noteOutcomes(events, stamp, ({ event_uuid: uuid }) => {
      // An event that the answer both confirms and rejects counts as sent.
      if (confirmed.has(uuid)) return { status: 'sent', error: '' }
      if (rejected.has(uuid)) return { status: 'failed', error: rejected.get(uuid)! }
      return { status: 'pending', error: 'O Cloud não confirmou nem rejeitou este evento; ele será reenviado.' }
    })
    if (confirmed.size) whenConfirmed()
  })()
  return { confirmed: confirmed.size, rejected: rejected.size }
}

/** Writes down how events went, and tells the records that they belong to. */
export function noteOutcomes(
  events: readonly ProductReturnEvent[],
  stamp: string,
  outcomeOf: (event: ProductReturnEvent) => Outcome,
): void {
  const { db } = state
  // Attempts go up whatever the outcome, also for an event that stays pending.
  const note = statement(
    db,
    `UPDATE product_return_outbox SET status = @status, last_error = @error, attempts = attempts + 1,
       sent_at = iif(@status = 'sent', @stamp, NULL), updated_at = @stamp WHERE id = @id`,
  )
  db.transaction(() => {
    for (const event of events) note.run({ ...outcomeOf(event), stamp, id: event.id })
    // Comes after the loop, as noteRecord reads the statuses just written. The set visits a record
    // once, however many of its events were sent.
    for (const uuid of new Set(events.map(event => event.return_sync_uuid))) if (uuid) noteRecord(uuid, stamp)
  })()
}

function noteRecord(uuid: string, stamp: string): void {
  const { db } = state
  const open = statement<{ error: string | null }>(
    db,
    `SELECT last_error AS error FROM product_return_outbox
     WHERE return_sync_uuid = ? AND status <> 'sent' ORDER BY id DESC LIMIT 1`,
  ).get(uuid)
  // A record is synced only when none of its events is unsent. With one event sent and an older
  // one failed, it is 'pending' and shows the older one's error.
  const binds = { uuid, stamp, status: open ? 'pending' : 'synced', error: open?.error ?? '' }
  // The uuid may belong to either table; where it finds no row, the update changes nothing.
  for (const table of ['product_returns', 'customer_returnables'])
    statement(
      db,
      `UPDATE ${table} SET sync_status = @status, sync_error = @error, synced_at = iif(@status = 'synced', @stamp, NULL),
         updated_at = COALESCE(NULLIF(updated_at, ''), @stamp) WHERE sync_uuid = @uuid`,
    ).run(binds)
}
