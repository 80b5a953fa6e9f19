import type { creditInstallments } from '../database/schema/credit'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { payInstallment } from './installment'
import { isOwed } from './open-balance'
import { recalculateCreditSaleState } from './recalculate'

type Followed = Pick<RowOf<typeof creditInstallments>, 'amount' | 'paid_amount' | 'status' | 'credit_sale_id'> & {
  id: number
  customer_id: number
  received: number
  received_at: string | null
}

/**
 * A debt that this computer gave while it was the Host is still in its own books, and the new Host has only the entry of
 * it. What comes in there counts here, too. Money is only added: what was paid here is not known there.
 */
export function followEntry(accountId: number): void {
  const { db } = state
  const debt = statement<Followed>(
    db,
    `SELECT i.id, i.amount, i.paid_amount, i.status, i.credit_sale_id, c.customer_id, a.paid_amount AS received,
       a.paid_at AS received_at
     FROM accounts a JOIN credit_installments i ON i.account_id = a.id JOIN credit_sales c ON c.id = i.credit_sale_id
     WHERE a.id = ?`,
  ).get(accountId)
  if (!debt || !isOwed(debt) || debt.received <= debt.paid_amount) return
  const stamp = now()
  const amount = Math.min(debt.amount, debt.received) - debt.paid_amount
  payInstallment(debt.id, amount, debt.received_at || stamp, stamp)
  recalculateCreditSaleState(debt.credit_sale_id, debt.customer_id, stamp)
}
