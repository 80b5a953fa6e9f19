import { roundCurrency } from '../../../common/money'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { creditSaleOpenBalance, settledBelow } from '../open-balance'
import type { CreditPaymentRow } from '../rows'

export type CreditPaymentDetails = CreditPaymentRow & {
  id: number
  installment_number: number
  due_date: string
  /** How many the debt has. */
  installments: number
  sale_id: number
  source: string
  booklet_enabled: number
  booklet_code: string
  customer_name: string
  customer_document: string
  customer_phone: string
  sale_number: string
}

/** What a debt is called: by its sale, its booklet or itself. For a query with the aliases `s` and `c`. */
export const debtNumber = "COALESCE(NULLIF(s.number, ''), NULLIF(c.booklet_code, ''), 'FIADO-' || c.id)"

/** A payment that nobody took back. The row that takes money back is none itself. */
export const standing = (payment = '') =>
  `${payment}amount > 0 AND ${payment}id NOT IN (SELECT payment_id FROM credit_status_reversals)`

/** Whether a payment of store credit went back since, by its id or the number of its receipt. */
export const wasTakenBack = (payment: number | string | undefined): boolean =>
  statement(
    state.db,
    `SELECT 1 FROM credit_payments p JOIN credit_status_reversals r ON r.payment_id = p.id
     WHERE ${typeof payment === 'string' ? 'p.receipt_number' : 'p.id'} = ?`,
  ).get(payment ?? 0) !== undefined

/** Payments with what their receipts tell of installment, debt and customer. The condition follows. */
export const paymentsWithDetails = `
  SELECT p.*, i.installment_number, i.due_date, c.installments, c.sale_id, c.source, c.booklet_enabled, c.booklet_code,
    customers.name AS customer_name, customers.document AS customer_document,
    COALESCE(NULLIF(customers.whatsapp, ''), customers.phone, '') AS customer_phone, ${debtNumber} AS sale_number
  FROM credit_payments p JOIN credit_installments i ON i.id = p.installment_id
    JOIN credit_sales c ON c.id = p.credit_sale_id JOIN customers ON customers.id = p.customer_id
    LEFT JOIN sales s ON s.id = c.sale_id`

export const creditPaymentDetails = (paymentId: number): CreditPaymentDetails | undefined =>
  statement<CreditPaymentDetails>(state.db, `${paymentsWithDetails} WHERE p.id = ?`).get(paymentId)

/** What a receipt says of the debt: as it stood after the payment, where that was written down, and as it stands now. */
export function creditPaymentReceiptState(payment: CreditPaymentRow) {
  const currentBalance = creditSaleOpenBalance(payment.credit_sale_id)
  const hasLaterPayment = !!statement(
    state.db,
    'SELECT 1 FROM credit_payments WHERE credit_sale_id = ? AND id > ?',
  ).get(payment.credit_sale_id, payment.id)
  const then = payment.balance_total_after
  return {
    currentBalance,
    balanceAfter: then === null ? currentBalance : roundCurrency(then),
    historicalBalanceAvailable: then !== null,
    hasLaterPayment,
    settledByThisPayment: then === null ? !hasLaterPayment && currentBalance <= settledBelow : then <= settledBelow,
  }
}
