/*
 * Derives from a debt's owed installments the one reminder that should be open for it, and
 * compares that with the reminder already kept. Depending on the two, the kept row is completed,
 * inserted, updated or left alone. The wanted reminder is worked out afresh from the database, so
 * a caller has to write its changes to the debt before it calls.
 */
import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { reminders } from '../../database/schema/shop'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { owed } from '../open-balance'

type Reminder = RowOf<typeof reminders>
type Debt = {
  customer_id: number
  customer_name: string
  source: string
  agreement_note: string | null
  reminder_enabled: number
  balance: number | null
  next: string | null
}

const kinds: Record<string, string> = { manual_debt: 'Dívida lançada manualmente', imported: 'Dívida importada' }

/**
 * Keeps the reminder of a customer's next installment in step with the debt, and completes it with the last one or with
 * the debt itself. One that says the same already is not written: it would be told once more.
 */
export function syncCreditDebtReminder(creditSaleId: number, stamp = now()): void {
  const { db } = state
  // Completed reminders are passed over, so a debt that becomes owed again gets a new row and the
  // old one stays as history.
  const kept = statement<Reminder & { id: number }>(
    db,
    `SELECT * FROM reminders WHERE credit_sale_id = ? AND source = 'credit_debt' AND COALESCE(completed_at, '') = ''
     ORDER BY id DESC LIMIT 1`,
  ).get(creditSaleId)
  const wanted = wantedReminder(creditSaleId)
  if (!wanted) {
    if (kept) updateRow(db, reminders, kept.id, { active: 0, completed_at: stamp, updated_at: stamp })
  } else if (!kept) {
    // Only the columns in the wanted reminder are compared below, so a different updated_at alone
    // causes no write.
    insertRow(db, reminders, { ...wanted, created_at: stamp, updated_at: stamp })
  } else if (Object.entries(wanted).some(([column, value]) => kept[column as keyof Reminder] !== value)) {
    // Clearing notified_at lets the changed reminder be told again.
    updateRow(db, reminders, kept.id, { ...wanted, notified_at: null, updated_at: stamp })
  }
}

/**
 * The join takes only owed installments, so a debt without them yields no row and no reminder.
 * With 40 and 40 owed and 15 paid on the first, the balance is 65 and the date is the earlier of
 * the two.
 */
function wantedReminder(creditSaleId: number): Partial<Reminder> | undefined {
  const debt = statement<Debt>(
    state.db,
    `SELECT c.customer_id, customers.name AS customer_name, c.source, c.agreement_note, c.reminder_enabled,
       SUM(i.amount - i.paid_amount) AS balance, MIN(i.due_date) AS next
     FROM credit_sales c JOIN customers ON customers.id = c.customer_id
       JOIN credit_installments i ON i.credit_sale_id = c.id AND ${owed('i.')}
     WHERE c.id = ? GROUP BY c.id`,
  ).get(creditSaleId)
  // A debt whose reminders are switched off ends here too, which makes the caller complete a
  // reminder that is still open.
  if (!debt?.reminder_enabled || !debt.next) return undefined
  const said = [kinds[debt.source] ?? 'Fiado', `saldo ${currency(debt.balance)}`, textOf(debt.agreement_note)]
  return {
    title: `Cobrar dívida • ${debt.customer_name}`,
    description: said.filter(Boolean).join(' • ').slice(0, 1000),
    due_at: `${debt.next}T09:00:00.000Z`,
    repeat_rule: 'none',
    route: '/fiados',
    active: 1,
    credit_sale_id: creditSaleId,
    customer_id: debt.customer_id,
    source: 'credit_debt',
  }
}
