import { saysEnded, saysPaid } from '../../../common/finance/charge'
import { statement } from '../../database/statements'
import { addDaysDate } from '../../frame/clock'
import { state } from '../../frame/state'
import type { BookletInstallment } from '../booklet/types'

export type TrackedPage = Pick<BookletInstallment, 'id' | 'credit_sale_id' | 'installment_number' | 'due_date'> & {
  customer_name: string
}
type Of = { creditSaleId: number; limit: number; until?: string }

type Place = Pick<TrackedPage, 'id' | 'due_date'>
const start: Place = { id: 0, due_date: '' }
/** Where the last round over all debts ended, by database and condition. The next goes on there, so that each has its turn. */
const ends = new WeakMap<object, Map<string, Place>>()

/** Installments whose charges meet a condition, by due date: of one debt, or of all of them. */
function pages(condition: string, of: Of): TrackedPage[] {
  const { db } = state
  const known = ends.get(db) ?? new Map<string, Place>()
  const { id, due_date } = (!of.creditSaleId && known.get(condition)) || start
  const found = statement<TrackedPage>(
    db,
    `SELECT i.id, i.credit_sale_id, i.installment_number, i.due_date, customers.name AS customer_name
     FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id AND c.status <> 'cancelled'
       JOIN customers ON customers.id = c.customer_id
     WHERE ${condition} AND (@creditSaleId = 0 OR i.credit_sale_id = @creditSaleId)
     ORDER BY (i.due_date, i.id) <= (@due_date, @id), i.due_date, i.id LIMIT @limit`,
  ).all({ ...of, id, due_date })
  if (!of.creditSaleId) ends.set(db, known.set(condition, found[of.limit - 1] ?? start))
  return found
}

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
 * Charges of what is paid, at the provider or at the counter, or owed no more. Until one has ended, its sale cannot be
 * cancelled nor its debt be opened again.
 */
export const settledCharges = (creditSaleId: number): TrackedPage[] =>
  pages(
    `${charged} AND NOT ${saysEnded('i.booklet_payment_status')}
       AND (i.status IN ('paid', 'cancelled') OR (${owed} AND ${paid}))`,
    { creditSaleId, limit: 200 },
  )

/** Charges of what was let go, settled by other money, or by hand before their provider said so: they can still be paid there. */
export const chargesBesides = (limit: number): TrackedPage[] =>
  pages(
    `${charged} AND i.status IN ('paid', 'cancelled') AND NOT ${paid} AND NOT ${saysEnded('i.booklet_payment_status')}`,
    {
      creditSaleId: 0,
      limit: within(limit, 200, 80),
    },
  )

/** How many codes and slips of a provider customers can still pay. */
export const payableAt = (provider: string): number =>
  statement<number>(
    state.db,
    `SELECT COUNT(*) FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id AND c.status <> 'cancelled'
     WHERE ${charged} AND i.booklet_payment_provider = ? AND i.status <> 'cancelled'
       AND NOT ${paid} AND NOT ${saysEnded('i.booklet_payment_status')}`,
  )
    .pluck()
    .get(provider)!
