import { calendarDay } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import { roundCurrency, splitCurrency, toCents } from '../../../common/money'
import { monthsAfter } from '../../../common/pricing/installments'
import { creditSales } from '../../database/schema/credit'
import { accounts } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { addInstallment, cancelInstallment, removeInstallments } from '../installment'
import { chargeStandsRefusal, hasLiveCharge } from '../live-charge'
import { accountTexts } from '../mirror'
import { installmentsOf, recalculateOrEnd, type StoredCredit, type StoredInstallment } from '../status/credit-sale'

/** How a debt that no sale here made is to be paid. */
export type Agreement = {
  /** "2026-08-31"; the other installments follow by calendar months. */
  nextDueDate: string
  /** With those that are paid already. */
  totalInstallments: number
  paidInstallments: number
  /** As it was agreed. The balance is spread evenly all the same. */
  installmentAmount: number
  note: string
}

/**
 * Puts a new schedule in the place of what is still to be paid of a debt. What was paid stays. Part of the caller's
 * transaction.
 */
export function rebuildImportedDebtSchedule(
  credit: StoredCredit,
  owed: number,
  agreement: Agreement,
  stamp: string,
): void {
  const balance = Math.max(0, roundCurrency(owed))
  const paid = Math.max(0, Math.trunc(agreement.paidInstallments))
  const total = Math.max(paid + 1, Math.trunc(agreement.totalInstallments))
  // Three cents make no four installments.
  const count = Math.min(total - paid, Math.max(1, toCents(balance)))
  const agreed = {
    interest_percent: 0,
    agreement_note: agreement.note.slice(0, 1500),
    agreement_next_due_date: calendarDay(agreement.nextDueDate) || businessDate(),
    agreement_installment_amount: roundCurrency(agreement.installmentAmount) || roundCurrency(balance / count),
    agreement_total_installments: total,
    agreement_paid_installments: paid,
  }

  const before = installmentsOf(credit.id)
  const unpaid = before.filter(({ status }) => status === 'open' || status === 'overdue')
  dropUnpaid(credit, unpaid, stamp)
  updateRow(state.db, creditSales, credit.id, agreed)
  // Numbered on from what is paid.
  const paidHere = before.filter(({ status }) => status === 'paid').map(installment => installment.installment_number)
  if (balance) addSchedule({ ...credit, ...agreed }, Math.max(paid, ...paidHere), splitCurrency(balance, count), stamp)
  recalculateOrEnd(credit, stamp)
}

/** Installments that nobody has paid anything of go. One whose payment was taken back keeps that history. */
function dropUnpaid(credit: StoredCredit, unpaid: readonly StoredInstallment[], stamp: string): void {
  const { db } = state
  const customer = () => customerOf(credit).name
  if (unpaid.some(hasLiveCharge)) throw new Error(`${customer()}: ${chargeStandsRefusal}`)
  if (unpaid.some(({ paid_amount }) => paid_amount > 0))
    throw new Error(
      `${customer()} já pagou uma parte de uma parcela em aberto. Receba o restante dela antes de mudar o saldo ou o acordo desta dívida.`,
    )
  for (const { id, account_id } of unpaid) {
    if (statement(db, 'SELECT 1 FROM credit_payments WHERE installment_id = ?').get(id)) {
      cancelInstallment(id, stamp)
      continue
    }
    removeInstallments([id])
    statement(db, 'DELETE FROM accounts WHERE id = ?').run(account_id)
  }
}

/** By calendar months from the agreed day on. */
function addSchedule(credit: StoredCredit, after: number, amounts: readonly number[], stamp: string): void {
  const { db } = state
  const texts = accountTexts(credit)
  const person = customerOf(credit).name
  const times = { created_at: stamp, updated_at: stamp }
  for (const [index, amount] of amounts.entries()) {
    const number = after + index + 1
    const label = `${number}/${after + amounts.length}`
    const dueDate = monthsAfter(credit.agreement_next_due_date!, index)
    const accountId = insertRow(db, accounts, {
      type: 'receivable',
      ...texts(label),
      person,
      amount,
      due_date: dueDate,
      note: credit.agreement_note,
      customer_id: credit.customer_id,
      document_number: textOf(credit.external_reference) || textOf(credit.import_key),
      payment_method: credit.source === 'manual_debt' ? 'Dívida manual' : 'Dívida importada',
      ...times,
    })
    addInstallment(
      { credit_sale_id: credit.id, installment_number: number, due_date: dueDate, amount, account_id: accountId },
      stamp,
    )
  }
}

const customerOf = ({ customer_id }: StoredCredit) =>
  statement<{ name: string }>(state.db, 'SELECT name FROM customers WHERE id = ?').get(customer_id)!
