import { toCents } from '../../../common/money'
import { digitsOf } from '../../../common/text'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { standing } from '../receive/details'
import type { CreditInstallmentRow, CreditPaymentRow, CreditSaleRow } from '../rows'

type Customer = {
  id: number
  whatsapp: string | null
  phone: string | null
  active: number | null
  deleted_at: string | null
}

export type StatementRow = {
  number: string
  date: string
  status: string
  totalCents: number
  paidCents: number
  balanceCents: number
  /** Empty when nothing is to be paid. */
  nextDue: string
  items: { name: string; quantity: number; totalCents: number }[]
  installments: { number: number; dueDate: string; amountCents: number; paidCents: number; status: string }[]
  payments: { date: string; amountCents: number; method: string }[]
}

/** What customers can look up about their debts in the shop's online store. */
export type CustomerStatement = { customerKey: string; phone: string; active: boolean; rows: StatementRow[] }

const cents = (amount: unknown) => Math.max(0, toCents(amount))

/** Digits, with the country code in front of a national number. */
export function phone(text: unknown): string {
  const digits = digitsOf(text)
  return digits.length === 10 || digits.length === 11 ? `55${digits}` : digits
}

export function customerStatement(customer: Customer): CustomerStatement {
  const debts = statement<CreditSaleRow & { id: number; number: string }>(
    state.db,
    `SELECT c.*, COALESCE(NULLIF(s.number, ''), 'FIADO-' || c.id) AS number
     FROM credit_sales c LEFT JOIN sales s ON s.id = c.sale_id
     WHERE c.customer_id = ? ORDER BY c.created_at DESC, c.id DESC LIMIT 500`,
  ).all(customer.id)
  return {
    customerKey: String(customer.id),
    phone: phone(customer.whatsapp || customer.phone),
    active: customer.active !== 0 && !customer.deleted_at,
    rows: debts.map(statementRow),
  }
}

function statementRow(debt: CreditSaleRow & { id: number; number: string }): StatementRow {
  const all = <Row>(sql: string, id: number) => statement<Row>(state.db, sql).all(id)
  const installments = all<CreditInstallmentRow>(
    'SELECT * FROM credit_installments WHERE credit_sale_id = ? ORDER BY installment_number, id',
    debt.id,
  )
  const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0)
  const owed =
    debt.status === 'cancelled' ? [] : installments.filter(({ status }) => status !== 'cancelled' && status !== 'paid')
  return {
    number: debt.number,
    date: debt.created_at,
    status: debt.status,
    totalCents: cents(debt.total_due),
    paidCents: sum(installments.filter(({ status }) => status !== 'cancelled').map(row => cents(row.paid_amount))),
    balanceCents: sum(owed.map(row => cents(row.amount - row.paid_amount))),
    nextDue: owed.map(row => row.due_date).sort()[0] ?? '',
    items: all<{ description: string; quantity: number; total: number }>(
      'SELECT description, quantity, total FROM sale_items WHERE sale_id = ? ORDER BY id',
      debt.sale_id,
    ).map(({ description, quantity, total }) => ({ name: description, quantity, totalCents: cents(total) })),
    installments: installments.map(row => ({
      number: row.installment_number,
      dueDate: row.due_date,
      amountCents: cents(row.amount),
      paidCents: cents(row.paid_amount),
      status: row.status,
    })),
    payments: all<CreditPaymentRow>(
      `SELECT * FROM credit_payments WHERE credit_sale_id = ? AND ${standing()} ORDER BY payment_date, id`,
      debt.id,
    ).map(row => ({ date: row.payment_date, amountCents: cents(row.amount), method: row.payment_method ?? '' })),
  }
}
