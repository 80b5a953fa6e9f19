import { documentText } from '../../../common/documents'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { phoneText } from '../../../common/text'
import type { Refusal } from '../../shell/kit/record/record'

export type PartId = 'contact' | 'address' | 'payment'

/** What is typed in each part of the editor. */
const columns: Record<PartId, readonly string[]> = {
  contact: [
    ...['name', 'corporate_name', 'document', 'state_registration', 'contact_name', 'category'],
    ...['whatsapp', 'email', 'website', 'catalog_url', 'catalog_path'],
  ],
  address: ['zip_code', 'address', 'number', 'complement', 'neighborhood', 'city', 'state'],
  payment: ['payment_terms', 'pix_key', 'bank_info', 'note'],
}

export const isStored = (supplier: Fields): boolean => idOf(supplier.id) > 0

/** A supplier as the fields show him. Some have nothing but a landline; it stands where one looks for a number. */
export const editableSupplier = (supplier: Fields): Fields => ({
  ...supplier,
  whatsapp: textOf(supplier.whatsapp) || textOf(supplier.phone),
})

/**
 * What the operator changed, and nothing that the editor merely loaded: another window may have corrected the rest. The
 * phone follows a number that was typed, and outlives one that was taken out.
 */
export function supplierChanges(loaded: Fields, record: Fields): Record<string, string> {
  const changed = Object.values(columns)
    .flat()
    .filter(column => textOf(record[column]) !== textOf(loaded[column]))
  const data = Object.fromEntries(changed.map(column => [column, textOf(record[column])]))
  return data.whatsapp ? { ...data, phone: data.whatsapp } : data
}

/** How many of these changes stand in a part. */
export const changesIn = (part: PartId, data: Fields): number => columns[part].filter(column => column in data).length

/** Why he cannot be saved yet. */
export function supplierRefusals(loaded: Fields, record: Fields): Refusal<PartId>[] {
  const refusals: Refusal<PartId>[] = []
  if (!textOf(record.name)) refusals.push({ tab: 'contact', field: 'name', message: 'Informe o nome do fornecedor.' })
  const email = textOf(record.email)
  if (email && email !== textOf(loaded.email) && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email))
    refusals.push({ tab: 'contact', field: 'email', message: 'Confira o e-mail do fornecedor.' })
  return refusals
}

const joined = (texts: readonly unknown[], mark = ' • ') => texts.map(textOf).filter(Boolean).join(mark)

export const contactLine = ({ name, document, whatsapp, email }: Fields): string =>
  joined([name, documentText(document), phoneText(whatsapp), email])

export const addressLine = ({ address, number, city, state }: Fields): string =>
  joined([address, number, city, state], ', ')

export const paymentLine = ({ payment_terms, pix_key, note }: Fields): string =>
  joined([payment_terms, pix_key && `Pix ${textOf(pix_key)}`, textOf(note).slice(0, 200)])
