import type { SaleAccess } from '../access'

export type SalesScope = 'history' | 'day' | 'current_cash' | 'open_cash'

/** What the list of sales may be asked for. What is left out filters nothing. */
export type SalesQuery = {
  salesScope?: SalesScope | string
  /** "today", "week", "month", "year", "all" or "custom" with its two dates (YYYY-MM-DD). */
  period?: string
  dateFrom?: string
  dateTo?: string
  /** In the number, the customer, the operator, the payment, the fiscal number or key. */
  search?: string
  source?: 'all' | 'pdv' | 'online' | string
  payment?: 'all' | 'paid' | 'pending' | string
  /** A code of `facets.paymentMethods`. */
  paymentMethod?: string
  /** Without one, cancelled sales are left out. */
  status?: string
  device?: string
  register?: string
  operator?: string | number
  shift?: string
  page?: number
  pageSize?: number
  /** Comes back with the answer. */
  requestId?: string | number
}

/** One sale or one online order of the list. What only a sale of the till has is missing from an order. */
export type SaleListRow = {
  /** A number for a sale stored here, "remote:" and its uuid for another register's, "online:" and the order's number. */
  id: number | string
  number: string
  created_at: string
  business_date?: string | null
  business_time?: string | null
  customer_id?: number | null
  customer_name: string | null
  customer_document?: string | null
  customer_phone?: string | null
  customer_email?: string | null
  operator_id?: number | null
  operator_name: string | null
  status: string
  sale_type?: string
  sale_origin?: string
  /** "online" for an order of the shop's site. */
  sale_channel: string
  source_label: string
  parent_sale_id?: number | null
  quote_id?: number | null

  total: number
  subtotal: number
  discount: number

  payment_method?: string
  payment_label: string
  payment_details: string
  payment_count?: number
  payment_status: string
  received_total: number
  change_total: number

  device_key?: string
  device_name?: string
  register_code?: string
  work_shift?: string
  cash_operator_name?: string

  fiscal_document_id?: number | null
  fiscal_document_type?: string
  fiscal_status: string
  fiscal_number?: string
  fiscal_series?: string
  fiscal_access_key?: string
  fiscal_protocol?: string
  fiscal_error?: string
  fiscal_has_xml: number
  fiscal_requested: number
  requested_document_type?: string
  fiscal_payment_policy?: string
  fiscal_payment_state?: string

  /** The debt that the sale left behind; 0 for none. */
  credit_sale_id?: number
  credit_cancelled?: number
  booklet_enabled?: number
  booklet_charge_type?: string
  booklet_code?: string
  booklet_installments?: number
  booklet_pdf_path?: string

  fulfillment_type?: string
  fulfillment_label?: string
  collection_status?: string
  approval_status?: string
  preparation_status?: string
  delivery_status?: string
  /** An online order that nobody has looked at yet. */
  unseen: boolean

  /** Only for who may see profit. */
  net_profit?: number
  sync_uuid?: string | null
  /** Of another register, known from the cloud or from the Host's copy. */
  remote?: boolean
  /** What this computer may do with the sale; online orders have none. */
  access?: SaleAccess
}

/** Of the whole filter, not of the page. */
export type SalesSummary = {
  count: number
  pdv: number
  online: number
  sold: number
  received: number
  pending: number
  profit?: number
}

/** One day (YYYY-MM-DD) or month (YYYY-MM). */
export type SalesSeriesPoint = Omit<SalesSummary, 'pending'> & { key: string }

export type SalesFacet = { value: string; label: string }
export type SalesFacets = Record<'paymentMethods' | 'devices' | 'registers' | 'operators' | 'shifts', SalesFacet[]>

export type CashBreakdownRow = {
  /** 0 for sales without a session. */
  cash_session_id: number
  device_name: string
  register_code: string
  operator_name: string
  opened_at: string
  cash_status: string
  sale_count: number
  sold: number
  profit: number
}

export type SalesRange = {
  period: string
  /** Both empty for the whole history. */
  dateFrom: string
  dateTo: string
  groupedBy: 'day' | 'month'
}

export type CurrentCash = {
  id: number
  operator_name: string
  register_code: string
  device_name: string
  opened_at: string
}

/** One page of sales and orders, with the figures of everything that the filter matches. */
export type UnifiedSalesPage = {
  rows: SaleListRow[]
  total: number
  page: number
  pageSize: number
  pages: number
  summary: SalesSummary
  series: SalesSeriesPoint[]
  facets: SalesFacets
  cashBreakdown: CashBreakdownRow[]
  requestId: string
  scope: 'open_cash' | 'operator_cash' | 'local'
  range: SalesRange
}

/** The answer of "sales:recent". */
export type SalesPage = UnifiedSalesPage & {
  filterStatus: string
  canViewProfit: boolean
  /** The scope in force: a cashier gets the own register whatever was asked. */
  salesScope: SalesScope
  scopeMeta: { salesScope: SalesScope; hostGlobalScope: boolean; currentCash: CurrentCash | null }
  /** The company's view from the cloud is shown. */
  cloudManaged?: boolean
  cloudRefreshing?: boolean
  localSnapshot526?: boolean
  consistencyMessage?: string
}
