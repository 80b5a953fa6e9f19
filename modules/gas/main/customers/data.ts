import type { Fields } from '../../../../common/fields'
import { doorRefusal } from '../../../../common/selling/door'
import { type CustomerRow, customerById, saveCustomer } from '../../../../main/customers/save'
import type { DeliveryCustomer } from '../records'
import { digits, shortText } from '../values'

/** Who gets the goods, and where. A driver who rings at the wrong door costs more than a question at the counter. */
export function customerData(input: Fields): DeliveryCustomer {
  const text = (field: string) => shortText(input?.[field], 160)
  const customer: DeliveryCustomer = {
    name: text('name'),
    phone: digits(input?.phone),
    address: text('address'),
    number: text('number'),
    complement: text('complement'),
    neighborhood: text('neighborhood'),
    city: text('city'),
    city_code: digits(input?.city_code ?? input?.cityCode).slice(0, 7),
    state: text('state').toUpperCase(),
    zip_code: digits(input?.zip_code ?? input?.zipCode),
    reference: shortText(input?.reference, 300),
  }
  const refusal = doorRefusal(customer)
  if (refusal) throw new Error(refusal.message)
  return customer
}

export const isLive = (customer: CustomerRow | undefined): customer is CustomerRow =>
  customer !== undefined && customer.active !== 0 && !customer.deleted_at

export function liveCustomer(id: number, refusal: string): CustomerRow {
  const customer = customerById(id)
  if (!isLive(customer)) throw new Error(refusal)
  return customer
}

const address = ['address', 'number', 'complement', 'neighborhood', 'city', 'state', 'zip_code', 'reference'] as const

/** The customer's record always has the last address at which something was delivered. Tells whether it is a new one. */
export function rememberAddress(customerId: number, customer: DeliveryCustomer): boolean {
  const stored = liveCustomer(customerId, 'Cliente indisponível. Selecione novamente.')
  const fields: Partial<CustomerRow> = Object.fromEntries(address.map(field => [field, customer[field]]))
  if (customer.city_code) fields.city_code = customer.city_code
  saveCustomer(fields, stored, { withoutPhone: true })
  const now = customerById(customerId)!
  return [...address, 'city_code' as const].some(field => (now[field] ?? '') !== (stored[field] ?? ''))
}
