import { statement } from '../database/statements'
import { businessDate, now } from '../frame/clock'
import { state } from '../frame/state'
import { isCreditPayment, settledBelow } from './credit-payments'

const owes = `status IN ('open', 'overdue') AND amount - paid_amount > ${settledBelow}`
const hasInstallment = (condition: string) =>
  `EXISTS (SELECT 1 FROM credit_installments WHERE credit_sale_id = credit_sales.id AND ${condition})`

/** Sales that still read as owed although their debt is paid. */
const settledSales = `
  SELECT id FROM sales WHERE payment_status = 'pending'
    AND EXISTS (SELECT 1 FROM credit_sales WHERE sale_id = sales.id AND credit_sales.status = 'paid')`

/*
 * From the installments up: each step reads what the one before it left. Rows that stand right already are not written, or
 * every sale on credit would travel to the cloud again.
 */
const steps = [
  `UPDATE credit_installments SET status = 'overdue', updated_at = @stamp
   WHERE status = 'open' AND due_date < @today AND ${owes}`,
  `UPDATE credit_installments SET status = 'paid', paid_at = COALESCE(NULLIF(paid_at, ''), @stamp), updated_at = @stamp
   WHERE status IN ('open', 'overdue') AND NOT (${owes})`,
  `UPDATE accounts SET status = 'open', updated_at = @stamp
   WHERE type = 'receivable' AND status = 'overdue'
     AND id IN (SELECT account_id FROM credit_installments WHERE status IN ('open', 'overdue'))`,
  `UPDATE credit_sales SET status = 'paid', updated_at = @stamp
   WHERE status NOT IN ('paid', 'cancelled') AND ${hasInstallment("status <> 'cancelled'")}
     AND NOT ${hasInstallment(owes)}`,
  `UPDATE credit_sales SET status = 'open', updated_at = @stamp
   WHERE status NOT IN ('open', 'cancelled') AND (NOT ${hasInstallment("status <> 'cancelled'")}
     OR id IN (SELECT credit_sale_id FROM credit_installments WHERE ${owes}))`,
  `UPDATE sale_payments SET status = 'approved'
   WHERE status = 'pending' AND ${isCreditPayment('sale_payments')} AND sale_id IN (${settledSales})`,
  `UPDATE sales SET payment_status = 'approved', synced_at = NULL, updated_at = @stamp WHERE id IN (${settledSales})`,
]

/** Brings store credit up to today: what fell due, what is settled, and what follows from both. */
export function creditStatusRefresh(): void {
  const { db } = state
  const at = { stamp: now(), today: businessDate() }
  db.transaction(() => {
    for (const step of steps) {
      const update = statement<unknown, [Partial<typeof at>]>(db, step)
      update.run(at)
    }
  })()
  // TODO(credit): late interest is charged after the first step; sale and quote follow each debt after the last one.
}
