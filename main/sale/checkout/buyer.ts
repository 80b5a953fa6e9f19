/*
 * Settles who buys, writes that customer's record and supplies the customer columns of the sale.
 * buyerOf decides whether there is a customer and whether to save one; savedCustomer then works
 * from the resulting Checkout and does not look at saveCustomer itself. customerColumns copies the
 * details into the sale, and notePurchase adds the sale to the customer's running totals. Lookup
 * and totals go through the shared state.db.
 */
import { isValidCpfCnpj } from '../../../common/documents'
import { idOf, textOf } from '../../../common/fields'
import type { SalePayload } from '../../../common/selling/sale'
import type { CustomerRow } from '../../customers/save'
import type { sales } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { saveCheckoutCustomer } from '../checkout-customer'
import type { Checkout } from './checkout'

/** Who buys, and whether the sale writes the record. One that is paid for also goes to somebody who was removed since. */
export function buyerOf(payload: SalePayload, agreed = false): Pick<Checkout, 'customer' | 'saveCustomer'> {
  if (payload.includeCustomerDocument && !isValidCpfCnpj(payload.customerDocument))
    throw new Error('CPF/CNPJ inválido. Confira os números ou escolha emitir sem CPF/CNPJ.')
  const id = idOf(payload.customerId)
  const customer = id ? customerOf(id, agreed) : null
  // Under an agreement a missing row is no error: the sale goes on with a null customer, and
  // saveCustomer then depends on the request as for a new one.
  if (id && !customer && !agreed)
    throw new Error('Este cliente não está mais disponível. Selecione um cliente ativo novamente.')
  const saveCustomer = customer
    ? payload.updateCustomer === true
    : payload.saveCustomer === true && !!payload.customerName
  return { customer, saveCustomer }
}

function customerOf(id: number, removedToo: boolean): CustomerRow | null {
  const customer = statement<CustomerRow>(state.db, 'SELECT * FROM customers WHERE id = ?').get(id)
  // A null in active counts as active. A row with active 0 is returned only when removedToo is
  // true; an id without a row gives null either way.
  const live = customer && (customer.active ?? 1) !== 0 && !textOf(customer.deleted_at)
  return customer && (live || removedToo) ? customer : null
}

/**
 * Passes on the request's fields alone, without filling gaps from the stored row as
 * customerColumns does. Without a customer the id is undefined.
 */
export function savedCustomer({ payload, customer }: Checkout): CustomerRow {
  const id = customer?.id
  return saveCheckoutCustomer({
    id,
    name: payload.customerName,
    document: payload.customerDocument,
    phone: payload.customerPhone,
    email: payload.customerEmail,
    address: payload.customerAddress,
    number: payload.customerNumber,
    complement: payload.customerComplement,
    neighborhood: payload.customerNeighborhood,
    city: payload.customerCity,
    cityCode: payload.customerCityCode,
    state: payload.customerState,
    zipCode: payload.customerZipCode,
    stateRegistration: payload.customerStateRegistration,
    taxpayerIndicator: payload.customerTaxpayerIndicator,
  })
}

/**
 * Who bought, as it was on the day. The document is noted only where the customer asked for it, or owes the shop and gets
 * no note now: a note bears the document that stands here.
 */
export function customerColumns(
  payload: SalePayload,
  customer: CustomerRow | null,
  owesWithoutNote: boolean,
): Partial<RowOf<typeof sales>> {
  // What the request gives wins; blank text falls back to the stored record, so a request cannot
  // blank a column that the record fills.
  const pick = (given: unknown, column: keyof CustomerRow) => textOf(given) || textOf(customer?.[column])
  const withDocument = payload.includeCustomerDocument === true || owesWithoutNote
  // The taxpayer indicator falls through zero as well as missing values: a request with none and a
  // stored 2 gives 2, and with neither it is 9.
  return {
    customer_name: pick(payload.customerName, 'name'),
    customer_document: withDocument ? pick(payload.customerDocument, 'document').toUpperCase() : '',
    customer_reference: textOf(customer?.reference) || null,
    customer_email: pick(payload.customerEmail, 'email'),
    customer_phone: pick(payload.customerPhone, 'phone'),
    customer_address: pick(payload.customerAddress, 'address'),
    customer_number: pick(payload.customerNumber, 'number'),
    customer_complement: pick(payload.customerComplement, 'complement'),
    customer_neighborhood: pick(payload.customerNeighborhood, 'neighborhood'),
    customer_city: pick(payload.customerCity, 'city'),
    customer_city_code: pick(payload.customerCityCode, 'city_code'),
    customer_state: pick(payload.customerState, 'state'),
    customer_zip_code: pick(payload.customerZipCode, 'zip_code'),
    customer_state_registration: pick(payload.customerStateRegistration, 'state_registration'),
    customer_taxpayer_indicator: idOf(payload.customerTaxpayerIndicator) || customer?.taxpayer_indicator || 9,
  }
}

/**
 * Adds on every call, so it must run once per sale: 10.10 spent plus a total of 5.25 becomes
 * 15.35, with one more purchase. Rounding in the update keeps fractions of a cent from piling up.
 */
export function notePurchase(customerId: number, total: number, stamp: string): void {
  statement(
    state.db,
    `UPDATE customers SET last_purchase_at = ?, total_spent = ROUND(total_spent + ?, 2),
       purchase_count = purchase_count + 1 WHERE id = ?`,
  ).run(stamp, total, customerId)
}
