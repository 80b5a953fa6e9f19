/** One line of goods that arrived, checked and in whole numbers where those are meant. */
export type StockEntryLine = {
  productId: number
  /** What the preview showed. Another balance by now, and nothing is entered. */
  expectedStock?: number
  expectedUnit?: string
  variantId?: number
  quantity: number
  unitCost: number
  supplierId: number | null
  supplierName: string
  lotCode: string
  purchaseDate: string
  expirationDate: string
  notes: string
}

export type StockEntryReceipt<Result> = {
  ok: true
  count: number
  /** What was received, in the order of the lines. */
  results: Result[]
  requestId: string
  /** This entry was registered before; nothing was written. */
  deduplicated: boolean
}

export type ReceivedStockLine = {
  id: number
  product_id: number
  productId: number
  variant_id: number | null
  variantId: number | null
  productName: string
  variantName: string
  unit: string
  lot_code: string
  purchase_date: string
  expiration_date: string
  supplier_id: number | null
  quantity: number
  cost: number
  previousStock: number
  addedQuantity: number
  newStock: number
}

export type StockEntryPreview = {
  rows: (StockEntryLine & {
    expectedStock: number
    expectedUnit: string
    name: string
    variantName: string
    unit: string
    currentStock: number
    newStock: number
    /** Of the product with all its sizes. */
    productCurrentStock: number
    productNewStock: number
  })[]
  /** What to send when the operator confirms. */
  entries: StockEntryLine[]
}
