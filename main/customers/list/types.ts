import type { CustomerRow } from '../save'

export type CustomerDebtFilter =
  | 'all'
  | 'with_debt'
  | 'overdue'
  | 'booklet'
  | 'booklet_due_soon'
  | 'booklet_overdue'
  | 'fiado'
  | 'fiado_due_soon'
  | 'fiado_overdue'
  | 'no_debt'
  | 'credit'
  | 'returnables'
  | 'returnables_overdue'

export type CustomerSort =
  'recent' | 'oldest_purchase' | 'name_asc' | 'spent_desc' | 'purchases_desc' | 'debt_desc' | 'overdue_desc'

/** Days since the last purchase: at least so many, "due" for a new one by the customer's own interval. */
export type PurchaseSegment = 'all' | '30' | '60' | '90' | 'due' | 'never' | 'custom'

/** What the list of customers may be asked for. What is left out filters nothing. */
export type CustomerQuery = {
  /** In the name, the document, the phone numbers, the e-mail, the tags and both codes. */
  search?: string
  /** With one of these two the answer is a page with its sums, without both a bare list. */
  page?: number
  pageSize?: number
  /** Of the bare list. */
  limit?: number
  includeInactive?: boolean
  statusFilter?: 'all' | 'active' | 'inactive' | string
  debtFilter?: CustomerDebtFilter | string
  sort?: CustomerSort | string
  purchaseSegment?: PurchaseSegment | string
  /** Both ends of the segment "custom"; a number or its digits, empty for none. */
  minDays?: number | string | null
  maxDays?: number | string | null
  /** Only the ids of all whom the filter keeps. */
  idsOnly?: boolean
  /** Comes back with the page. */
  requestId?: string | number
}

/** What the customer has to pay first. */
export type CustomerNextPayment = {
  /** Of the installment or of the account. */
  id: number
  kind: 'credit' | 'account'
  /** The installment among how many; both 0 for an account. */
  number: number
  count: number
  amount: number
  paidAmount: number
  remaining: number
  dueDate: string
}

export type CustomerFigures = {
  purchase_count_calc: number
  total_spent_calc: number
  /** The last purchase in UTC: "YYYY-MM-DD HH:MM:SS", and the same as an ISO moment. */
  purchase_at527: string | null
  last_purchase_calc: string | null
  /** Deliveries of an older version that have no sale. */
  old_count527: number
  old_total527: number
  days_since_purchase: number | null
  /** After so many days the customer usually buys again. */
  reminder_days: number
  open_orders: number
  reminder_due: boolean
  debt_open: number
  debt_overdue: number
  booklet_open_count: number
  booklet_open_total: number
  booklet_overdue_count: number
  booklet_overdue_total: number
  booklet_due_soon_count: number
  booklet_due_soon_total: number
  booklet_next_due: string | null
  /** Installments and loose accounts; the customer's detail counts whole credit sales under the same name. */
  fiado_open_count: number
  fiado_overdue_count: number
  fiado_due_soon_count: number
  imported_debt_count: number
  returnable_open_count: number
  returnable_open_quantity: number
  returnable_overdue_count: number
  returnable_next_due: string | null
  /** Empty when nothing is owed. */
  debt_next_due: string
  debt_next_payment: CustomerNextPayment | null
}

export type CustomerListRow = CustomerRow & CustomerFigures

/** Of everybody whom the filter keeps, not of the page. */
export type CustomerSummary = {
  total: number
  total_spent: number
  purchase_count: number
  debt_open: number
  debt_overdue: number
  active_count: number
  /** Who can be reached by phone. */
  contact_count: number
  store_credit_total: number
  booklet_customers: number
  booklet_due_soon_customers: number
  booklet_overdue_customers: number
  fiado_customers: number
  fiado_due_soon_customers: number
  fiado_overdue_customers: number
  returnable_customers: number
  returnable_overdue_customers: number
}

export type CustomerListPage = {
  rows: CustomerListRow[]
  total: number
  page: number
  pages: number
  pageSize: number
  from: number
  to: number
  requestId: string
  summary: CustomerSummary
}

export type CustomerIds = { ids: number[]; total: number }

/**
 * The answer of "customers:overview": a page for who sent `page` or `pageSize`, ids for `idsOnly`, else the bare list.
 * Tell them apart by their fields: `'rows' in answer`, `'ids' in answer`.
 */
export type CustomerListAnswer = CustomerListPage | CustomerIds | CustomerListRow[]
