/** A correction of one stored line. A field that is missing keeps what is stored. */
export type InvoiceStockEdit = {
  itemId: number
  productId?: number | null
  variantId?: number | null
  description?: string
  quantity?: number
  unitCost?: number
  /** False: its goods are not to be in the stock. */
  updateStock?: boolean
}

export type NegativeMode = 'add' | 'correct_negative'

export type InvoiceStockRow = {
  itemId: number
  productId: number
  variantId: number
  name: string
  price: number
  action: 'existing' | 'linked' | 'restored' | 'created'
  before: number
  quantity: number
  previousApplied: number
  delta: number
  correction: number
  after: number
  alreadyCorrected: boolean
  missingOldProduct: boolean
  finalStock: number
  groupQuantity: number
}

/** What an invoice does to the stock, or would do. */
export type InvoiceStockResult = {
  ok: true
  items: number
  updatedItems: number
  alreadyApplied: number
  createdProducts: number
  restoredProducts: number
  linkedProducts: number
  negativeCorrections: number
  rows: InvoiceStockRow[]
  planHash: string
}
