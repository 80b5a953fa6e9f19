/*
 * Turns a supplier's detail into lines for a history list, one kind for open bills and one for
 * purchases. A bill's line carries what is left, so 100 with 40 paid shows 60, and a bill whose
 * status is not open drops out. Due dates are sorted and compared with today as text, which
 * follows the calendar only while they are written year first. Purchases keep the order in which
 * they came, cut at 20.
 */
import { numberOf, textOf } from '../../../common/fields'
import type { ResultOf } from '../../../main/program/channels'
import { dayText, dueText } from '../../customers/list/figures'
import { type HistoryLine, isOpen } from '../../customers/list/lines'
import { formatShortDate, todayLocal } from '../../shell/words/dates'

type SupplierDetail = ResultOf<'supplier:detail'>

/** What is still to be paid to him, the next due first. */
export const openBills = ({ payables }: SupplierDetail, today = todayLocal()): HistoryLine[] =>
  payables
    .map(bill => ({ ...bill, left: numberOf(bill.amount) - numberOf(bill.paid_amount), due: textOf(bill.due_date) }))
    .filter(({ status, left }) => status === 'open' && isOpen(left))
    .sort((one, other) => one.due.localeCompare(other.due))
    .map(({ id, description, left, due }) => ({
      key: `bill-${id}`,
      day: formatShortDate(due),
      name: textOf(description) || 'Conta a pagar',
      note: due && dueText(due, due < today),
      late: due !== '' && due < today,
      amount: left,
      saleId: 0,
    }))

/**
 * Invoice number 123 gives NF 123; without a number, the purchase with id 7 is called Compra 7.
 */
export const nameOfPurchase = ({ id, invoice_number }: SupplierDetail['purchases'][number]): string =>
  textOf(invoice_number) ? `NF ${textOf(invoice_number)}` : `Compra ${id}`

/** What was bought from him lately. */
export const lastPurchases = ({ purchases }: SupplierDetail): HistoryLine[] =>
  purchases.slice(0, 20).map(purchase => ({
    key: `purchase-${purchase.id}`,
    day: formatShortDate(textOf(purchase.entry_date).slice(0, 10)),
    name: nameOfPurchase(purchase),
    note: `entrada em ${dayText(textOf(purchase.entry_date))}`,
    amount: numberOf(purchase.total),
    saleId: 0,
  }))
