import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { emitPdvNotification } from '../../notifications/notify'
import type { InboxRow } from '../inbox'
import { ticketDoubt } from './kitchen-ticket'
import { leadingTo, waitingNoticeId } from './notice'

const restMs = 45_000
const mostAtOnce = 3

/** In all others somebody works on it already, at whichever till, or it is over. */
const stillWaits = ['created', 'awaiting_payment', 'awaiting_proof', 'paid', 'confirmed', 'cancellation_requested']

/**
 * Tells again of orders that nobody has opened here. The first time was when they came; what this computer heard of too late
 * for that is no news now either.
 */
export function notifyPending(): void {
  const rows = statement<InboxRow>(
    state.db,
    `SELECT * FROM online_order_inbox
     WHERE status IN (${stillWaits.map(status => `'${status}'`).join()}) AND seen_at IS NULL
       AND preparation_status = 'pending' AND announced_at <> ''
       AND max(announced_at, COALESCE(last_notified_at, '')) < ?
     ORDER BY remote_id DESC LIMIT ${mostAtOnce}`,
  ).all(new Date(Date.now() - restMs).toISOString())
  for (const row of rows) {
    const { remote_id, order_number, customer_name, fulfillment_label, payment_label } = row
    emitPdvNotification({
      id: waitingNoticeId(remote_id),
      title: `Pedido ${order_number} aguardando`,
      body: [ticketDoubt(row), customer_name, fulfillment_label, payment_label].filter(Boolean).join(' • '),
      type: 'order',
      ...leadingTo(remote_id),
    })
    statement(state.db, 'UPDATE online_order_inbox SET last_notified_at = ? WHERE remote_id = ?').run(now(), remote_id)
  }
}
