import { saysEnded, saysPaid } from '../../../common/finance/charge'
import { statement } from '../../database/statements'
import { addDaysDate } from '../../frame/clock'
import { state } from '../../frame/state'
import type { BookletInstallment } from '../booklet/types'

export type TrackedPage = Pick<BookletInstallment, 'id' | 'credit_sale_id' | 'installment_number'> & {
  customer_name: string
}
type Of = { creditSaleId: number; limit: number; until?: string }

/** Installments whose charges meet a condition, by due date: of one debt, or of all of them. */
const pages = (condition: string, of: Of): TrackedPage[] =>
  statement<TrackedPage>(
    state.db,
    `SELECT i.id, i.credit_sale_id, i.installment_number, customers.name AS customer_name
     FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id AND c.status <> 'cancelled'
       JOIN customers ON customers.id = c.customer_id
     WHERE ${condition} AND (@creditSaleId = 0 OR i.credit_sale_id = @creditSaleId)
     ORDER BY i.due_date, i.id LIMIT @limit`,
  ).all(of)

const within = (limit: number, most: number, otherwise: number): number =>
  Math.min(most, Math.max(1, Math.trunc(limit) || otherwise))

const owed = "i.status IN ('open', 'overdue')"
const charged = "i.booklet_payment_provider IN ('mercadopago', 'pagbank', 'stone') AND i.booklet_payment_id <> ''"

/** Slips that fall due soon enough for their provider to issue them. */
export const slipsToIssue = ({ creditSaleId, limit }: Of, window: number): TrackedPage[] =>
  pages(
    `i.booklet_payment_status = 'scheduled' AND i.booklet_payment_provider = 'mercadopago'
       AND i.booklet_payment_kind = 'boleto' AND ${owed} AND i.due_date <= @until`,
    { creditSaleId, limit: within(limit, 40, 40), until: addDaysDate(window) },
  )

const paid = saysPaid('i.booklet_payment_status')
/** Earlier versions wrote that a slip was paid before they had booked it, and then forgot it. */
const neverBooked = 'NOT EXISTS (SELECT 1 FROM credit_payments p WHERE p.installment_id = i.id)'

/** Charges that may have been paid, and slips of which only their number is known. */
export const chargesToConsult = ({ creditSaleId, limit }: Of): TrackedPage[] => [
  ...pages(`${charged} AND i.booklet_payment_status <> 'cancelled' AND ${owed} AND (NOT ${paid} OR ${neverBooked})`, {
    creditSaleId,
    limit: within(limit, 200, 80),
  }),
  ...pages(`i.booklet_payment_id = '' AND i.booklet_admin_note LIKE 'O Mercado Pago criou o boleto %' AND ${owed}`, {
    creditSaleId,
    limit: 40,
  }),
]

/**
 * Charges of what is paid, at the provider or at the counter. Until one has ended, its sale cannot be cancelled nor its debt
 * be opened again.
 */
export const settledCharges = (creditSaleId: number): TrackedPage[] =>
  pages(
    `${charged} AND NOT ${saysEnded('i.booklet_payment_status')}
       AND (i.status = 'paid' OR (${owed} AND ${paid}))`,
    { creditSaleId, limit: 200 },
  )

/** What was received by hand as the payment of a code, before its provider said so. */
export const chargesByHand = (): TrackedPage[] =>
  pages(
    `${charged} AND i.status = 'paid' AND NOT ${paid} AND NOT ${saysEnded('i.booklet_payment_status')}
       AND EXISTS (SELECT 1 FROM credit_payments p WHERE p.installment_id = i.id AND p.charge_id = i.booklet_payment_id)`,
    { creditSaleId: 0, limit: 80 },
  )
