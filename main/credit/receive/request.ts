import { shiftDate } from '../../../common/dates'
import { idOf, numberOf, textOf } from '../../../common/fields'
import { roundCurrency, toCents } from '../../../common/money'
import { creditInterest, installmentDates } from '../../../common/pricing/installments'
import type { Approver } from '../../access/authorize'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { openBalance } from '../open-balance'
import { assertOwnDebts } from '../owner/owner'
import type { CreditInstallmentRow } from '../rows'
import { wholeOf } from '../sale/terms'
import { askedAmount, askedDay, askedMethod, askedNote, askedPaymentDate, splitExcess } from './asked'

/** How what is left after a part was paid is spread over new dates. What is left out comes from the shop's settings. */
export type CarryRequest = {
  rescheduleInstallments?: number | string
  firstDueDate?: string
  interestPercent?: number | string
  interestMode?: 'total' | 'monthly'
}

export type CreditReceiveRequest = CarryRequest & {
  installmentId: number
  /** Left out or empty: the whole balance. */
  amount?: number | string | null
  /** What the operator was shown. A debt that changed since is looked at again before money is taken for it. */
  expectedBalance?: number
  paymentDate?: string
  paymentMethod?: string
  note?: string
  /** Where the customer brings more than is owed. Only cash is handed back. */
  excessDisposition?: 'change' | 'store_credit'
}

/** An installment with what its payment has to know of the debt. */
export type Due = CreditInstallmentRow & {
  id: number
  sale_id: number
  customer_id: number
  source: string
  customer_name: string
  sale_number: string
}

/** What moves on to later installments. */
export type Carry = {
  base: number
  percent: number
  mode: 'total' | 'monthly'
  interest: number
  total: number
  dates: string[]
}

export type Payment = {
  due: Due
  approver: Approver
  /** Of the installment, before. */
  balance: number
  tendered: number
  applied: number
  date: string
  method: string
  note: string
  /** Null when everything is paid. */
  carry: Carry | null
} & ReturnType<typeof splitExcess>

/** Everything that can be refused is refused here, before anything is written. */
export function paymentOf(request: CreditReceiveRequest, approver: Approver): Payment {
  const due = dueInstallment(request.installmentId)
  assertOwnDebts(due.credit_sale_id)
  const balance = openBalance(due)
  if (request.expectedBalance !== undefined && toCents(request.expectedBalance) !== toCents(balance))
    throw new Error('A dívida mudou. Atualize a conferência antes de receber.')
  const tendered = askedAmount(request.amount) ?? balance
  if (!(tendered > 0)) throw new Error('Informe um valor recebido maior que zero.')
  const applied = Math.min(tendered, balance)
  const date = askedPaymentDate(request.paymentDate)
  const method = askedMethod(request.paymentMethod)
  const left = roundCurrency(balance - applied)
  return {
    due,
    approver,
    balance,
    tendered,
    applied,
    date,
    method,
    note: askedNote(request.note),
    ...splitExcess(roundCurrency(tendered - applied), method, request.excessDisposition),
    carry: left > 0 ? carryOf(left, date, due, request) : null,
  }
}

function dueInstallment(installmentId: unknown): Due {
  const due = statement<Due>(
    state.db,
    `SELECT i.*, c.sale_id, c.customer_id, c.source, customers.name AS customer_name,
       COALESCE(NULLIF(s.number, ''), s.id) AS sale_number
     FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id AND c.status <> 'cancelled'
       JOIN customers ON customers.id = c.customer_id LEFT JOIN sales s ON s.id = c.sale_id
     WHERE i.id = ? AND i.status IN ('open', 'overdue')`,
  ).get(idOf(installmentId))
  if (!due) throw new Error('Parcela inválida ou já paga.')
  return due
}

/** What a debt from before this program has left carries no interest. */
function carryOf(base: number, paidOn: string, { source }: Due, request: CarryRequest): Carry {
  // Three cents make no four installments.
  const most = Math.min(36, toCents(base))
  const count = wholeOf(request.rescheduleInstallments, 'credit_default_installments', 1, most)
  const asked = textOf(request.interestPercent) || getSetting('credit_default_interest_percent')
  const percent = source === 'imported' ? 0 : Math.min(100, Math.max(0, numberOf(asked)))
  const mode = (request.interestMode || getSetting('credit_interest_mode')) === 'total' ? 'total' : 'monthly'
  const first =
    askedDay(request.firstDueDate, 'Informe uma data válida para o primeiro novo vencimento.') ||
    shiftDate(paidOn, wholeOf('', 'credit_default_due_days', 30, 365))
  if (first <= paidOn) throw new Error('O primeiro novo vencimento deve ser depois da data do pagamento.')
  const interest = creditInterest(base, percent, mode, count)
  return { base, percent, mode, interest, total: roundCurrency(base + interest), dates: installmentDates(first, count) }
}
