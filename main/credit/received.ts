import { roundCurrency } from '../../common/money'
import { statement } from '../database/statements'
import { state } from '../frame/state'

/** What came in for a sale's debt and was not taken back, also for installments that were deleted since. */
export const receivedForDebts = (saleId: number): number =>
  roundCurrency(
    statement<{ sum: number | null }>(
      state.db,
      `SELECT SUM(amount) AS sum FROM finance_report_credit_payments
       WHERE credit_sale_id IN (SELECT id FROM finance_report_credit_sales WHERE sale_id = ?)`,
    ).get(saleId)?.sum,
  )
