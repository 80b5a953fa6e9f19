import type { Db } from '../database/connection'
import { reportSaleRecognitionSql } from '../reports/recognition'

/** All by which a customer is looked up, folded. The index keeps it, so that a search folds nothing again. */
export const searchedText = "pdv_fold(concat_ws(' ', name, document, phone, whatsapp, email, external_code, id))"

/**
 * Customers stand in the order of their names and are found by any of their words, thousands of them or not. What each
 * has bought and still owes is read from indexes of its own, without a look at any other sale or at what was paid.
 */
export function installCustomerSearch(db: Db): void {
  db.exec(
    `CREATE INDEX IF NOT EXISTS customers_search ON customers (pdv_fold(name), id, ${searchedText}, active, deleted_at)`,
  )
  db.exec(
    `CREATE INDEX IF NOT EXISTS customers_purchases ON sales (customer_id, created_at, total)
     WHERE customer_id IS NOT NULL AND ${reportSaleRecognitionSql('')}`,
  )
  db.exec(
    `CREATE INDEX IF NOT EXISTS customers_debts ON credit_installments (credit_sale_id, due_date, amount, paid_amount, status)
     WHERE status IN ('open', 'overdue')`,
  )
}
