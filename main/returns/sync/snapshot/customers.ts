import { documentOf } from '../../../../common/documents'
import { type Fields, textOf } from '../../../../common/fields'
import { digitsOf, foldSearchText } from '../../../../common/text'
import { hasDocument, withoutMarks } from '../../../customers/schema'
import type { Db } from '../../../database/connection'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { textIn } from './fields'

type KnownCustomer = {
  id: number
  name: string
  external_code: string | null
  document: string | null
  phone: string | null
  whatsapp: string | null
  deleted_at: string | null
}

/** By what a customer of another computer is found here. Each has an index: rows whose customer is missing ask every minute. */
const key = 'pdv_customer_key(id, name, external_code, document, whatsapp, phone)'
const phone = withoutMarks("COALESCE(NULLIF(whatsapp, ''), phone)")

export function installCustomerKeys(db: Db): void {
  db.exec(`CREATE INDEX IF NOT EXISTS customers_key ON customers (${key});
    CREATE INDEX IF NOT EXISTS customers_phone ON customers (${phone})`)
}

/**
 * The key of a document with letters was made of its figures alone. An index that still holds such a one doesn't find its
 * customer, and makes a sound file look damaged.
 */
export function renewKeysWithLetters(db: Db): void {
  const some = db.prepare("SELECT 1 FROM customers WHERE document GLOB '*[A-Za-z]*' LIMIT 1").get()
  if (some) db.exec('REINDEX customers_key')
}

/** Nobody is found by what is empty. */
const customersWith = (condition: string, sign: Record<string, string>): KnownCustomer[] =>
  Object.values(sign).every(Boolean)
    ? statement<KnownCustomer>(
        state.db,
        `SELECT id, name, external_code, document, phone, whatsapp, deleted_at FROM customers
         WHERE ${condition} ORDER BY id`,
      ).all(sign)
    : []

/**
 * Finds a customer by the key that all computers share. Where only a name was known, or the phone has changed since, it is
 * the one whose document, phone or name fits alone.
 */
export function customerOf(row: Fields): KnownCustomer | undefined {
  const called = foldSearchText(textIn(row, 'customer_name'))
  const byKey = customersWith(`${key} = @key`, { key: textIn(row, 'customer_key').toLowerCase() })
  // A family shares a phone.
  return (
    (byKey.length > 1 && byKey.find(customer => foldSearchText(customer.name) === called)) ||
    byKey[0] ||
    onlyOne(hasDocument, { document: documentOf(textIn(row, 'customer_document')) }) ||
    onlyOne(`${phone} = @phone`, { phone: digitsOf(textIn(row, 'customer_phone')) }) ||
    onlyOne('pdv_fold(name) = @called', { called })
  )
}

function onlyOne(condition: string, sign: Record<string, string>): KnownCustomer | undefined {
  const present = customersWith(condition, sign).filter(customer => !textOf(customer.deleted_at))
  return present.length === 1 ? present[0] : undefined
}
