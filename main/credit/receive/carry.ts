import { roundCurrency, splitCurrency } from '../../../common/money'
import { creditInstallments } from '../../database/schema/credit'
import { accounts } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import type { CreditInstallmentRow } from '../rows'
import type { Carry, Due } from './request'

/** What an installment took over of the rest of another one. */
export type CarryShare = {
  installmentId: number
  installmentNumber: number
  dueDate: string
  principal: number
  interest: number
  amount: number
}

type Part = { dueDate: string; principal: number; interest: number; amount: number; status: 'open' | 'overdue' }

/**
 * An installment of which only a part came in ends at that part. What is left moves on to the ones behind it, on new dates,
 * and to new ones where there are too few.
 */
export function carryOver(due: Due, carry: Carry, receipt: string, stamp: string): CarryShare[] {
  const today = businessDate()
  const principals = splitCurrency(carry.base, carry.dates.length)
  const interests = splitCurrency(carry.interest, carry.dates.length)
  const following = statement<CreditInstallmentRow>(
    state.db,
    `SELECT * FROM credit_installments WHERE credit_sale_id = ? AND installment_number > ?
       AND status IN ('open', 'overdue') ORDER BY installment_number, id`,
  ).all(due.credit_sale_id, due.installment_number)

  return carry.dates.map((dueDate, index) => {
    const [principal, interest] = [principals[index]!, interests[index]!]
    const amount = roundCurrency(principal + interest)
    const part: Part = { dueDate, principal, interest, amount, status: dueDate < today ? 'overdue' : 'open' }
    const next = following[index]
    const taken = next ? addTo(next, part, receipt, stamp) : addInstallment(due, part, receipt, stamp)
    return { ...taken, dueDate, principal, interest, amount }
  })
}

const noteOf = (receipt: string) => `Saldo redistribuído pelo recibo ${receipt}.`

function addTo(next: CreditInstallmentRow, part: Part, receipt: string, stamp: string) {
  const { db } = state
  const id = next.id!
  updateRow(db, creditInstallments, id, {
    due_date: part.dueDate,
    principal_amount: roundCurrency(next.principal_amount + part.principal),
    interest_amount: roundCurrency(next.interest_amount + part.interest),
    amount: roundCurrency(next.amount + part.amount),
    status: part.status,
    paid_at: null,
    // It has another day to be late from.
    late_interest_started_on: '',
    late_interest_units_applied: 0,
    updated_at: stamp,
  })
  if (next.account_id) addAccountNote(next.account_id, noteOf(receipt))
  return { installmentId: id, installmentNumber: next.installment_number }
}

function addInstallment(due: Due, part: Part, receipt: string, stamp: string) {
  const { db } = state
  const last = statement<{ number: number }>(
    db,
    'SELECT MAX(installment_number) AS number FROM credit_installments WHERE credit_sale_id = ?',
  ).get(due.credit_sale_id)!
  const installmentNumber = last.number + 1
  const times = { created_at: stamp, updated_at: stamp }
  const accountId = insertRow(db, accounts, {
    type: 'receivable',
    description: `Fiado venda ${due.sale_number} - saldo reparcelado`,
    person: due.customer_name,
    amount: part.amount,
    due_date: part.dueDate,
    category: 'Fiado / convênio',
    note: noteOf(receipt),
    customer_id: due.customer_id,
    document_number: due.sale_number,
    installment: String(installmentNumber),
    payment_method: 'Fiado',
    ...times,
  })
  const installmentId = insertRow(db, creditInstallments, {
    credit_sale_id: due.credit_sale_id,
    installment_number: installmentNumber,
    due_date: part.dueDate,
    principal_amount: part.principal,
    interest_amount: part.interest,
    amount: part.amount,
    status: part.status,
    account_id: accountId,
    ...times,
  })
  return { installmentId, installmentNumber }
}

/** The ledger's notes are read from the top, the latest line last. */
export function addAccountNote(accountId: number, line: string): void {
  statement(
    state.db,
    "UPDATE accounts SET note = trim(COALESCE(note, '') || char(10) || ?, char(10) || ' ') WHERE id = ?",
  ).run(line, accountId)
}
