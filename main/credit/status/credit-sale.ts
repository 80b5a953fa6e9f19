import { idOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { refreshCustomerCreditBalance } from '../customer-balance'
import { syncCreditDebtReminder } from '../debts/reminder'
import { recalculateCreditSaleState } from '../recalculate'
import type { CreditInstallmentRow, CreditSaleRow } from '../rows'
import { endCreditCommerce, syncCreditCommerce } from './commerce'

export type StoredCredit = CreditSaleRow & { id: number }
export type StoredInstallment = CreditInstallmentRow & { id: number }

export const creditSale = (id: unknown): StoredCredit | undefined =>
  statement<StoredCredit>(state.db, 'SELECT * FROM credit_sales WHERE id = ?').get(idOf(id))

export const installmentsOf = (creditSaleId: number): StoredInstallment[] =>
  statement<StoredInstallment>(
    state.db,
    'SELECT * FROM credit_installments WHERE credit_sale_id = ? ORDER BY installment_number, id',
  ).all(creditSaleId)

/**
 * Whatever took installments out of a debt, cancelled or deleted, ends here: the rest is summed up, and with the last one the
 * debt is over for its sale, its quote, its reminder and the customer. Part of the caller's transaction.
 */
export function recalculateOrEnd(debt: Pick<StoredCredit, 'id' | 'customer_id' | 'sale_id'>, stamp = now()): void {
  const { id, customer_id, sale_id } = debt
  if (!creditSale(id)) {
    endCreditCommerce(sale_id, stamp)
    syncCreditDebtReminder(id)
    refreshCustomerCreditBalance(customer_id, stamp)
    return
  }
  recalculateCreditSaleState(id, customer_id, stamp)
  const left = "SELECT 1 FROM credit_installments WHERE credit_sale_id = ? AND status <> 'cancelled'"
  if (statement(state.db, left).get(id)) return
  statement(state.db, "UPDATE credit_sales SET status = 'cancelled', updated_at = ? WHERE id = ?").run(stamp, id)
  syncCreditCommerce(sale_id, stamp)
}
