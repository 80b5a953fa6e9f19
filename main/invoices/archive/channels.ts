import { purchaseInvoiceDetail } from './detail'
import { invoiceFilterOptions } from './filter-options'
import { listPurchaseInvoices } from './list'

export const invoiceArchiveChannels = {
  'fiscal:purchase:list': listPurchaseInvoices,
  'fiscal:purchase:filter-options': invoiceFilterOptions,
  'fiscal:purchase:detail': purchaseInvoiceDetail,
}
