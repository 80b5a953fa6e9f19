import { documentOf } from '../documents'
import { type Fields, idOf, textOf } from '../fields'
import { digitsOf, normalizedImportHeader } from '../text'

/**
 * What every computer of the company knows a customer by. Without a code, document or phone it holds the number that the
 * customer has on one computer alone, so others look for the name then. An index keeps its answers: whoever changes them
 * renews it (`customers_key`).
 */
export function customerIdentity(customer: Fields): string {
  const code = textOf(customer.external_code).toLowerCase()
  if (code) return `external:${code}`
  const document = documentOf(customer.document || customer.customer_document)
  if (document) return `document:${document}`
  const phone = digitsOf(customer.whatsapp || customer.phone || customer.customer_phone)
  if (phone) return `phone:${phone}`
  return `local:${idOf(customer.id)}|${normalizedImportHeader(customer.name || customer.customer_name)}`
}
