/*
 * Ties the names of the customer channels to the functions that answer them, and passes the whole
 * map through byOperator. Most entries hand the request on as it comes; the single deletion
 * reshapes it first.
 */
import { byOperator } from '../access/guards'
import { archiveCustomers, type CustomerDeletion } from './archive'
import { bulkUpdateCustomers } from './bulk/bulk-update'
import { openContactEmail, openContactWhatsApp } from './contact'
import { customerDetail } from './detail/detail'
import { exportCustomers } from './export/export'
import { customerImportChannels } from './import/channels'
import { customerOverview } from './list/overview'
import { checkoutCustomer, saveTypedCustomer, searchCustomerPicker } from './picker'
import { addressOfPostcode } from './postcode'

/**
 * A deletion takes a filled list of ids before a single id: { id: 1, ids: [] } deletes customer 1.
 * A name in the spread import channels would replace an equal one above it and be replaced by one
 * below.
 */
export const customerChannels = byOperator({
  'customers:overview': customerOverview,
  'customer:detail': customerDetail,
  'customers:picker-search': searchCustomerPicker,
  'checkout:customer-get': checkoutCustomer,
  'checkout:customer-save': saveTypedCustomer,
  'customers:bulk-update': bulkUpdateCustomers,
  'customers:delete': ({ id, ids, pin, reason }: CustomerDeletion & { id?: unknown }) =>
    archiveCustomers({ ids: Array.isArray(ids) && ids.length ? ids : id, pin, reason }),
  'customers:bulk-delete': archiveCustomers,
  'customers:export': exportCustomers,
  ...customerImportChannels,
  'contacts:open-whatsapp': openContactWhatsApp,
  'contacts:open-email': openContactEmail,
  'address:postcode': addressOfPostcode,
})
