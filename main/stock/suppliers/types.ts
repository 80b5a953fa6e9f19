/*
 * Shapes of the supplier rows, sums and pages that the overview and the picker answer with.
 */
import type { suppliers } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'

export type SupplierRow = RowOf<typeof suppliers>

export type SupplierOverviewRow = SupplierRow & {
  purchase_count: number
  purchase_total: number
  /**
   * Null for a supplier without purchases, whose counts and sums are 0 instead.
   */
  last_purchase: string | null
  open_payables: number
}

/** The sums of all whom a filter keeps. */
export type SupplierSummary = {
  total: number
  active_count: number
  purchase_count: number
  purchase_total: number
  open_payables: number
}

export type SupplierList = {
  rows: SupplierOverviewRow[]
  total: number
  page: number
  pages: number
  pageSize: number
  /**
   * Counted from 1 across all pages; both from and to are 0 when nothing matches.
   */
  from: number
  to: number
  requestId: string
  summary: SupplierSummary
}

/** What the field that names a supplier shows. */
export type SupplierPage = {
  rows: SupplierRow[]
  total: number
  page: number
  pages: number
  pageSize: number
  /**
   * Looked up by id, so he may be missing from rows.
   */
  selected: SupplierRow | null
}
