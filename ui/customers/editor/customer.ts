import { documentOf, documentText, isValidCpfCnpj } from '../../../common/documents'
import { type Fields, numberOf, textOf } from '../../../common/fields'
import { brazilianStates } from '../../../common/fiscal/states'
import { digitsOf, foldSearchText, phoneText } from '../../../common/text'
import type { Refusal } from '../../shell/kit/record/record'

export type PartId = 'contact' | 'address' | 'relationship' | 'module'

/** What is typed in each part of the editor. */
const columns: Record<PartId, readonly string[]> = {
  contact: [
    ...['name', 'whatsapp', 'document', 'email', 'birth_date', 'phone_alt'],
    ...['taxpayer_indicator', 'state_registration', 'external_code'],
  ],
  address: [
    ...['zip_code', 'address', 'number', 'complement', 'neighborhood'],
    ...['city', 'state', 'city_code', 'reference'],
  ],
  relationship: [
    ...['credit_limit', 'store_credit_balance', 'loyalty_points', 'cashback_balance', 'authorized_discount'],
    ...['price_table', 'tags', 'booklet_payment_instructions', 'notes'],
  ],
  module: [],
}
/** Figures that the till moves, too. */
export const balances = ['store_credit_balance', 'cashback_balance', 'loyalty_points']

const allColumns = Object.values(columns).flat()

export const isStored = (customer: Fields): boolean => numberOf(customer.id) > 0

/** A customer as the fields show it. Some have nothing but a landline; it stands where one looks for a number. */
export function editableCustomer(customer: Fields): Fields {
  const state = textOf(customer.state).toUpperCase()
  return {
    ...customer,
    whatsapp: phoneText(textOf(customer.whatsapp) || customer.phone),
    document: documentText(customer.document),
    state: brazilianStates.some(([code]) => code === state) ? state : '',
  }
}

/** How a field is stored. One that is missing is stored as a new customer has it. */
function storedAs(column: string, value: unknown): string | number {
  switch (column) {
    case 'credit_limit':
    case 'store_credit_balance':
    case 'loyalty_points':
    case 'cashback_balance':
    case 'authorized_discount':
      return numberOf(value)
    case 'taxpayer_indicator':
      return numberOf(value) || 9
    case 'price_table':
      return textOf(value) || 'retail'
    case 'whatsapp':
    case 'city_code':
      return digitsOf(value)
    case 'name':
      return textOf(value)
    default:
      return String(value ?? '')
  }
}

/**
 * What the operator changed, and nothing that the editor merely loaded: meanwhile the till may have spent the credit
 * that stands in its field, and another window may have corrected the phone number.
 */
export function customerChanges(loaded: Fields, record: Fields): Record<string, string | number> {
  const changed = allColumns.filter(column => storedAs(column, record[column]) !== storedAs(column, loaded[column]))
  const data = Object.fromEntries(changed.map(column => [column, storedAs(column, record[column])]))
  return 'whatsapp' in data ? { ...data, phone: data.whatsapp! } : data
}

/** How many of these changes stand in a part. */
export const changesIn = (part: PartId, data: Fields): number => columns[part].filter(column => column in data).length

/** A code of the municipality belongs to the city and the state that stood beside it. */
type Coded = { city: unknown; state: unknown; city_code: unknown }

/**
 * Another city or another state, typed by hand. The former municipality's code would put a fiscal document into the
 * wrong city: it goes, and is back once its city is.
 */
export function withPlace(record: Fields, change: { city?: string; state?: string }): Fields {
  const { city, state, city_code } = (record._coded as Coded | undefined) ?? record
  const next: Fields = { ...record, ...change }
  const same = foldSearchText(next.city) === foldSearchText(city) && textOf(next.state) === textOf(state)
  return { ...next, city_code: same ? city_code : '', _coded: { city, state, city_code } }
}

/** As much as one cell of a spreadsheet holds: what is longer would not come back from an export. */
const longest = 32_767

/** Why the customer cannot be saved yet, in the order of the fields. */
export function customerRefusals(loaded: Fields, record: Fields): Refusal<PartId>[] {
  const refusals: Refusal<PartId>[] = []
  const refuse = (tab: PartId, field: string, message: string) => refusals.push({ tab, field, message })
  if (!textOf(record.name)) refuse('contact', 'name', 'Informe o nome do cliente para salvar.')
  const phone = digitsOf(record.whatsapp).length
  if (phone < 10 || phone > 13) refuse('contact', 'whatsapp', 'Informe um WhatsApp valido com DDD.')
  const document = documentOf(record.document)
  if (document && document !== documentOf(loaded.document) && !isValidCpfCnpj(document))
    refuse('contact', 'document', 'Confira o CPF/CNPJ do cliente.')
  const email = textOf(record.email)
  // An older one that nobody could write to is no reason to lose what was typed elsewhere.
  if (email && email !== textOf(loaded.email) && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email))
    refuse('contact', 'email', 'Confira o e-mail do cliente.')
  for (const tab of Object.keys(columns) as PartId[])
    for (const field of columns[tab]) {
      const { length } = String(record[field] ?? '')
      if (length <= longest) continue
      const size = [length, longest].map(count => count.toLocaleString('pt-BR'))
      refuse(tab, field, `Este texto tem ${size[0]} caracteres; cabem ${size[1]}.`)
    }
  return refusals
}
