import { readCurrent } from '../database/caches/read-current'
import { statement } from '../database/statements'
import { businessDate, now } from '../frame/clock'
import { state } from '../frame/state'
import { scheduleCompanyWhatsappDueReminders } from '../whatsapp/due-reminders'
import { applyAutomaticCreditLateInterest } from './late-interest/apply'
import { owed, settledButOpen } from './open-balance'
import { salesOutOfStep, syncCreditCommerce } from './status/commerce'
import { scheduleCreditBookletPaymentRefresh } from './tracking/background'

const fellDue = `
  UPDATE credit_installments SET status = 'overdue', updated_at = @stamp
  WHERE status = 'open' AND due_date < @today AND ${owed()}`

const some = `id IN (SELECT credit_sale_id FROM credit_installments WHERE ${owed()})`
const active = `EXISTS (SELECT 1 FROM credit_installments WHERE credit_sale_id = credit_sales.id AND status <> 'cancelled')`

/* From the installments up: each step reads what the one before it left. */
const settle = [
  `UPDATE credit_installments SET status = 'paid', paid_at = COALESCE(NULLIF(paid_at, ''), @stamp), updated_at = @stamp
   WHERE ${settledButOpen}`,
  `UPDATE accounts SET status = 'open', updated_at = @stamp
   WHERE type = 'receivable' AND status = 'overdue'
     AND id IN (SELECT account_id FROM credit_installments WHERE status IN ('open', 'overdue'))`,
  `UPDATE credit_sales SET status = 'paid', updated_at = @stamp WHERE status = 'open' AND NOT ${some} AND ${active}`,
  `UPDATE credit_sales SET status = 'open', updated_at = @stamp WHERE status = 'paid' AND (${some} OR NOT ${active})`,
]

/**
 * Brings store credit up to today: what fell due, what is charged for it, what is settled, and what follows from these.
 * It runs before nearly every look at store credit. Rows that stand right already are not written, or they would travel
 * to every till; and while nothing was written at all since the last time, there is nothing to look for.
 */
export function creditStatusRefresh(): void {
  const today = businessDate()
  readCurrent(state.db, `store credit on ${today}`, () => state.db.transaction(() => bringUpTo(today))())
  scheduleCompanyWhatsappDueReminders()
  scheduleCreditBookletPaymentRefresh()
}

function bringUpTo(today: string): void {
  const { db } = state
  const stamp = now()
  const write = (sql: string, values: Record<string, string>) => void statement(db, sql).run(values)
  write(fellDue, { stamp, today })
  applyAutomaticCreditLateInterest()
  for (const step of settle) write(step, { stamp })
  for (const { id } of statement<{ id: number }>(db, salesOutOfStep).all()) syncCreditCommerce(id, stamp)
}
