import { byOperator } from '../../access/guards'
import { purchaseInvoiceDetail } from './detail'
import { downloadPurchaseInvoice, downloadPurchaseInvoices } from './download'
import { invoiceFilterOptions } from './filter-options'
import { listPurchaseInvoices } from './list'

export const invoiceArchiveChannels = byOperator({
  'fiscal:purchase:list': listPurchaseInvoices,
  'fiscal:purchase:filter-options': invoiceFilterOptions,
  'fiscal:purchase:detail': purchaseInvoiceDetail,
  'fiscal:purchase:download': downloadPurchaseInvoice,
  'fiscal:purchase:download-all': downloadPurchaseInvoices,
})
