import type { ImportedInvoice, InvoiceImportRequest } from '../../../common/purchasing/import'
import { invoiceFile, type SupplierInvoice } from '../../../tests/invoice-files'
import type { Shop } from '../../../tests/shop'

/** Enters an invoice's file as the page asks for it. */
export const enterInvoice = async (shop: Shop, invoice: SupplierInvoice, request: InvoiceImportRequest = {}) =>
  (await shop.invoke('fiscal:purchase:import', {
    filePath: invoiceFile(shop, invoice),
    ...request,
  })) as ImportedInvoice
