import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'

/** Such a sale gets no document any more, and nothing that happens to its document brings it back. */
export const isTakenBack = (status: string): boolean => ['cancelled', 'refund_pending', 'refunded'].includes(status)

/** Money for an older sale: the note belongs to that one. */
export const isInstallmentReceipt = ({ sale_type, sale_origin, parent_sale_id }: SaleRow): boolean =>
  ['credit_receipt', 'debt_payment'].includes(sale_type) || sale_origin === 'credit_receipt' || Boolean(parent_sale_id)

/** A sale is complete whatever becomes of its document. */
export function settleSaleStatus(saleId: number): void {
  const sale = statement<{ status: string; sale_type: string }>(
    state.db,
    'SELECT status, sale_type FROM sales WHERE id = ?',
  ).get(saleId)
  const complete = sale?.sale_type === 'credit_origin' ? 'credit_receivable' : 'completed'
  if (!sale || isTakenBack(sale.status) || sale.status === complete) return
  statement(state.db, 'UPDATE sales SET status = ?, synced_at = NULL, updated_at = ? WHERE id = ?').run(
    complete,
    now(),
    saleId,
  )
}
