import type { Account } from '../../../common/finance/ledger'
import type { purchaseInvoices, purchaseItems } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import type { SupplierRow } from '../../stock/suppliers/types'

/** Without its file's text, which only a download reads. */
export type StoredInvoice = Omit<RowOf<typeof purchaseInvoices>, 'xml_content'>

export type StoredInvoiceRow = StoredInvoice & {
  supplier_name: string | null
  entry_date: string | null
  purchase_status: string | null
  item_count: number
}

export type StoredInvoiceList = {
  rows: StoredInvoiceRow[]
  total: number
  page: number
  pages: number
  pageSize: number
  from: number
  to: number
  /** As it was asked, so that the screen can leave out the answer to an older search. */
  requestId: string
}

/** An import by which products can be found again. */
export type InvoiceFilterOption = {
  id: number
  import_code: string
  imported_at: string
  issue_date: string
  number: string
  series: string
  access_key: string
  supplier_name: string
  product_count: number
  created_count: number
  updated_count: number
}

export type StoredInvoiceItem = RowOf<typeof purchaseItems> & {
  product_name: string | null
  product_sku: string | null
  product_barcode: string | null
  product_unit: string | null
  product_stock: number | null
  product_cost: number | null
  product_active: number | null
  product_deleted_at: string | null
  variant_active: number | null
  variant_name: string | null
  variant_stock: number | null
  /** How often this invoice put the goods' balance right when it was below zero. */
  negative_corrected: number
}

export type StoredInvoiceDetail = {
  /** The fields of its purchase are null where an older version kept none. */
  invoice: StoredInvoice & {
    supplier_name: string | null
    supplier_document: string | null
    entry_date: string | null
    subtotal: number | null
    discount: number | null
    freight: number | null
    taxes: number | null
    notes: string | null
    payment_terms: string | null
    photo_pages_json: string | null
  }
  items: StoredInvoiceItem[]
  payables: Account[]
  supplier: SupplierRow | null
}
