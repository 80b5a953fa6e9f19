import { roundCurrency } from '../../../common/money'
import { readCurrent } from '../../database/caches/read-current'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { looseReceivables } from '../loose-receivables'
import { owed } from '../open-balance'
import { standing } from '../receive/details'
import type { CreditCustomerSummary, CreditSummaryTotals } from './types'

const left = 'MAX(0, i.amount - i.paid_amount)'
const owing = "i.status IN ('open', 'overdue')"
const overdue = "i.status = 'overdue'"
const dueSoon = "i.status = 'open' AND i.due_date BETWEEN @today AND @soon"
const booklet = 'c.booklet_enabled = 1'

const sum = (value: string, of = 'TRUE') => `ROUND(TOTAL(${value}) FILTER (WHERE ${of}), 2)`
const count = (of: string) => `COUNT(*) FILTER (WHERE ${of})`

/* Read apart: an index knows what is owed, and years of paid installments are only added up. */
const stillOwed = `
  SELECT ${sum(left)} AS open, ${sum(left, overdue)} AS overdue, ${count(overdue)} AS overdueCount,
    ${sum(left, dueSoon)} AS dueSoon, ${count(dueSoon)} AS dueSoonCount, ${sum('i.interest_amount')} AS interest,
    ${sum(left, `${booklet} AND ${overdue}`)} AS bookletOverdue, ${count(`${booklet} AND ${overdue}`)} AS bookletOverdueCount
  FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id
  WHERE c.status <> 'cancelled' AND ${owed('i.')}`
const everAgreed = `
  SELECT ROUND(TOTAL(principal_amount), 2) AS principalContract,
    ROUND(TOTAL(interest_amount) - TOTAL(late_interest_amount), 2) AS interestContract,
    ROUND(TOTAL(late_interest_amount), 2) AS lateInterest, ROUND(TOTAL(discount_amount), 2) AS discounts,
    ROUND(TOTAL(paid_amount) FILTER (WHERE status = 'paid'), 2) AS paidInstallments
  FROM credit_installments
  WHERE status <> 'cancelled' AND credit_sale_id NOT IN (SELECT id FROM credit_sales WHERE status = 'cancelled')`
const inBooklets = `
  SELECT COUNT(*) AS bookletInstallments FROM credit_sales c JOIN credit_installments i ON i.credit_sale_id = c.id
  WHERE ${booklet} AND c.status <> 'cancelled'`
const received = `
  SELECT ROUND(TOTAL(amount), 2) AS receivedToday, COUNT(*) AS receivedTodayCount
  FROM credit_payments WHERE payment_date = @today AND ${standing()}`

export type Owed = Pick<
  CreditSummaryTotals,
  | 'open'
  | 'overdue'
  | 'overdueCount'
  | 'dueSoon'
  | 'dueSoonCount'
  | 'interest'
  | 'bookletOverdue'
  | 'bookletOverdueCount'
>

/** What the whole company is owed. */
export function creditOwed(today: string, soon: string): Owed {
  const figures = statement<Owed>(state.db, stillOwed).get({ today, soon })!
  const loose = looseReceivables(today)
  return {
    ...figures,
    open: roundCurrency(figures.open + loose.open),
    overdue: roundCurrency(figures.overdue + loose.overdue),
    overdueCount: figures.overdueCount + loose.overdueCount,
  }
}

/** The same, with what was agreed and paid in all the years. Another filter or page of the list asks for it again. */
export const creditTotals = (today: string, soon: string): CreditSummaryTotals =>
  readCurrent(state.db, `store credit figures ${today} ${soon}`, () =>
    Object.assign(
      creditOwed(today, soon),
      ...[everAgreed, inBooklets, received].map(sql =>
        statement<Partial<CreditSummaryTotals>>(state.db, sql).get({ today, soon }),
      ),
    ),
  )

const ofCustomer = `
  SELECT customers.id, customers.name, COALESCE(customers.document, '') AS document,
    COALESCE(NULLIF(customers.whatsapp, ''), customers.phone, '') AS whatsapp,
    ${sum(left, owing)} AS open_total, ${sum(left, `${booklet} AND ${owing}`)} AS booklet_total,
    ${sum(left, `NOT ${booklet} AND ${owing}`)} AS fiado_total, ${sum(left, overdue)} AS overdue_total,
    ${count(owed('i.'))} AS open_installments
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
