import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/** Such a sale gets no document any more, and nothing that happens to its document brings it back. */
export const isTakenBack = (status: string): boolean => ['cancelled', 'refund_pending', 'refunded'].includes(status)

/** A sale is complete whatever becomes of its document. */
export function settleSaleStatus(saleId: number): void {
  const sale = statement<{ status: string; sale_type: string }>(
    state.db,
    'SELECT status, sale_type FROM sales WHERE id = ?',
  ).get(saleId)
  const complete = sale?.sale_type === 'credit_origin' ? 'credit_receivable' : 'completed'
  if (!sale || isTakenBack(sale.status) || sale.status === complete) return
  statement(state.db, 'UPDATE sales SET status = ? WHERE id = ?').run(complete, saleId)
}
