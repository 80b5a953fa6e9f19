/*
 * Finds the store-credit installments and ledger entries that call for a reminder today, and
 * builds what each message says. A query fetches the rows due up to the horizon,
 * companyWhatsappDueStage settles how each stands today, and the row becomes a Reminder whose
 * identity is ready at once and whose full message is built on demand. installmentNow and
 * accountNow put one row through the same query and the same context builder, so words made afresh
 * later follow the same rules as those first queued. Nothing is queued here: the caller compares
 * identities and decides.
 */
import { daysFromTo } from '../../../common/dates'
import { toCents } from '../../../common/money'
import { bookletInstallment } from '../../credit/booklet/booklet'
import { chargeOf } from '../../credit/documents/booklet/charge'
import { openBalance, owed } from '../../credit/open-balance'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { companyWhatsappInstallments } from '../installments'
import type { CompanyMessage } from '../notify-company'
import { accountOwed } from '../outbox/still-true'
import { companyWhatsappStoreName } from '../store-name'

/** By which a reminder is known again, and what makes the whole of it. */
export type Reminder = Pick<CompanyMessage, 'event' | 'entityId' | 'qualifier' | 'phone'> & {
  /**
   * A function, because building the context means further lookups for the charge and the
   * installment summary. The scan compares the four identity fields first and calls this only for
   * a reminder it is about to queue.
   */
  message(): CompanyMessage
}

/** Where a due date stands, or null while it is too early to remind of it. */
export function companyWhatsappDueStage(dueDate: string, today: string, daysBefore = 3) {
  // The slice drops a time of day, so whole days are compared. With daysBefore 3, a due date of
  // 2026-03-14 gives 4 days and null on the 10th, 3 days and 'upcoming' on the 11th, and a
  // negative number and 'overdue' from the 15th on.
  const days = daysFromTo(today, dueDate.slice(0, 10))
  // NaN must be caught by name: both comparisons below are false for it, so an unreadable date
  // would end up as 'overdue'.
  if (Number.isNaN(days) || days > daysBefore) return null
  return days > 0 ? 'upcoming' : days === 0 ? 'today' : 'overdue'
}

/**
 * The keys are the stages that companyWhatsappDueStage returns, so a new stage needs an entry in
 * both tables.
 */
const bookletEvents = { upcoming: 'booklet_upcoming', today: 'booklet_due', overdue: 'booklet_overdue' }
const accountStatus = { upcoming: 'A vencer', today: 'Vence hoje', overdue: 'Vencida' }

/**
 * A row of dueInstallments; names and nullability have to follow its SELECT. The phone is never
 * null, since the COALESCE there ends in an empty string.
 */
type DueInstallment = {
  id: number
  credit_sale_id: number
  customer_id: number
  due_date: string
  amount: number
  paid_amount: number
  installment_number: number
  installments: number
  booklet_enabled: number
  booklet_code: string | null
  booklet_charge_type: string | null
  customer_name: string
  phone: string
  sale_number: string | null
}

/**
 * The text must end inside its WHERE clause, because installmentNow appends one more condition; an
 * ORDER BY here would break that. The sale's own number goes before the customer's, and NULLIF
 * keeps an empty one from winning. There is no lower limit on the date, so an overdue installment
 * is found again every day until it is settled.
 */
export const dueInstallments = `
  SELECT i.id, i.credit_sale_id, c.customer_id, i.due_date, i.amount, i.paid_amount, i.installment_number, c.installments,
    c.booklet_enabled, c.booklet_code, c.booklet_charge_type, customers.name AS customer_name,
    COALESCE(NULLIF(c.whatsapp, ''), NULLIF(customers.whatsapp, ''), customers.phone, '') AS phone,
    s.number AS sale_number
  FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id
    JOIN customers ON customers.id = c.customer_id LEFT JOIN sales s ON s.id = c.sale_id
  WHERE ${owed('i.')} AND i.due_date <= ? AND c.status <> 'cancelled' AND c.reminder_enabled = 1`

/** What customers owe on store credit up to a day, each with its reminder for today. */
export function installmentReminders(today: string, horizon: string, daysBefore: number): Reminder[] {
  return statement<DueInstallment>(state.db, dueInstallments)
    .all(horizon)
    .flatMap(due => {
      const stage = companyWhatsappDueStage(due.due_date, today, daysBefore)
      if (!stage) return []
      // Two installments of one sale share the entityId, so the qualifier has to carry the
      // installment's id. The day in it makes tomorrow's reminder a new message, while a second
      // look today meets the same key, as in due-7-2026-03-11.
      const known = {
        event: due.booklet_enabled ? bookletEvents[stage] : 'debt_reminder',
        entityId: String(due.credit_sale_id),
        qualifier: `due-${due.id}-${today}`,
        phone: due.phone,
      }
      // The message repeats the same identity fields, so the key it is queued under equals the one
      // the scan looked up.
      return { ...known, message: () => ({ ...known, ...installmentMessage(due, today) }) }
    })
}

/**
 * localInstallmentId and reminderDate are what isStillTrue goes by: it turns the message down once
 * the day is over or the installment is no longer owed.
 */
const installmentMessage = (due: DueInstallment, today: string) => ({
  localInstallmentId: due.id,
  reminderDate: today,
  customerKey: String(due.customer_id),
  consentGranted: true as const,
  context: installmentContext(due, today),
})

function installmentContext(due: DueInstallment, today: string) {
  const sale = `#${due.sale_number || due.credit_sale_id}`
  // Counted from the due date to today, the other way round than in companyWhatsappDueStage. Two
  // days late gives 2; three days early gives -3, which is raised to 0.
  const late = Math.max(0, daysFromTo(due.due_date.slice(0, 10), today))
  const { address, pixPayload } = chargeOf(bookletInstallment(due.id)!, due)
  return {
    store_name: companyWhatsappStoreName(),
    customer_name: due.customer_name,
    reference: due.booklet_enabled
      ? `Carnê ${due.booklet_code || due.credit_sale_id} • venda ${sale}`
      : `Venda ${sale}`,
    amount: toCents(openBalance(due)),
    due_date: due.due_date,
    installments_summary: companyWhatsappInstallments(due.credit_sale_id),
    payment_url: address,
    pix_copy_paste: pixPayload,
    overdue: late > 0,
    days_overdue: late,
    booklet_code: due.booklet_code ?? '',
    installment_number: due.installment_number || 1,
    installment_count: due.installments || 1,
  }
}

/** What the reminder of an installment says by now; nothing where nobody is to be reminded any more. */
export function installmentNow(id: number, today: string): ReturnType<typeof installmentContext> | undefined {
  // Dates are compared as text, and '9999' sorts after those of earlier years, so the date limit
  // falls away. The other conditions stay: a paid, cancelled or silenced installment gives
  // undefined.
  const due = statement<DueInstallment>(state.db, `${dueInstallments} AND i.id = ?`).get('9999', id)
  return due && installmentContext(due, today)
}

type DueAccount = {
  id: number
  type: 'payable' | 'receivable'
  description: string
  amount: number
  paid_amount: number
  due_date: string
  customer_id: number | null
  customer_name: string | null
  phone: string
}

/**
 * Entries that mirror an installment are left out, as installmentReminders already covers them.
 * The IS NOT NULL is essential: with a single NULL in the list, NOT IN would never be true and no
 * entry would be found.
 */
const dueAccounts = `
  SELECT a.id, a.type, a.description, a.amount, COALESCE(a.paid_amount, 0) AS paid_amount, a.due_date, a.customer_id,
    customers.name AS customer_name, COALESCE(NULLIF(customers.whatsapp, ''), customers.phone, '') AS phone
  FROM accounts a LEFT JOIN customers ON customers.id = a.customer_id
  WHERE ${accountOwed('a.')} AND a.due_date <= ?
    AND a.id NOT IN (SELECT account_id FROM credit_installments WHERE account_id IS NOT NULL)`

/**
 * With an endless lead time no entry is too early, so one due in 40 days reads 'A vencer' instead
 * of having no stage. Of a bill of 900 with 400 paid, the amount is 50000 cents.
 */
const accountContext = (due: DueAccount, today: string) => ({
  store_name: companyWhatsappStoreName(),
  customer_name: due.type === 'payable' ? 'Administrador' : (due.customer_name ?? ''),
  reference: due.description,
  amount: toCents(due.amount - due.paid_amount),
  due_date: due.due_date,
  status: accountStatus[companyWhatsappDueStage(due.due_date, today, Number.POSITIVE_INFINITY)!],
})

/** The same for an entry of the ledger. */
export function accountNow(id: number, today: string): ReturnType<typeof accountContext> | undefined {
  const due = statement<DueAccount>(state.db, `${dueAccounts} AND a.id = ?`).get('9999', id)
  return due && accountContext(due, today)
}

/** Bills, for the owner, and what customers owe besides store credit; only where the shop wants to be reminded of them. */
export function accountReminders(today: string, horizon: string, daysBefore: number): Reminder[] {
  if (getSetting('whatsapp_accounts_reminders_enabled') !== '1') return []
  const owner = getSetting('whatsapp_finance_owner_phone')
  return statement<DueAccount>(state.db, dueAccounts)
    .all(horizon)
    .flatMap(due => {
      if (!companyWhatsappDueStage(due.due_date, today, daysBefore)) return []
      const pays = due.type === 'payable'
      // The phone is part of the identity, so once the owner's number changes, the same bill is a
      // new message to the new number on the same day.
      const known = {
        event: pays ? 'account_payable' : 'account_reminder',
        entityId: `account-${due.id}`,
        qualifier: `due-${today}`,
        phone: pays ? owner : due.phone,
      }
      // Spreading a null customer_id adds nothing, so a bill without a customer carries no
      // customerKey at all.
      const message = (): CompanyMessage => ({
        ...known,
        localAccountId: due.id,
        reminderDate: today,
        ...(due.customer_id && { customerKey: String(due.customer_id) }),
        consentGranted: true,
        context: accountContext(due, today),
      })
      return { ...known, message }
    })
}
