/** What the catalog's screens and the main process tell each other. */

export type CodeConflict = { id: number; name: string; sku: string; active: number; code: string }

/** Products that share one code, by an older version's fault. */
export type CodeConflictGroup = {
  field: 'scale_code' | 'sku' | 'barcode'
  label: string
  code: string
  products: CodeConflict[]
}

/** A supplier invoice that created or changed a product. */
export type PurchaseInvoiceLink = {
  invoiceId: number
  importCode: string
  importedAt: string
  linkedAt: string
  issueDate: string
  accessKey: string
  number: string
  series: string
  supplierName: string
  effect: 'created' | 'updated'
}

export type HistoryKind = 'sale' | 'purchase' | 'adjustment' | 'consumption' | 'return'

/** One event in a product's life: a line of a sale, a delivery, a correction. */
export type HistoryRow = {
  kind: HistoryKind
  event_id: number | string
  source_id: number | string
  sale_uuid: string
  reference: string
  business_date: string
  business_time: string
  occurred_at: string
  quantity: number
  unit: string
  unit_value: number
  gross_value: number
  total_value: number
  cost_value: number
  profit_value: number
  discount_value: number
  fee_value: number
  operator_name: string
  operator_id: number | string | null
  cash_key: string
  register_code: string
  device_name: string
  origin: string
  status: string
  detail: string
  notes: string
}

/** A cash register that sold the product. */
export type ProductCashOption = {
  value: string
  register_code: string
  device_name: string
  origin: string
  sales: number
  label: string
}
