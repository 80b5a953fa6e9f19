/*
 * Puts entries left to a person back to 'pending', due at the given stamp, when their document is
 * still without a final answer. The SQL narrows them down by status, and isPendingConfirmation
 * then decides by the error text.
 */
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { isPendingConfirmation } from '../texts'

/** Notes that may exist and were left to a person: their keys are asked for again. Gives how many. */
export function requeuePendingConfirmations(db: Db, stamp: string): number {
  const requeue = statement(
    db,
    "UPDATE fiscal_retry_queue SET status = 'pending', next_attempt_at = @stamp, updated_at = @stamp WHERE id = @id",
  )
  const lost = statement<{ id: number; last_error: string }>(db, unconfirmed)
    .all()
    .filter(row => isPendingConfirmation(row.last_error))
  for (const { id } of lost) requeue.run({ id, stamp })
  return lost.length
}

/**
 * An entry at 20 of 20 attempts stays where it is. The limit counts rows before the text is
 * checked, so one call requeues at most 100.
 */
const unconfirmed = `SELECT q.id, q.last_error FROM fiscal_retry_queue q
  JOIN sales s ON s.id = q.sale_id JOIN fiscal_documents d ON d.id = q.last_document_id AND d.sale_id = q.sale_id
  WHERE q.status = 'waiting_correction' AND q.attempts < q.max_attempts
    AND s.fiscal_requested = 1 AND s.requested_fiscal_environment = 'production'
    AND s.status NOT IN ('cancelled', 'refund_pending')
    AND d.environment = 'production' AND d.status IN ('submitting', 'retrying', 'pending_confirmation')
    AND NOT EXISTS (SELECT 1 FROM fiscal_documents WHERE sale_id = q.sale_id
      AND pdv_note_standing(status) = 'authorized')
  LIMIT 100`
