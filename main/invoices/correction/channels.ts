import { byOwnerOnHost } from '../../access/guards'
import { updatePurchaseInvoice } from './header'
import { applyInvoiceStock, type InvoiceStockRequest } from './stock/apply'
import { updateInvoiceItem } from './stock/item'
import { linkInvoiceSupplier } from './supplier'

export const invoiceCorrectionChannels = {
  'fiscal:purchase:update': byOwnerOnHost('A edição da nota de entrada', updatePurchaseInvoice),
  'fiscal:purchase:link-supplier': byOwnerOnHost('O vínculo do fornecedor da nota', linkInvoiceSupplier),
  'fiscal:purchase:stock:apply-all': byOwnerOnHost(
    'A confirmação do estoque da nota de entrada',
    (request: InvoiceStockRequest) => applyInvoiceStock(request),
  ),
  'fiscal:purchase:item:update': byOwnerOnHost('O vínculo dos itens da nota e o estoque', updateInvoiceItem),
}
