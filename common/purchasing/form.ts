import type { Fields } from '../fields'

/** What the purchase form is about; it is open while there is one. */
export type PurchaseFormRecord = Fields & {
  /** The supplier whose "Compra" was pressed; null for an invoice that is typed or read from photos. */
  id: number | null
  name: string
  payment_terms?: string | null
  manual?: boolean
  supplierId?: number | ''
  photoSupplier?: PhotoSupplier | null
  photoDraft?: InvoicePhotoDraft
  photoPageIds?: string[]
  photoWarnings?: string[]
  photoAmounts?: { freight: number; taxes: number; discount: number }
}

export type PhotoSupplier = { id: number; name: string; document: string | null }

/** The head of a paper invoice, as far as it could be read. */
export type InvoicePhotoDraft = {
  invoiceNumber: string
  invoiceSeries: string
  issueDate: string
  accessKey: string
  issuerName: string
  issuerDocument: string
  freight: number
  taxes: number
  discount: number
  total: number | null
  notes: string
}

export type InvoicePhotoItem = {
  description: string
  productCode: string
  barcode: string
  unit: string
  quantity: number
  unitCost: number
  total: number
  ncm: string
  cfop: string
  page: number
  sourceLine: string
  needsReview: boolean
  updateStock: boolean
  productId: number | null
  productSearch: string
  matchedProductUnit: string
}

export type InvoicePhotoParseResult = {
  draft: InvoicePhotoDraft
  items: InvoicePhotoItem[]
  warnings: string[]
  subtotal: number
  difference: number | null
  pageCount: number
  supplier: PhotoSupplier | null
  pageIds: string[]
}
