import { customerStoreCreditMovements } from '../../database/schema/credit'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'

type Movement = {
  cents: number
  type: 'credit' | 'debit' | 'reversal'
  note: string
  by: number | null
  stamp: string
  /** The payment of a debt that was too much. */
  paymentId?: number | null
}

/**
 * Changes what a customer has in favour and writes down why. Answers with all that they have then, also when nothing is
 * added; null for somebody who was deleted for good. Part of the caller's transaction.
 */
export function moveStoreCredit(customerId: number, movement: Movement): number | null {
  const { cents, type, note, by, stamp, paymentId = null } = movement
  const { db } = state
  if (!cents)
    return (
      statement<{ balance: number }>(db, 'SELECT store_credit_balance AS balance FROM customers WHERE id = ?').get(
        customerId,
      )?.balance ?? null
    )
  const moved = statement<{ balance: number }>(
    db,
    `UPDATE customers SET store_credit_balance = ROUND(COALESCE(store_credit_balance, 0) + ?, 2), updated_at = ?
     WHERE id = ? RETURNING store_credit_balance AS balance`,
  ).get(cents / 100, stamp, customerId)
  if (!moved) return null
  insertRow(db, customerStoreCreditMovements, {
    customer_id: customerId,
    credit_payment_id: paymentId,
    movement_type: type,
    amount: Math.abs(cents) / 100,
    balance_after: moved.balance,
    note,
    authorized_by: by,
    created_at: stamp,
  })
  return moved.balance
}
