import { type Fields, idOf, textOf } from '../../common/fields'
import { digitsOf, normalizedImportHeader } from '../../common/text'
import { sha256 } from '../frame/sha256'

/**
 * The key by which every computer of the company finds a customer. Without a code, document or phone it holds the number
 * that the customer has here alone, so others look for the name then.
 */
export function returnCustomerKey(customer: Fields): string {
  const code = textOf(customer.external_code).toLowerCase()
  const document = digitsOf(customer.document || customer.customer_document)
  const phone = digitsOf(customer.whatsapp || customer.phone || customer.customer_phone)
  const name = normalizedImportHeader(customer.name || customer.customer_name)
  if (code) return sha256(`external:${code}`)
  if (document) return sha256(`document:${document}`)
  return sha256(phone ? `phone:${phone}` : `local:${idOf(customer.id)}|${name}`)
}

/** The same for the database, whose index keeps it. */
export const storedCustomerKey = (
  id: unknown,
  name: unknown,
  external_code: unknown,
  document: unknown,
  whatsapp: unknown,
  phone: unknown,
): string => returnCustomerKey({ id, name, external_code, document, whatsapp, phone })
