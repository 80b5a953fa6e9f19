import { toCents } from '../../../common/money'
import { creditCancellationPlan } from '../../credit/cancellation/cancellation'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { isSecondPayment } from '../../sale/store/second-payment'

/**
 * Of the money for goods that come back, what the customer never paid: they were let off it, with a discount, an
 * installment or the whole debt. Or guests had paid it ahead of a table's bill, and another sale has that. Nobody gets more
 * back than came in, by returns and exchanges together.
 */
export function neverPaid(saleId: number, cents: number): number {
  const { onCredit, refundAmount } = creditCancellationPlan(saleId)
  if (!onCredit && !isSecondPayment(saleId)) return 0
  const sum = (sql: string) => statement<number>(state.db, sql).pluck().get(saleId) as number
  const payments = "SELECT TOTAL(amount) FROM sale_payments WHERE sale_id = ? AND status = 'approved'"
  // Only a cancelled sale on credit gives back by itself what a voucher has paid of it.
  const paid = onCredit ? refundAmount + sum(`${payments} AND method_code = 'customer_credit'`) : sum(payments)
  const returned = sum(
    `SELECT TOTAL(f.amount_cents - f.debt_cents) FROM sale_return_financials447 f
     JOIN product_returns r ON r.id = f.return_id AND r.status = 'active' WHERE f.sale_id = ?`,
  )
  const exchanged = sum(
    `SELECT TOTAL(-(receipt_json ->> '$.settlement')) FROM fashion_exchanges
     WHERE sale_id = ? AND receipt_json ->> '$.settlement' < 0`,
  )
  const left = toCents(paid) - returned - toCents(exchanged)
  return Math.max(0, cents - Math.max(0, left))
}
