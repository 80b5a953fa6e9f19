import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { obstacleOfParts } from '../../sale/parts'
import type { SaleRow } from '../../sale/store/store-sale'

/** Such a sale gets no document any more, and nothing that happens to its document brings it back. */
export const isTakenBack = (status: string): boolean => ['cancelled', 'refund_pending', 'refunded'].includes(status)

/** Money for an older sale: the note belongs to that one. */
export const isInstallmentReceipt = ({ sale_type, sale_origin, parent_sale_id }: SaleRow): boolean =>
  ['credit_receipt', 'debt_payment'].includes(sale_type) || sale_origin === 'credit_receipt' || Boolean(parent_sale_id)

const debtAlone = 'Esta dívida não veio de uma venda deste sistema: não há produtos para uma nota.'
const withoutGoods: Readonly<Record<string, string>> = {
  table_partial: 'Esta é a parte que um cliente pagou na mesa. Emita a nota na venda final da mesa.',
  imported_debt: debtAlone,
  manual_debt: debtAlone,
}

/** Refuses a note for money alone, and for goods that stand on another note already. */
export function assertHasOwnGoods(sale: SaleRow): void {
  const refusal = withoutGoods[sale.sale_type] ?? obstacleOfParts(sale, 'issue note')
  if (refusal) throw new Error(refusal)
}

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
