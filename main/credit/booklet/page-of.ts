/*
 * Fetches one installment together with the customer id of its debt, and throws when there is no
 * such pair.
 */
import { idOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { BookletInstallment } from './types'

/** An installment of a debt that still stands, with whose it is. */
export function pageOf(installmentId: unknown): BookletInstallment & { customer_id: number } {
  // The inner join drops the row of a cancelled debt, even where the installment itself is not
  // cancelled.
  const page = statement<BookletInstallment & { customer_id: number }>(
    state.db,
    `SELECT i.*, c.customer_id FROM credit_installments i
       JOIN credit_sales c ON c.id = i.credit_sale_id AND c.status <> 'cancelled'
     WHERE i.id = ? AND i.status <> 'cancelled'`,
  ).get(idOf(installmentId))
  if (!page) throw new Error('Parcela do carnê não encontrada.')
  return page
}
