import { roundCurrency } from '../../../common/money'
import { customerStoreCreditMovements } from '../../database/schema/customers'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'

type Origin = { paymentId: number | null; note: string; approver: { id: number | null }; stamp: string }

/**
 * What a customer paid too much is theirs to spend. Answers with all that they have, also when nothing is added. Part of
 * the transaction that stores the payment.
 */
export function addStoreCredit(
  customerId: number,
  amount: number,
  { paymentId, note, approver, stamp }: Origin,
): number {
  const { db } = state
  const had = statement<{ balance: number }>(
    db,
    'SELECT store_credit_balance AS balance FROM customers WHERE id = ?',
  ).get(customerId)!.balance
  const balance = roundCurrency(had + amount)
  if (amount <= 0) return balance
  statement(db, 'UPDATE customers SET store_credit_balance = ?, updated_at = ? WHERE id = ?').run(
    balance,
    stamp,
    customerId,
  )
  insertRow(db, customerStoreCreditMovements, {
    customer_id: customerId,
    credit_payment_id: paymentId,
    amount,
    balance_after: balance,
    note,
    authorized_by: approver.id,
    created_at: stamp,
  })
  return balance
}
