import { type Fields, textOf } from '../fields'
import { digitsOf } from '../text'

export type DoorRefusal = {
  /** The first field that is missing or will not do. */
  field: 'name' | 'phone' | 'address' | 'number' | 'neighborhood' | 'city' | 'state' | 'zip_code'
  message: string
}

const isPlace = 'Complete rua, número (ou S/N), bairro, cidade e UF da entrega.'

/** Why a driver could not find a customer, or call them from the street; null when they can. */
export function doorRefusal(customer: Fields): DoorRefusal | null {
  const text = (field: string) => textOf(customer[field])
  const name = text('name')
  const phone = digitsOf(customer.phone)
  const zip = digitsOf(customer.zip_code)
  if (name.length < 3 || !name.includes(' ')) return { field: 'name', message: 'Informe o nome completo do cliente.' }
  if (phone.length < 10 || phone.length > 13)
    return { field: 'phone', message: 'Informe o telefone do cliente com DDD.' }
  const places = ['address', 'number', 'neighborhood', 'city'] as const
  const field = places.find(place => !text(place)) ?? (/^[a-z]{2}$/i.test(text('state')) ? undefined : 'state')
  if (field) return { field, message: isPlace }
  return zip && zip.length !== 8 ? { field: 'zip_code', message: 'Confira o CEP: ele deve conter 8 números.' } : null
}
