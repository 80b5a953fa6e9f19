export type ConsumptionSubject = 'employee' | 'customer' | 'other'

/** Goods that somebody took out of the shop without buying them. */
export type ConsumptionItem = {
  id: number
  consumption_id: number
  product_id: number | null
  product_name: string
  quantity: number
  unit: string | null
  unit_cost: number
  stock_before: number
  stock_after: number
  stock_detail_json: string | null
  variant_id: number | null
  variant_name: string | null
  variant_sku: string | null
  variant_barcode: string | null
  created_at: string
}

export type Consumption = {
  id: number
  /** "CON-20261223-000042". */
  reference: string
  subject_type: ConsumptionSubject
  subject_id: number | null
  subject_name: string
  notes: string | null
  consumption_at: string
  created_by_user_id: number | null
  created_by_name: string | null
  total_cost: number
  total_quantity: number
  status: 'active' | 'cancelled'
  cancelled_at: string | null
  cancelled_by_user_id: number | null
  cancelled_by_name: string | null
  created_at: string
  updated_at: string
  items: ConsumptionItem[]
}

export type ConsumptionFilter = {
  dateFrom?: string
  dateTo?: string
  subjectType?: ConsumptionSubject | ''
  subjectId?: number | null
  status?: Consumption['status'] | ''
  search?: string
}

export type ConsumptionSums = { count: number; quantity: number; cost: number; people: number }

export type ConsumptionPage = {
  rows: Consumption[]
  total: number
  page: number
  pages: number
  pageSize: number
  /** Positions of the first and the last row shown, from 1; 0 where there is none. */
  from: number
  to: number
  /** Over the filter, without what was cancelled. */
  summary: ConsumptionSums
  requestId: string
}

type ConsumptionRange = ConsumptionSums & { dateFrom: string; dateTo: string }
export type ConsumptionTotals = Record<'today' | 'week' | 'month', ConsumptionRange>

export type ConsumptionRequest = {
  adminPin: string
  subjectType: ConsumptionSubject
  subjectId?: number | null
  subjectName?: string
  notes?: string
  /** By the shop's clock, "2026-12-23T14:30"; now without it. */
  consumptionAt?: string
  /** Quantities in stock units. */
  items: readonly { productId: number; variantId?: number | null; quantity: number | string }[]
}
