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

/**
 * What was received for a cancelled sale's debt stays until it is given back. Its goods are on the shelf again, so it has cost
 * nothing, and no tax. Part of the caller's transaction.
 */
export function freeReceiptsOfCost(saleId: number, stamp: string): void {
  const { db } = state
  const receipts = "parent_sale_id = @saleId AND sale_type IN ('credit_receipt', 'debt_payment')"
  statement(db, `UPDATE sale_items SET cost = 0 WHERE sale_id IN (SELECT id FROM sales WHERE ${receipts})`).run({
    saleId,
  })
  statement(
    db,
    `UPDATE sales SET net_revenue = ROUND(net_revenue + tax_total, 2), net_profit = ROUND(net_revenue + tax_total, 2),
       product_cost_total = 0, tax_total = 0, synced_at = NULL, updated_at = @stamp WHERE ${receipts}`,
  ).run({ saleId, stamp })
}
