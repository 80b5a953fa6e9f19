import type { LateInterestSettings } from '../late-interest/rule'
import type { CreditInstallmentRow, CreditSaleRow } from '../rows'

/** Left out, nothing is filtered. Another value than those named counts as "all". */
export type CreditSummaryQuery = {
  search?: string
  status?: 'all' | 'cancelled' | 'overdue' | 'due_soon' | 'open' | 'paid'
  source?: 'all' | 'imported' | 'manual_debt' | 'sale'
  customerId?: number | null
  /** Only what falls due on these days. */
  dueFrom?: string
  dueTo?: string
}

type OfInstallment = Pick<
  CreditInstallmentRow,
  | 'installment_number'
  | 'due_date'
  | 'principal_amount'
  | 'interest_amount'
  | 'amount'
  | 'paid_amount'
  | 'status'
  | 'paid_at'
  | 'discount_amount'
  | 'late_interest_amount'
  | 'late_interest_units_applied'
  | 'late_interest_rate'
  | 'late_interest_mode'
  | 'late_interest_started_on'
  | 'late_interest_last_applied_at'
  | 'booklet_payment_provider'
  | 'booklet_payment_id'
  | 'booklet_payment_status'
  | 'booklet_payment_url'
  | 'booklet_generated_at'
  | 'booklet_paid_at'
>

type OfDebt = Pick<
  CreditSaleRow,
  | 'sale_id'
  | 'customer_id'
  | 'principal'
  | 'interest_percent'
  | 'total_due'
  | 'installments'
  | 'note'
  | 'created_at'
  | 'source'
  | 'external_reference'
  | 'agreement_note'
  | 'agreement_next_due_date'
  | 'agreement_installment_amount'
  | 'agreement_total_installments'
  | 'agreement_paid_installments'
  | 'reminder_enabled'
  | 'booklet_enabled'
  | 'booklet_code'
  | 'booklet_provider'
  | 'booklet_status'
  | 'booklet_pdf_path'
  | 'booklet_interval_days'
>

/** One installment with its debt, its customer and its latest payment. */
export type CreditSummaryRow = OfInstallment &
  OfDebt & {
    installment_id: number
    credit_sale_id: number
    /** The interest of the whole debt. */
    total_interest: number

    customer_name: string
    customer_document: string
    external_code: string
    /** Where the customer can be written to; empty for nowhere. */
    whatsapp: string
    credit_limit: number
    credit_balance: number

    /** What the debt is called: by its sale, its booklet or itself. */
    sale_number: string
    sale_date: string
    /** How many unpaid installments of the same debt come after this one. */
    future_open_count: number

    /** Of the latest payment; null where there is none. */
    last_payment_id: number | null
    last_receipt_number: string | null
    last_payment_amount: number | null
    last_payment_date: string | null
    last_payment_method: string | null
    last_balance_total_after: number | null
    last_posted_sale_id: number | null

    /** Why only the Host receives money for it; missing where this computer does. */
    atHost?: string
  }

/** The whole company's figures, whatever the list was filtered by. */
export type CreditSummaryTotals = {
  /** All that is owed, with the receivables that no installment stands for; so is `overdue`. */
  open: number
  overdue: number
  overdueCount: number
  dueSoon: number
  dueSoonCount: number
  interest: number
  principalContract: number
  interestContract: number
  lateInterest: number
  discounts: number
  paidInstallments: number
  receivedToday: number
  receivedTodayCount: number
  bookletInstallments: number
  bookletOverdue: number
  bookletOverdueCount: number
}

/** What one customer owes. The last five add the receivables that no installment stands for. */
export type CreditCustomerSummary = {
  id: number
  name: string
  document: string
  whatsapp: string
  open_total: number
  booklet_total: number
  fiado_total: number
  overdue_total: number
  open_installments: number
  open: number
  booklet: number
  fiado: number
  overdue: number
  openInstallments: number
}

export type CreditSummary = {
  /** Overdue ones first, then open ones, each by due date; at most 1,000. */
  rows: CreditSummaryRow[]
  /** Null without a customer in the query, or for one that does not exist. */
  customerSummary: CreditCustomerSummary | null
  totals: CreditSummaryTotals
  today: string
  /** The last day that counts as due soon. */
  soon: string
  lateInterest: LateInterestSettings
}
