import { daysFromTo } from '../../../../common/dates'
import { isValidCpfCnpj } from '../../../../common/documents'
import { textOf } from '../../../../common/fields'
import type { CheckoutCustomer } from '../../../../common/selling/sale'
import { digitsOf } from '../../../../common/text'

type Connected = { mercadoPagoConnected?: boolean; pagBankConnected?: boolean }

/** Who can issue a bank slip here. */
export const slipProviders = ({ mercadoPagoConnected, pagBankConnected }: Connected) => [
  ...(mercadoPagoConnected ? [{ id: 'mercadopago', name: 'Mercado Pago' }] : []),
  ...(pagBankConnected ? [{ id: 'pagbank', name: 'PagBank / PagSeguro' }] : []),
]

/** How far ahead a bank slip of a provider may fall due. */
export const latestSlip = (provider: string): number => (provider === 'mercadopago' ? 29 : 365)

export const fitsSlip = (dueDate: string, today: string, provider: string): boolean => {
  const days = daysFromTo(today, dueDate)
  return days >= 1 && days <= latestSlip(provider)
}

export type Missing = { name: string; field: string; part: 'main' | 'address' }

/** What a bank slip needs to know of its payer and the shop does not, in the order of the form. */
export function missingForSlip(customer: CheckoutCustomer, provider: string): Missing[] {
  const has = (field: keyof CheckoutCustomer) => textOf(customer[field]) !== ''
  const needs: [boolean, string, string, Missing['part']?][] = [
    [provider !== 'mercadopago' || isFullName(customer.name), 'nome completo (nome e sobrenome)', 'name', 'main'],
    [isValidCpfCnpj(customer.document), 'CPF/CNPJ válido', 'document', 'main'],
    [/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(textOf(customer.email)), 'e-mail válido', 'email', 'main'],
    [digitsOf(customer.zipCode).length === 8, 'CEP', 'zipCode'],
    [has('address'), 'rua/avenida', 'address'],
    [has('number'), 'número (ou S/N)', 'number'],
    [has('neighborhood'), 'bairro', 'neighborhood'],
    [has('city'), 'cidade', 'city'],
    [textOf(customer.state).length === 2, 'UF', 'state'],
  ]
  return needs.flatMap(([known, name, field, part = 'address']) => (known ? [] : [{ name, field, part }]))
}

/** Two words with a letter each; what is pasted may be parted by spaces that nobody sees. */
function isFullName(name: unknown): boolean {
  const [first = '', ...others] = String(name ?? '')
    .replace(/[\s\u200B-\u200D\u2060\uFEFF]+/g, ' ')
    .trim()
    .split(' ')
  const letter = /\p{L}/u
  return letter.test(first) && others.some(word => letter.test(word))
}
