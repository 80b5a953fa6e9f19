import type { purchaseInvoices, purchases } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'

export type Purchase = RowOf<typeof purchases>
export type PurchaseInvoice = RowOf<typeof purchaseInvoices>

/** One line of a supplier's invoice, as the form sends it: figures may be texts. */
export type PurchaseLineRequest = {
  productId?: unknown
  variantId?: unknown
  variant_id?: unknown
  description?: unknown
  barcode?: unknown
  ncm?: unknown
  cfop?: unknown
  unit?: unknown
  quantity?: unknown
  unitCost?: unknown
  total?: unknown
  /** False for goods that are in the stock already. */
  updateStock?: unknown
}

export type PurchaseRequest = {
  /** One for each opened form, and the same for every try: the goods arrive once. */
  requestId?: unknown
  supplierId?: unknown
  invoiceNumber?: unknown
  invoiceSeries?: unknown
  accessKey?: unknown
  issueDate?: unknown
  entryDate?: unknown
  firstDueDate?: unknown
  subtotal?: unknown
  discount?: unknown
  freight?: unknown
  taxes?: unknown
  total?: unknown
  installments?: unknown
  paymentTerms?: unknown
  notes?: unknown
  xmlPath?: unknown
  model?: unknown
  /** Who wrote the invoice, where there is no supplier. */
  issuerName?: unknown
  createPayables?: unknown
  photoPageIds?: unknown
  photoReviewed?: unknown
  items?: readonly PurchaseLineRequest[]
}

export type PurchaseAnswer = {
  ok: true
  purchaseId: number
  invoiceId: number
  purchase: Purchase
  invoice: PurchaseInvoice
  /** This purchase was stored before; nothing was written. */
  deduplicated?: true
}
