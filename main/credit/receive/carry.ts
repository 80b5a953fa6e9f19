import { roundCurrency, splitCurrency } from '../../../common/money'
import { accounts } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { addInstallment, moveInstallment, resizeInstallment } from '../installment'
import { openBalance } from '../open-balance'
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
  /** All that is to be paid on that day, with what the installment asked for before. Older receipts never knew. */
  due?: number
}

type Part = { dueDate: string; interest: number; amount: number }

/**
 * An installment of which only a part came in ends at that part. What is left moves on to the ones behind it, and to new
 * ones where there are too few. It may put off their dates, but brings none forward: those were agreed with the customer.
 */
export function carryOver(due: Due, carry: Carry, receipt: string, stamp: string): CarryShare[] {
  const principals = splitCurrency(carry.base, carry.dates.length)
  const interests = splitCurrency(carry.interest, carry.dates.length)
  const following = statement<CreditInstallmentRow>(
    state.db,
    `SELECT * FROM credit_installments WHERE credit_sale_id = ? AND installment_number > ?
       AND status IN ('open', 'overdue') ORDER BY installment_number, id`,
  ).all(due.credit_sale_id, due.installment_number)

  return carry.dates.map((date, index) => {
    const [principal, interest] = [principals[index]!, interests[index]!]
    const amount = roundCurrency(principal + interest)
    const next = following[index]
    const dueDate = next && next.due_date > date ? next.due_date : date
    const part: Part = { dueDate, interest, amount }
    const taken = next ? addTo(next, part, receipt, stamp) : addAnother(due, part, receipt, stamp)
    const whole = roundCurrency(amount + (next ? openBalance(next) : 0))
    return { ...taken, dueDate, principal, interest, amount, due: whole }
  })
}

const noteOf = (receipt: string) => `Saldo redistribuído pelo recibo ${receipt}.`

function addTo(next: CreditInstallmentRow, part: Part, receipt: string, stamp: string) {
  const id = next.id!
  moveInstallment(id, part.dueDate, stamp)
  const amount = roundCurrency(next.amount + part.amount)
  resizeInstallment(id, { amount, interest_amount: roundCurrency(next.interest_amount + part.interest) }, stamp)
  if (next.account_id) addAccountNote(next.account_id, noteOf(receipt))
  return { installmentId: id, installmentNumber: next.installment_number }
}

function addAnother(due: Due, part: Part, receipt: string, stamp: string) {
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
  const installmentId = addInstallment(
    {
      credit_sale_id: due.credit_sale_id,
      installment_number: installmentNumber,
      due_date: part.dueDate,
      interest_amount: part.interest,
      amount: part.amount,
      account_id: accountId,
    },
    stamp,
  )
  return { installmentId, installmentNumber }
}

/** The ledger's notes are read from the top, the latest line last. */
export function addAccountNote(accountId: number, line: string): void {
  statement(
    state.db,
    "UPDATE accounts SET note = trim(COALESCE(note, '') || char(10) || ?, char(10) || ' ') WHERE id = ?",
  ).run(line, accountId)
}
