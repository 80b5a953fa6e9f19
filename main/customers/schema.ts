import { digitsOf } from '../../common/text'
import type { Db } from '../database/connection'
import { reportSaleRecognitionSql } from '../reports/recognition'

/** All by which a customer is looked up, folded. The index keeps it, so that a search folds nothing again. */
export const searchedText = "pdv_fold(concat_ws(' ', name, document, phone, whatsapp, email, external_code, id))"

/** A document or phone number without any marks: stored bare or as somebody wrote it, it is the same. */
export const withoutMarks = (number: string): string =>
  [' ', '-', '.', '/', '(', ')', '+'].reduce((bare, mark) => `replace(${bare}, '${mark}', '')`, number)

/** All numbers of a customer or supplier, in which `numberSought` is looked for. */
export const bareNumbers = `lower(${withoutMarks("concat_ws('|', document, phone, whatsapp)")})`

const bareDocument = withoutMarks('document')

/** Whoever has the document @document. Some have theirs stored with marks, or with small letters. */
export const hasDocument = `document <> '' AND ${bareDocument} IN (@document, lower(@document))`

/**
 * What a folded search for a number looks for, "(11) 99000-11", "+55 11 99000" or a part of a CNPJ with letters; empty for
 * one by words.
 */
export function numberSought(search: string): string {
  if (/^[\d\s()+./-]+$/.test(search)) return digitsOf(search.replace(/^\+55/, ''))
  return /^(?=.*\d)[a-z\d./-]+$/.test(search) ? search.replace(/[./-]/g, '') : ''
}

/**
 * Customers stand in the order of their names and are found by any of their words, thousands of them or not. What each
 * has bought and still owes is read from indexes of its own, without a look at any other sale or at what was paid.
 */
export function installCustomerSearch(db: Db): void {
  db.exec(
    `CREATE INDEX IF NOT EXISTS customers_search ON customers (pdv_fold(name), id, ${searchedText}, active, deleted_at)`,
  )
  db.exec(`CREATE INDEX IF NOT EXISTS customers_document ON customers (${bareDocument});
    DROP INDEX IF EXISTS customers_documents`)
  db.exec(
    `CREATE INDEX IF NOT EXISTS customers_purchases ON sales (customer_id, created_at, total)
     WHERE customer_id IS NOT NULL AND ${reportSaleRecognitionSql('')}`,
  )
  db.exec(
    `CREATE INDEX IF NOT EXISTS customers_debts ON credit_installments (credit_sale_id, due_date, amount, paid_amount, status)
     WHERE status IN ('open', 'overdue')`,
  )
}
