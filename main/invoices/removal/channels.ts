/*
 * Offers the removal of an invoice as a channel, behind the owner's guard.
 */
import { byOwnerOnHost } from '../../access/guards'
import { removeStoredInvoice } from './authorized'

export const invoiceRemovalChannels = {
  'fiscal:purchase:remove': byOwnerOnHost('A exclusão da nota de entrada', removeStoredInvoice),
}
