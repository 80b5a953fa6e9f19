import { readCurrent } from '../database/caches/read-current'
import { statement } from '../database/statements'
import { businessDate, now } from '../frame/clock'
import { quietly } from '../frame/quietly'
import { state } from '../frame/state'
import { scheduleCompanyWhatsappDueReminders } from '../whatsapp/reminders/scan'
import { fellDue, markOverdue, markPaidUp, paidUp } from './installment'
import { applyAutomaticCreditLateInterest } from './late-interest/apply'
import { owed } from './open-balance'
import { salesOutOfStep, syncCreditCommerce } from './status/commerce'
import { scheduleCreditBookletPaymentRefresh } from './tracking/background'

/** Rows that should say something else by now, and what. */
type Correction = { rows: string; set: string }

const owesSome = `id IN (SELECT credit_sale_id FROM credit_installments WHERE ${owed()})`
const hasSome = `EXISTS (SELECT 1 FROM credit_installments WHERE credit_sale_id = credit_sales.id AND status <> 'cancelled')`

/** From the installments up: each reads what the one before it left. */
const settled: Correction[] = [
  {
    // The plus keeps the database from looking up the account of each open installment: hardly any is called overdue.
    rows: `accounts WHERE type = 'receivable' AND status = 'overdue'
      AND +id IN (SELECT account_id FROM credit_installments WHERE status IN ('open', 'overdue'))`,
    set: "status = 'open'",
  },
  {
    rows: `credit_sales WHERE status NOT IN ('paid', 'cancelled') AND NOT ${owesSome} AND ${hasSome}`,
    set: "status = 'paid'",
  },
  {
    rows: `credit_sales WHERE status NOT IN ('open', 'cancelled') AND (${owesSome} OR NOT ${hasSome})`,
    set: "status = 'open'",
  },
]

/** What it takes to find out that there is nothing to do. */
export const creditRefreshSearches = [
  ...[fellDue, paidUp, ...settled.map(({ rows }) => rows)].map(rows => `SELECT id FROM ${rows}`),
  salesOutOfStep,
]

/**
 * Brings store credit up to today: what fell due, what is charged for it, what is settled, and what follows from these.
 * It runs before nearly every look at store credit. Rows that stand right already are not written, or they would travel
 * to every till; and while nothing was written at all since the last time, there is nothing to look for.
 */
export function creditStatusRefresh(): void {
  // Within a report: whoever asked for it has done this before.
  if (state.db.readonly) return
  const today = businessDate()
  readCurrent(state.db, `store credit on ${today}`, () => state.db.transaction(() => bringUpTo(today))())
  quietly('Lembretes de vencimento', scheduleCompanyWhatsappDueReminders)
  quietly('Consulta automática do carnê', scheduleCreditBookletPaymentRefresh)
}

function bringUpTo(today: string): void {
  const { db } = state
  const stamp = now()
  markOverdue(today, stamp)
  applyAutomaticCreditLateInterest()
  markPaidUp(stamp)
  for (const { rows, set } of settled) {
    const [table] = rows.split(' ')
    // Indexes are enough to find them; an update by itself would read all rows, most of them from the disk.
    statement(db, `UPDATE ${table} SET ${set}, updated_at = @stamp WHERE id IN (SELECT id FROM ${rows})`).run({ stamp })
  }
  for (const { id } of statement<{ id: number }>(db, salesOutOfStep).all()) syncCreditCommerce(id, stamp)
}
