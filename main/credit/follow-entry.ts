import { roundCurrency } from '../../common/money'
import type { creditInstallments } from '../database/schema/credit'
import type { accounts } from '../database/schema/finance'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { cancelInstallment, moveInstallment, payInstallment, resizeInstallment } from './installment'
import { recalculateOrEnd } from './status/credit-sale'

type Debt = { id: number; customer_id: number; sale_id: number }
type Entry = Pick<RowOf<typeof accounts>, 'amount' | 'paid_amount' | 'paid_at' | 'due_date' | 'status'>
type Installment = Pick<RowOf<typeof creditInstallments>, 'amount' | 'paid_amount' | 'due_date' | 'account_id'> & {
  id: number
}

/**
 * A debt that this computer gave while it was the Host is still in its own books, and the new Host has the entries of it:
 * what is agreed and comes in there holds here, too. Money is only added: what was received here may not be known there yet.
 */
export function followEntry(accountId: number): void {
  const { db } = state
  const debt = statement<Debt>(
    db,
    `SELECT id, customer_id, sale_id FROM credit_sales
     WHERE id = (SELECT credit_sale_id FROM credit_installments WHERE account_id = ?)`,
  ).get(accountId)
  if (!debt) return
  const installments = statement<Installment>(
    db,
    `SELECT id, amount, paid_amount, due_date, account_id FROM credit_installments
     WHERE credit_sale_id = ? AND status <> 'cancelled'`,
  ).all(debt.id)
  // All of them, for summing the debt up writes what the others say into their entries.
  const stamp = now()
  const followed = installments.map(installment => {
    const entry = statement<Entry>(db, 'SELECT * FROM accounts WHERE id = ?').get(installment.account_id)
    return entry !== undefined && follow(installment, entry, stamp)
  })
  if (followed.includes(true)) recalculateOrEnd(debt, stamp)
}

/** False where nothing differs. */
function follow({ id, ...installment }: Installment, entry: Entry, stamp: string): boolean {
  if (entry.status === 'cancelled') {
    cancelInstallment(id, stamp)
    return true
  }
  const resized = entry.amount !== installment.amount
  const moved = entry.due_date !== installment.due_date
  const received = roundCurrency(Math.min(entry.amount, entry.paid_amount) - installment.paid_amount)
  if (resized) resizeInstallment(id, { amount: entry.amount }, stamp)
  if (moved) moveInstallment(id, entry.due_date, stamp)
  if (received > 0) payInstallment(id, received, entry.paid_at || stamp, stamp)
  return resized || moved || received > 0
}
