import { roundCurrency } from '../../common/money'
import { statement } from '../database/statements'
import { businessDate, now } from '../frame/clock'
import { state } from '../frame/state'
import { looseReceivables } from './loose-receivables'
import { creditCustomerOpenBalance } from './open-balance'

/**
 * Writes down what a customer owes in all, and answers with it. Part of the caller's transaction. A balance that stays the
 * same isn't written: the record would travel to every till.
 */
export function refreshCustomerCreditBalance(customerId: number | null | undefined, stamp = now()): number {
  if (!customerId) return 0
  const { open } = looseReceivables(businessDate(), customerId)
  const balance = roundCurrency(creditCustomerOpenBalance(customerId) + open)
  statement(
    state.db,
    `UPDATE customers SET credit_balance = @balance, updated_at = @stamp
     WHERE id = @customerId AND credit_balance <> @balance`,
  ).run({ balance, stamp, customerId })
  return balance
}
