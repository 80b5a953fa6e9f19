import { roundCurrency } from '../../common/money'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'

const openInstallments = (condition: string) => `
  SELECT COALESCE(SUM(MAX(0, i.amount - i.paid_amount)), 0) AS balance
  FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id
  WHERE ${condition} AND i.status IN ('open', 'overdue')`

const balanceOf = (sql: string, id: number): number =>
  roundCurrency(statement<{ balance: number }>(state.db, sql).get(id)?.balance)

/** What a customer still owes on store credit. */
export const creditCustomerOpenBalance = (customerId: number): number =>
  balanceOf(openInstallments("c.customer_id = ? AND c.status <> 'cancelled'"), customerId)

/** What is still owed of one sale on credit. */
export const creditSaleOpenBalance = (creditSaleId: number): number =>
  balanceOf(openInstallments('c.id = ?'), creditSaleId)

/** Receivables that stand in the ledger alone: no installment mirrors them. */
const looseReceivables = `
  SELECT COALESCE(SUM(MAX(0, a.amount - COALESCE(a.paid_amount, 0))), 0) AS balance FROM accounts a
  WHERE a.customer_id = ? AND a.type = 'receivable' AND a.status IN ('open', 'overdue')
    AND NOT EXISTS (SELECT 1 FROM credit_installments i WHERE i.account_id = a.id)`

/** Writes down what a customer owes in all, and answers with it. Part of the caller's transaction. */
export function refreshCustomerCreditBalance(customerId: number | null | undefined, stamp = now()): number {
  if (!customerId) return 0
  const balance = roundCurrency(creditCustomerOpenBalance(customerId) + balanceOf(looseReceivables, customerId))
  statement(state.db, 'UPDATE customers SET credit_balance = ?, updated_at = ? WHERE id = ?').run(
    balance,
    stamp,
    customerId,
  )
  return balance
}
