import { durably } from '../../database/durable'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'

/* A note that was asked for may be authorized, whatever became of the answer: its sale remembers that somebody was asked. */

/** Somebody was asked for the note, and nobody said no. */
export const unanswered = 'FISCAL_UNANSWERED'

/**
 * On the disk before the question leaves: neither a broken line nor a cut of the power is taken for a "no". Gives whether
 * an earlier question is still open.
 */
export const noteAsked = (saleId: number): boolean =>
  durably(state.db, () => {
    const open = isUnanswered(saleId)
    statement(
      state.db,
      `INSERT INTO fiscal_retry_queue (sale_id, document_type, unanswered_since, created_at, updated_at)
         VALUES (@saleId, 'nfce', @stamp, @stamp, @stamp)
       ON CONFLICT (sale_id) DO UPDATE SET unanswered_since = COALESCE(unanswered_since, @stamp)`,
    ).run({ saleId, stamp: now() })
    return open
  })

/** The question came to nothing. */
export function noteAnswered(saleId: number): void {
  statement(state.db, 'UPDATE fiscal_retry_queue SET unanswered_since = NULL WHERE sale_id = ?').run(saleId)
}

/** The tax office refused the sale's note: no earlier attempt has left one either. */
export function noteRejected(saleId: number): void {
  noteAnswered(saleId)
  statement(
    state.db,
    `UPDATE fiscal_documents SET status = 'rejected', updated_at = ? WHERE sale_id = ? AND document_type = 'nfce'
       AND (pdv_note_standing(status) IN ('maybe', 'waiting') OR status = 'error' AND access_key <> '')`,
  ).run(now(), saleId)
}

export const isUnanswered = (saleId: number): boolean =>
  statement(state.db, 'SELECT 1 FROM fiscal_retry_queue WHERE sale_id = ? AND unanswered_since IS NOT NULL').get(
    saleId,
  ) !== undefined
