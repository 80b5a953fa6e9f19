import { checkoutCustomer, saveTypedCustomer, searchCustomerPicker } from './picker'

export const customerChannels = {
  'customers:picker-search': searchCustomerPicker,
  'checkout:customer-get': checkoutCustomer,
  'checkout:customer-save': saveTypedCustomer,
}
