/*
 * Turns a sale about to be sent into one that counts what is left after returns. The report views
 * supply the reduced figures and the stored tables the first ones, which go along under
 * originalSale447. Lines are scaled one at a time by the part of their quantity that is left. A
 * sale that nothing came back from is passed on as the same object.
 */
import { type Fields, numberOf, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import type { saleItems, salePayments, sales } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { reportViews } from './views'

/**
 * The view adds these two to the columns of the table: the total as stored, and what was given
 * back, 0 if nothing was.
 */
type ReportedSale = RowOf<typeof sales> & { original_total447: number; returned_total447: number }
type SentLine = Fields & { itemKey: string; quantity: number; total: number; profit: number }
export type SentSale = Fields & { status: string; total: number; items: SentLine[] }

/**
 * A sale as the company's reports in the cloud are to count it: without what came back with its money. What it was stays
 * beside that. Its stock movements are left alone: returned goods travel with their return.
 */
export function saleAfterReturns<Sale extends SentSale>(saleId: number, sent: Sale): Sale | SentSale {
  const { db } = state
  // Finds an active return even if its amount is 0, which the returned total could not tell from
  // no return.
  const settled = statement(db, 'SELECT 1 FROM report_return_amounts447 WHERE sale_id = ?').get(saleId)
  const sale = statement<ReportedSale>(db, `SELECT * FROM ${reportViews.sales} WHERE id = ?`).get(saleId)
  // A receipt has no return of its own, but its money may have gone back.
  if (!sale || !(settled || sale.returned_total447)) return sent
  // Taken out of the original alone; the sale itself still carries its movements, so they are not
  // sent twice.
  const { stockMovements: _, ...original } = sent as Fields
  // Read from the table because the view would give the reduced discount and gross total. The row
  // exists, as the view is built on it.
  const stored = statement<RowOf<typeof sales>>(db, 'SELECT * FROM sales WHERE id = ?').get(saleId)!
  return {
    ...sent,
    originalSale447: {
      ...original,
      discount: stored.discount ?? 0,
      grossTotal: stored.gross_total ?? stored.subtotal ?? stored.total,
      payments: paymentsOf(saleId),
    },
    returnAdjustment447: { amount: sale.returned_total447, originalTotal: sale.original_total447 },
    total: sale.total,
    grossTotal: sale.gross_total ?? sale.total,
    discount: sale.discount ?? 0,
    surchargeAmount: sale.surcharge_amount ?? 0,
    productCost: sale.product_cost_total,
    paymentFees: sale.payment_fee_total,
    taxTotal: sale.tax_total,
    netRevenue: sale.net_revenue,
    profit: sale.net_profit,
    status: sale.status === 'returned' ? 'cancelled' : sale.status,
    items: sent.items.map(withoutReturned),
  }
}

/**
 * Payments as first stored, not reduced. Without a received amount the paid one stands in, and
 * change counts as 0.
 */
const paymentsOf = (saleId: number) =>
  statement<RowOf<typeof salePayments>>(state.db, 'SELECT * FROM sale_payments WHERE sale_id = ? ORDER BY id')
    .all(saleId)
    .map(paid => ({
      methodCode: paid.method_code,
      methodName: paid.method_name || paid.method_code,
      amount: paid.amount,
      receivedAmount: paid.received_amount ?? paid.amount,
      changeAmount: paid.change_amount ?? 0,
    }))

function withoutReturned(line: SentLine): SentLine {
  // The id is what follows the last colon: 'x:7' gives 7. If no stored line has that id, the line
  // is sent as it came.
  const id = Number(textOf(line.itemKey).split(':').at(-1))
  const lines = statement<RowOf<typeof saleItems> & { left: number }>(
    state.db,
    `SELECT i.quantity, v.quantity AS left FROM sale_items i JOIN ${reportViews.sale_items} v ON v.id = i.id
     WHERE i.id = ?`,
  )
  const stored = lines.get(id)
  if (!stored || stored.left === stored.quantity) return line
  // With 1 of 2 left the share is 0.5, so a total of 100 becomes 50 and a profit of 60 becomes 30.
  // A stored quantity of 0 gives 0 instead of a division by zero.
  const share = stored.quantity ? stored.left / stored.quantity : 0
  return {
    ...line,
    quantity: stored.left,
    total: roundCurrency(numberOf(line.total) * share),
    profit: roundCurrency(numberOf(line.profit) * share),
  }
}
