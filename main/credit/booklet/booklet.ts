/*
 * Reads a credit sale and its installments from the local database in the shape that booklets and
 * their charges work with. creditBookletDetail joins the debt, its pages and the booklet settings
 * into one answer. Nothing is cached here: each call queries again, so code that has awaited
 * something must call again to see changes.
 */
import { idOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { creditBookletSettingsData } from './settings'
import type { BookletDetail, BookletInstallment, BookletRow } from './types'

/** A debt with its sale and customer, as booklets and their charges need it. */
export function creditBookletRow(creditSaleId: unknown): BookletRow {
  // The sale is joined loosely, so a debt without one still comes back, with null in the sale's
  // fields. A missing customer or a cancelled debt yields no row and ends in the error below.
  const row = statement<BookletRow>(
    state.db,
    `SELECT c.*, s.number AS sale_number, s.created_at AS sale_date, s.operator_id, s.operator_name,
       customers.name AS customer_name, customers.document AS customer_document, customers.phone AS customer_phone,
       customers.whatsapp AS customer_whatsapp, customers.email AS customer_email,
       customers.address AS customer_address, customers.number AS customer_number,
       customers.complement AS customer_complement, customers.neighborhood AS customer_neighborhood,
       customers.city AS customer_city, customers.state AS customer_state, customers.zip_code AS customer_zip,
       customers.booklet_payment_instructions AS customer_booklet_payment_instructions
     FROM credit_sales c JOIN customers ON customers.id = c.customer_id LEFT JOIN sales s ON s.id = c.sale_id
     WHERE c.id = ? AND c.status <> 'cancelled'`,
  ).get(idOf(creditSaleId))
  if (!row) throw new Error('Carnê ou venda fiada não encontrado.')
  return row
}

/** An installment as it stands now; whoever waited for a provider looks again. */
export const bookletInstallment = (id: unknown): BookletInstallment | undefined =>
  statement<BookletInstallment>(state.db, 'SELECT * FROM credit_installments WHERE id = ?').get(idOf(id))

/**
 * Passing 1 for the first condition switches the status filter off. The detail view does so and
 * shows cancelled pages too; callers that leave the flag out do not get them.
 */
export const creditBookletInstallments = (creditSaleId: unknown, includeCancelled = false): BookletInstallment[] =>
  statement<BookletInstallment>(
    state.db,
    `SELECT * FROM credit_installments WHERE credit_sale_id = ? AND (? OR status <> 'cancelled')
     ORDER BY installment_number, id`,
  ).all(idOf(creditSaleId), includeCancelled ? 1 : 0)

export const creditBookletDetail = ({ creditSaleId }: { creditSaleId: number }): BookletDetail => ({
  credit: creditBookletRow(creditSaleId),
  installments: creditBookletInstallments(creditSaleId, true),
  settings: creditBookletSettingsData(),
})
