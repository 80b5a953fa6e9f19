/*
 * Turns a loosely typed row into the customer shape the checkout works with, and joins such a
 * customer's address into one line. Snake case and camel case names are both read, so a customer
 * that was converted once can go through again.
 */
import { documentOf } from '../../../common/documents'
import { type Fields, idOf, numberOf, textOf } from '../../../common/fields'
import type { CheckoutCustomer } from '../../../common/selling/sale'

/** A customer's row, or what a sale already knows of somebody, with the names that the checkout uses. */
export function checkoutCustomer543(row: Fields = {}): CheckoutCustomer {
  // The first name that is neither null nor undefined wins, even when it holds an empty string.
  // That is why the phone joins two calls with || instead: a blank whatsapp still falls back to
  // phone.
  const text = (...names: string[]) => textOf(names.map(name => row[name]).find(value => value != null))
  // The row is spread first so that its other columns survive while the converted fields replace
  // their raw namesakes.
  return {
    ...row,
    id: idOf(row.id) || '',
    name: text('name'),
    document: documentOf(row.document),
    phone: text('whatsapp') || text('phone'),
    email: text('email'),
    address: text('address'),
    number: text('number'),
    complement: text('complement'),
    reference: text('reference'),
    floor: text('floor'),
    neighborhood: text('neighborhood'),
    city: text('city'),
    state: text('state'),
    cityCode: text('city_code', 'cityCode'),
    zipCode: text('zip_code', 'zipCode'),
    stateRegistration: text('state_registration', 'stateRegistration'),
    bookletPaymentInstructions: text('booklet_payment_instructions', 'bookletPaymentInstructions'),
    taxpayerIndicator: numberOf(row.taxpayer_indicator ?? row.taxpayerIndicator) || 9,
    save: false,
    dirty: false,
  }
}

/** Where somebody lives, in one line. */
export const addressLine = ({ address, number, complement, neighborhood, city, state, zipCode }: CheckoutCustomer) =>
  [address, number, complement, neighborhood, [city, state].filter(Boolean).join(' / '), zipCode]
    .filter(Boolean)
    .join(' · ')
