import type { Fields } from '../../../../common/fields'

let queued: { customer?: Fields } | undefined

/**
 * Leads to the till, where a delivery begins for this customer, or for one who is still to be chosen. The address only
 * says that something waits: whoever loads the page again finds nothing.
 */
export function queueDelivery526(customer?: Fields): void {
  queued = { customer }
  location.hash = `#/pdv?deliveryNew526=${crypto.randomUUID()}`
}

/** What waits for the till, once. */
export function takeDelivery526(): { customer?: Fields } | undefined {
  const taken = queued
  queued = undefined
  return taken
}
