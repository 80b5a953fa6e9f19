import { roundCurrency } from '../../../common/money'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/** By how much each part of an invoice was changed. `items` is quantity × cost, by which its lines' totals have moved too. */
type TotalsChange = { items?: number; freight?: number; taxes?: number; discount?: number }

/**
 * Moves the totals of a purchase and its invoice by what was changed, and by nothing else: an imported line's total holds
 * freight and taxes already, a typed one's does not. Runs inside the caller's transaction.
 */
export function moveInvoiceTotals(
  purchaseId: number,
  { items = 0, freight = 0, taxes = 0, discount = 0 }: TotalsChange,
  stamp: string,
): { subtotal: number; total: number } {
  const { db } = state
  const stored = statement<{ subtotal: number; total: number }>(
    db,
    'SELECT subtotal, total FROM purchases WHERE id = ?',
  ).get(purchaseId)!
  const moved = (amount: number, by: number) => Math.max(0, roundCurrency(amount + by))
  const totals = {
    subtotal: moved(stored.subtotal, items),
    total: moved(stored.total, items + freight + taxes - discount),
  }
  const values = { ...totals, purchaseId, stamp }
  statement(
    db,
    'UPDATE purchases SET subtotal = @subtotal, total = @total, updated_at = @stamp WHERE id = @purchaseId',
  ).run(values)
  statement(db, 'UPDATE purchase_invoices SET total = @total, updated_at = @stamp WHERE purchase_id = @purchaseId').run(
    values,
  )
  return totals
}
