import { digitsOf } from '../../common/text'
import type { Db } from '../database/connection'
import { reportSaleRecognitionSql } from '../reports/recognition'

/** All by which a customer is looked up, folded. The index keeps it, so that a search folds nothing again. */
export const searchedText = "pdv_fold(concat_ws(' ', name, document, phone, whatsapp, email, external_code, id))"

/** Documents and phone numbers without any marks: stored bare or as somebody wrote them, they are found by their digits. */
export const bareNumbers = ['-', '.', '/', '(', ')', '+'].reduce(
  (numbers, mark) => `replace(${numbers}, '${mark}', '')`,
  "replace(concat_ws('|', document, phone, whatsapp), ' ', '')",
)

/** A document without its marks, as everybody asks for its holder. */
export const bareDocument = "replace(replace(replace(replace(document, '.', ''), '-', ''), '/', ''), ' ', '')"

/** The digits of a search for a number, "(11) 99000-11" or "+55 11 99000"; empty for one by words. */
export const numberSought = (search: string): string =>
  /^[\d\s()+./-]+$/.test(search) ? digitsOf(search.replace(/^\+55/, '')) : ''

/**
 * Customers stand in the order of their names and are found by any of their words, thousands of them or not. What each
 * has bought and still owes is read from indexes of its own, without a look at any other sale or at what was paid.
 */
export function installCustomerSearch(db: Db): void {
  db.exec(
    `CREATE INDEX IF NOT EXISTS customers_search ON customers (pdv_fold(name), id, ${searchedText}, active, deleted_at)`,
  )
  db.exec(`CREATE INDEX IF NOT EXISTS customers_documents ON customers (${bareDocument}) WHERE document <> ''`)
  db.exec(
    `CREATE INDEX IF NOT EXISTS customers_purchases ON sales (customer_id, created_at, total)
     WHERE customer_id IS NOT NULL AND ${reportSaleRecognitionSql('')}`,
  )
  db.exec(
    `CREATE INDEX IF NOT EXISTS customers_debts ON credit_installments (credit_sale_id, due_date, amount, paid_amount, status)
     WHERE status IN ('open', 'overdue')`,
  )
}
