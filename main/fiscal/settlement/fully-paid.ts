import { toCents } from '../../../common/money'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import type { SaleRow } from '../../sale/store/store-sale'
import { isTakenBackWord } from './words'

type Installment = { status: string; amount: number; paid_amount: number }

/** Whether nothing of a sale on store credit is owed any more, to the cent. A debt that was imported proves no payment. */
export function isFullyPaid(db: Db, sale: SaleRow): boolean {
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
