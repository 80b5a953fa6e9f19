import { type Fields, textOf } from '../../../../common/fields'
import { digitsOf, foldSearchText } from '../../../../common/text'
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

const bare = (number: string): string =>
  [' ', '-', '.', '/', '(', ')', '+'].reduce((digits, mark) => `replace(${digits}, '${mark}', '')`, number)

/** By what a customer of another computer is found here. Each has an index: rows whose customer is missing ask every minute. */
const key = 'pdv_customer_key(id, name, external_code, document, whatsapp, phone)'
const document = bare('document')
const phone = bare("COALESCE(NULLIF(whatsapp, ''), phone)")
const name = 'pdv_fold(name)'

export function installCustomerKeys(db: Db): void {
  db.exec(`CREATE INDEX IF NOT EXISTS customers_key ON customers (${key});
    CREATE INDEX IF NOT EXISTS customers_document ON customers (${document});
    CREATE INDEX IF NOT EXISTS customers_phone ON customers (${phone})`)
}

const customersBy = (field: string, value: string): KnownCustomer[] =>
  value
    ? statement<KnownCustomer>(
        state.db,
        `SELECT id, name, external_code, document, phone, whatsapp, deleted_at FROM customers
         WHERE ${field} = ? ORDER BY id`,
      ).all(value)
    : []

/**
 * Finds a customer by the key that all computers share. Where only a name was known, or the phone has changed since, it is
 * the one whose document, phone or name fits alone.
 */
export function customerOf(row: Fields): KnownCustomer | undefined {
  const called = foldSearchText(textIn(row, 'customer_name'))
  const byKey = customersBy(key, textIn(row, 'customer_key').toLowerCase())
  // A family shares a phone.
  return (
    (byKey.length > 1 && byKey.find(customer => foldSearchText(customer.name) === called)) ||
    byKey[0] ||
    onlyOne(document, digitsOf(textIn(row, 'customer_document'))) ||
    onlyOne(phone, digitsOf(textIn(row, 'customer_phone'))) ||
    onlyOne(name, called)
  )
}

function onlyOne(field: string, value: string): KnownCustomer | undefined {
  const present = customersBy(field, value).filter(customer => !textOf(customer.deleted_at))
  return present.length === 1 ? present[0] : undefined
}
