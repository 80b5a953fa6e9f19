import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/**
 * A sale on credit books what was paid down at once in sales of their own. Cancels these, so that the money counts no
 * longer there; part of the caller's transaction. Only those paid by one method, where it is named.
 */
export function cancelImmediateReceipts(saleId: number, stamp: string, methodCode = ''): number {
  const { db } = state
  const receipts = statement<number>(
    db,
    `SELECT id FROM sales s WHERE parent_sale_id = @saleId AND sale_type IN ('credit_receipt', 'debt_payment')
       AND external_payment_id LIKE 'REC-IMED-%' AND status <> 'cancelled'
       AND (@methodCode = '' OR EXISTS (SELECT 1 FROM sale_payments WHERE sale_id = s.id AND method_code = @methodCode))`,
  )
    .pluck()
    .all({ saleId, methodCode }) as number[]
  for (const id of receipts) {
    statement(
      db,
      `UPDATE sales SET status = 'cancelled', payment_status = 'cancelled', cancelled_at = @stamp, synced_at = NULL,
         updated_at = @stamp WHERE id = @id`,
    ).run({ id, stamp })
    statement(db, "UPDATE sale_payments SET status = 'cancelled' WHERE sale_id = ?").run(id)
  }
  return receipts.length
}
