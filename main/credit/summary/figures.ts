import { roundCurrency } from '../../../common/money'
import { readCurrent } from '../../database/caches/read-current'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { looseReceivables } from '../loose-receivables'
import type { CreditCustomerSummary, CreditSummaryTotals } from './types'

const left = 'MAX(0, i.amount - i.paid_amount)'
const owing = "i.status IN ('open', 'overdue')"
const overdue = "i.status = 'overdue'"
const dueSoon = "i.status = 'open' AND i.due_date BETWEEN @today AND @soon"
const valid = "i.status <> 'cancelled'"
const booklet = 'c.booklet_enabled = 1'

const sum = (value: string, of: string) => `ROUND(TOTAL(${value}) FILTER (WHERE ${of}), 2)`
const count = (of: string) => `COUNT(*) FILTER (WHERE ${of})`

const installments = `
  SELECT ${sum(left, owing)} AS open, ${sum(left, overdue)} AS overdue, ${count(overdue)} AS overdueCount,
    ${sum(left, dueSoon)} AS dueSoon, ${count(dueSoon)} AS dueSoonCount, ${sum('i.interest_amount', owing)} AS interest,
    ${sum('i.principal_amount', valid)} AS principalContract,
    ${sum('i.interest_amount - i.late_interest_amount', valid)} AS interestContract,
    ${sum('i.late_interest_amount', valid)} AS lateInterest, ${sum('i.discount_amount', valid)} AS discounts,
    ${sum('i.paid_amount', "i.status = 'paid'")} AS paidInstallments, ${count(booklet)} AS bookletInstallments,
    ${sum(left, `${booklet} AND ${overdue}`)} AS bookletOverdue, ${count(`${booklet} AND ${overdue}`)} AS bookletOverdueCount
  FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id WHERE c.status <> 'cancelled'`

const received = `
  SELECT ROUND(TOTAL(amount), 2) AS receivedToday, COUNT(*) AS receivedTodayCount
  FROM credit_payments WHERE payment_date = ?`

type Received = Pick<CreditSummaryTotals, 'receivedToday' | 'receivedTodayCount'>

/** What the whole company is owed and got. Another filter or page of the list asks for the same again. */
export const creditTotals = (today: string, soon: string): CreditSummaryTotals =>
  readCurrent(state.db, `store credit figures ${today} ${soon}`, () => {
    const { db } = state
    const totals = statement<Omit<CreditSummaryTotals, keyof Received>>(db, installments).get({ today, soon })!
    const loose = looseReceivables(today)
    return {
      ...totals,
      open: roundCurrency(totals.open + loose.open),
      overdue: roundCurrency(totals.overdue + loose.overdue),
      ...statement<Received>(db, received).get(today)!,
    }
  })

const ofCustomer = `
  SELECT customers.id, customers.name, COALESCE(customers.document, '') AS document,
    COALESCE(NULLIF(customers.whatsapp, ''), customers.phone, '') AS whatsapp,
    ${sum(left, owing)} AS open_total, ${sum(left, `${booklet} AND ${owing}`)} AS booklet_total,
    ${sum(left, `NOT ${booklet} AND ${owing}`)} AS fiado_total, ${sum(left, overdue)} AS overdue_total,
    ${count(`${owing} AND ${left} > 0.004`)} AS open_installments
  FROM customers LEFT JOIN credit_sales c ON c.customer_id = customers.id AND c.status <> 'cancelled'
    LEFT JOIN credit_installments i ON i.credit_sale_id = c.id
  WHERE customers.id = ? GROUP BY customers.id`

/** What one customer owes; null for one that does not exist. */
export function creditCustomerSummary(customerId: number, today: string): CreditCustomerSummary | null {
  type Own = Omit<CreditCustomerSummary, 'open' | 'booklet' | 'fiado' | 'overdue' | 'openInstallments'>
  const own = statement<Own>(state.db, ofCustomer).get(customerId)
  if (!own) return null
  const loose = looseReceivables(today, customerId)
  return {
    ...own,
    open: roundCurrency(own.open_total + loose.open),
    booklet: own.booklet_total,
    fiado: roundCurrency(own.fiado_total + loose.open),
    overdue: roundCurrency(own.overdue_total + loose.overdue),
    openInstallments: own.open_installments,
  }
}
