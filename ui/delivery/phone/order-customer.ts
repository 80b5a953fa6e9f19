import { type Fields, textOf } from '../../../common/fields'

const columns = {
  name: 'customer_name',
  phone: 'customer_phone',
  email: 'customer_email',
  document: 'customer_document',
  zipCode: 'shipping_zip',
  address: 'shipping_street',
  number: 'shipping_number',
  complement: 'shipping_complement',
  neighborhood: 'shipping_neighborhood',
  city: 'shipping_city',
  cityCode: 'shipping_city_code',
  state: 'shipping_state',
  reference: 'shipping_reference',
  floor: 'shipping_floor',
} as const

/** Who placed an order and where it goes, by the names that the checkout uses. */
export const orderCustomer = (order: Fields) =>
  Object.fromEntries(Object.entries(columns).map(([field, column]) => [field, textOf(order[column])])) as {
    [Field in keyof typeof columns]: string
  }
