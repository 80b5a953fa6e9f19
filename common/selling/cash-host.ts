/*
 * Types only, with nothing that runs: a view holds a dashboard, its lists carry registers and
 * their cash sessions, and a session may carry the closing summary in `details`. Two units of
 * money meet in one session, so a figure has to be converted before it is compared: 12.5 in
 * `details.expected` stands for 1250 in `expected_cents`. Nearly every field is optional, so
 * readers need a fallback at each level.
 */
import type { CashMovement, CashSession, CountedMethods, MethodFigures, PaymentGroup, ProviderFigures } from './cash'

/** What the company's Host sees of every register, as the cloud keeps it. Amounts end in "cents" unless said. */

export type HostDevice = {
  device_id: string
  device_name?: string
  computer_name?: string
  register_code?: string
  register_alias?: string
  online?: boolean
  cash_open?: boolean
  cash_session_id?: string | number | null
  operator_name?: string
  today_gross_cents?: number
  today_sale_count?: number
}

/** The closing summary as the register sent it, in reais. */
export type HostCashDetails = {
  expected?: number
  operatorReportedCash?: number | null
  counted?: number | null
  verifiedCash?: number | null
  openingAmount?: number
  cashReceived?: number
  cashChange?: number
  cashSupplies?: number
  cashWithdrawals?: number
  /**
   * Partial twice: a method may be missing, and so may each figure of one that is there.
   */
  paymentBreakdown?: Partial<Record<'cash' | 'pix' | 'debit' | 'credit' | 'other', Partial<MethodFigures>>>
  methodBalances?: Partial<Record<string, number>>
  closingMethods?: Partial<Record<string, unknown>>
  reviewMethods?: CountedMethods
  payments?: PaymentGroup[]
  paymentProviderBreakdown?: ProviderFigures[]
  movementDetails?: CashMovement[]
  fiadoReceived?: { total?: number }
  fiadoSold?: { totalDue?: number }
  session?: Partial<CashSession>
}

export type HostCashSession = {
  device_id: string
  /**
   * Number or text: 7 === '7' is false, so bring both sides to text before comparing.
   */
  local_cash_session_id: string | number
  device_name?: string
  computer_name?: string
  register_code?: string
  register_alias?: string
  operator_name?: string
  operator_role?: string
  online?: boolean
  shift_label?: string
  opened_at?: string | null
  closed_at?: string | null
  cash_status?: string
  review_status?: string
  reviewed_by?: string
  reviewed_at?: string | null
  total_sales_cents?: number
  sale_count?: number
  expected_cents?: number
  /**
   * Null or missing is no amount, while 0 is one: `??` keeps that 0, `||` would drop it.
   */
  counted_cents?: number | null
  verified_closing_cents?: number | null
  difference_cents?: number | null
  close_cloud_confirmed_at?: string | null
  close_pending_device_ack?: boolean
  close_device_ack_status?: string
  review_pending_device_ack?: boolean
  review_device_ack_status?: string
  details?: HostCashDetails
}

export type HostOperationsView = {
  dashboard?: {
    devices?: HostDevice[]
    cashSessions?: HostCashSession[]
    cashPagination?: {
      page?: number
      pages?: number
      total?: number
      complete?: boolean
      counts?: { pending?: number; reviewed?: number }
    }
    cashOverview?: { shortages?: number; shortageCents?: number }
    cashFacets?: { registers?: string[] }
    pendingReviewCount?: number
    connectedCount?: number
    authorizedCount?: number
    cashOpenCount?: number
    todayGrossCents?: number
  }
}

/**
 * Its names differ from those of `HostCashSession`: spread over a session, `reviewStatus` would
 * land beside `review_status` and leave the old value standing.
 */
export type HostReviewResult = {
  deviceId: string
  cashSessionId: string | number
  reviewStatus: string
  reviewedAt?: string
  reviewedBy?: string
  /** In reais. */
  verifiedCash?: number | null
  /**
   * Cents again, beside reais: a gap of 1.50 has the size 150 here.
   */
  differenceCents?: number
  pendingDeviceAck?: boolean
  reviewMethods?: CountedMethods
}
