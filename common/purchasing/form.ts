import type { Fields } from '../fields'
import { roundCurrency } from '../money'

/** What the purchase form is about: the supplier whose "Compra" was pressed, or an invoice that is typed. */
export type PurchaseFormRecord = Fields & {
  /** The supplier; null for an invoice of whomever. */
  id: number | null
  name: string
  payment_terms?: string | null
  manual?: boolean
}

export type PhotoSupplier = { id: number; name: string; document: string | null }

export const mostPhotoPages = 30

/** One photo of a paper invoice, while it is put in order and read. */
export type InvoicePhotoPage = {
  id: string
  /** The name of its copy in the company's folder. */
  file: string
  /** As the operator chose it. */
  name: string
  hash: string
  text: string
  read: boolean
  /** Why its text could not be read; empty when it could. */
  error: string
  /** A small picture, as a data URL. */
  thumbnail: string
}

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
  /** As it was printed. */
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

/** What goods come to, each line in whole cents: so it stands on the paper, and so it is stored. */
export const goodsTotal = (lines: readonly { quantity: number; unitCost: number }[]): number =>
  roundCurrency(lines.reduce((sum, { quantity, unitCost }) => sum + roundCurrency(quantity * unitCost), 0))

type AddedAmounts = { freight: number; taxes: number; discount: number }

export const purchaseTotal = (goods: number, { freight, taxes, discount }: AddedAmounts): number =>
  roundCurrency(goods + freight + taxes - discount)
