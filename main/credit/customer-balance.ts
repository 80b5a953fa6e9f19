import { roundCurrency } from '../../common/money'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { creditCustomerOpenBalance } from './open-balance'

/** Receivables that stand in the ledger alone: no installment mirrors them. */
const looseReceivables = `
  SELECT SUM(MAX(0, a.amount - COALESCE(a.paid_amount, 0))) AS balance FROM accounts a
  WHERE a.customer_id = ? AND a.type = 'receivable' AND a.status IN ('open', 'overdue')
    AND NOT EXISTS (SELECT 1 FROM credit_installments i WHERE i.account_id = a.id)`

/** Writes down what a customer owes in all, and answers with it. Part of the caller's transaction. */
export function refreshCustomerCreditBalance(customerId: number | null | undefined, stamp = now()): number {
  if (!customerId) return 0
  const loose = statement<{ balance: number | null }>(state.db, looseReceivables).get(customerId)?.balance
  return storeCreditBalance(customerId, roundCurrency(creditCustomerOpenBalance(customerId) + (loose ?? 0)), stamp)
}

/** A customer whose balance stays the same isn't written: the record would travel to every till. */
export function storeCreditBalance(customerId: number, balance: number, stamp: string): number {
  statement(
    state.db,
    `UPDATE customers SET credit_balance = @balance, updated_at = @stamp
     WHERE id = @customerId AND credit_balance <> @balance`,
  ).run({ balance, stamp, customerId })
  return balance
}
