import type { suppliers } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'

export type SupplierRow = RowOf<typeof suppliers>

export type SupplierOverviewRow = SupplierRow & {
  purchase_count: number
  purchase_total: number
  last_purchase: string | null
  open_payables: number
}

/** What the field that names a supplier shows. */
export type SupplierPage = {
  rows: SupplierRow[]
  total: number
  page: number
  pages: number
  pageSize: number
  selected: SupplierRow | null
}
