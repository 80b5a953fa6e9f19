import { idOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { recalculateCreditSaleState } from '../recalculate'
import type { CreditInstallmentRow, CreditSaleRow } from '../rows'
import { syncCreditCommerce } from './commerce'

export type StoredCredit = CreditSaleRow & { id: number }
export type StoredInstallment = CreditInstallmentRow & { id: number }

export const creditSale = (id: unknown): StoredCredit | undefined =>
  statement<StoredCredit>(state.db, 'SELECT * FROM credit_sales WHERE id = ?').get(idOf(id))

export const installmentsOf = (creditSaleId: number): StoredInstallment[] =>
  statement<StoredInstallment>(
    state.db,
    'SELECT * FROM credit_installments WHERE credit_sale_id = ? ORDER BY installment_number, id',
  ).all(creditSaleId)

/** Sums a debt up after installments of it were cancelled or removed. With the last one the debt itself is cancelled. */
export function recalculateOrEnd({ id, customer_id, sale_id }: StoredCredit, stamp = now()): void {
  recalculateCreditSaleState(id, customer_id, stamp)
  const left = "SELECT 1 FROM credit_installments WHERE credit_sale_id = ? AND status <> 'cancelled'"
  if (statement(state.db, left).get(id)) return
  statement(state.db, "UPDATE credit_sales SET status = 'cancelled', updated_at = ? WHERE id = ?").run(stamp, id)
  syncCreditCommerce(sale_id, stamp)
}
