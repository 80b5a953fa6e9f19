/*
 * Brings in the online store's customers when asked, or answers with a pending creation while no
 * store is online.
 */
import { byOperator } from '../../access/guards'
import { storefrontOnlineReady } from '../provisioning'
import { importStorefrontCustomers } from './import'

export const storefrontCustomerChannels = byOperator({
  'storefront:sync-customers': async () =>
    storefrontOnlineReady() ? importStorefrontCustomers() : { ok: true as const, pendingCreation: true, count: 0 },
})
