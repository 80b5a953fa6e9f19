import { toCents } from '../../../common/money'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { reportViews } from '../../returns/reports/views'
import type { SaleRow } from '../../sale/store/store-sale'
import { isTakenBackWord } from './words'

type Installment = { status: string; amount: number; paid_amount: number }

/** All of its goods came back: that ends a debt as well, and nobody has paid for anything. */
const cameBack = (db: Db, { id }: SaleRow): boolean =>
  statement(db, `SELECT 1 FROM ${reportViews.sales} WHERE id = ? AND status = 'returned'`).get(id) !== undefined

/** Whether nothing of a sale on store credit is owed any more, to the cent. A debt that was imported proves no payment. */
export function isFullyPaid(db: Db, sale: SaleRow): boolean {
  if (cameBack(db, sale)) return false
  // It turned out to be paid at once, and its debt was dropped.
  if (sale.status === 'completed') return sale.payment_status === 'approved'
  const debts = statement<{ source: string; status: string }>(
    db,
    'SELECT source, status FROM credit_sales WHERE sale_id = ?',
  ).all(sale.id)
  const installments = statement<Installment>(
    db,
    `SELECT i.status, i.amount, i.paid_amount FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id
     WHERE c.sale_id = ?`,
  )
    .all(sale.id)
    .filter(({ status }) => !isTakenBackWord(status))
  return (
    debts.length > 0 &&
    debts.every(({ source, status }) => source !== 'imported' && status === 'paid') &&
    installments.length > 0 &&
    installments.every(row => row.status === 'paid' && toCents(row.paid_amount) >= toCents(row.amount)) &&
    sale.payment_status === 'approved'
  )
}
