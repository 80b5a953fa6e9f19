import { asPaymentKind, type PaymentKind } from './payment-kinds'

/** The cash register's records, rules and words that both processes share. */

/** One operator's turn at one computer's till, from the float to the counted close. */
export type CashSession = {
  id: number
  device_fingerprint: string
  device_name: string
  register_code: string
  operator_id: number | null
  operator_name: string
  operator_role: string | null
  operator_username: string | null
  work_shift: string
  shift_start: string
  shift_end: string
  opened_at: string
  opening_amount: number
  closed_at: string | null
  closing_amount: number | null
  /** What the operator counted; a review never changes it. */
  operator_reported_amount: number | null
  /** What a review found. */
  verified_closing_amount: number | null
  expected_amount: number | null
  difference: number | null
  /** "open" or "closed". */
  status: string
  /** "open", "pending_review", "reviewed" or "divergent"; "approved" in old closings. */
  review_status: string | null
  closing_methods_json: string | null
  review_methods_json: string | null
  closing_note: string | null
  closed_by: string | null
  reviewed_at: string | null
  reviewed_by: string | null
  reviewed_by_id: number | null
  review_note: string | null
  closing_corrected_at: string | null
  closing_corrected_by: string | null
  closing_corrected_by_id: number | null
  closing_correction_note: string | null
  summary_printed_at: string | null
}

/** What a cashier must not see of a session, so that the count stays blind. */
const blindSessionFields = [
  'opening_amount',
  'closing_amount',
  'operator_reported_amount',
  'verified_closing_amount',
  'expected_amount',
  'difference',
  'closing_methods_json',
  'review_methods_json',
] as const satisfies (keyof CashSession)[]

export type BlindCashSession = Omit<CashSession, (typeof blindSessionFields)[number]>

export function blindSession(session: CashSession): BlindCashSession {
  const shown: Partial<CashSession> = { ...session }
  for (const field of blindSessionFields) delete shown[field]
  return shown as BlindCashSession
}

export const movementMethods = ['cash', 'pix', 'debit', 'credit', 'other'] as const
export type MovementMethod = (typeof movementMethods)[number]
export type MovementType = 'supply' | 'withdrawal'

/** Money put into the drawer or taken out of it, or of another method's balance. */
export type CashMovement = {
  id: number
  cash_session_id: number
  type: string
  amount: number
  payment_method: string
  purpose_code: string
  employee_id: number | null
  employee_name: string
  supplier_id: number | null
  supplier_name: string
  counterparty_name: string
  counterparty_type: string
  counterparty_id: number | null
  authorized_by_id: number | null
  authorized_by_name: string
  created_by_id: number | null
  created_by_name: string
  note: string
  created_at: string
}

export const withdrawalPurposes = [
  'cash_reinforcement',
  'cash_storage',
  'purchase',
  'delivery_platform',
  'employee_payment',
  'supplier_payment',
  'transfer',
  'other',
] as const
export type WithdrawalPurpose = (typeof withdrawalPurposes)[number]

export type PartyKind = 'customer' | 'supplier' | 'vendor' | 'employee' | 'other'
/** A person found for a movement. */
export type PersonFound = { id: number; name: string; reference: string }

export type MethodFigures = {
  gross: number
  received: number
  change: number
  fees: number
  net: number
  count: number
}

export type PaymentGroup = {
  method_code: string
  method_name: string
  provider: string
  kind: string
  affects_cash: number
  gross_total: number
  received_total: number
  change_total: number
  fee_total: number
  net_total: number
  sale_count: number
  total: number
  grossTotal: number
  receivedTotal: number
  changeTotal: number
  feeTotal: number
  netTotal: number
}

export type ProviderFigures = {
  key: string
  label: string
  kind: string
  gross: number
  net: number
  fees: number
  saleCount: number
  methods: string[]
}

export type CreditSold = {
  sale_id: number
  number: string
  customer_name: string
  created_at: string
  credit_sale_id: number
  principal: number
  interest_amount: number
  total_due: number
  installments: number
  status: string
  booklet_enabled: number
  booklet_code: string
  outstanding: number
  interestAmount: number
  totalDue: number
  bookletEnabled: boolean
  bookletCode: string
}

export type CreditReceived = {
  sale_id: number
  number: string
  customer_name: string
  created_at: string
  total: number
  methods: string
}

export type CountedTotal = { total: number; count: number }

export type ReturnAdjustments = {
  cash: number
  pix: number
  cashRecovered: number
  pixRecovered: number
  /** Customer credit; it takes no money out. */
  credit: number
}

export type MethodBalances = Record<MovementMethod | 'fiado', number>

/** The figures of a close. Only the cash is counted; the rest is what the system recorded. */
export type CashClosingMethods = MethodBalances & {
  reconciliationMode: 'automatic_non_cash'
  paymentProviderBreakdown: ProviderFigures[]
  pixProviderBreakdown: ProviderFigures[]
  cardProviderBreakdown: ProviderFigures[]
  differences: MethodBalances
}

export const countedMethodLabels = {
  pix: 'Pix',
  debit: 'Cartão de débito',
  credit: 'Cartão de crédito',
  fiado: 'Fiado / convênio',
  other: 'Outros',
} as const
export type CountedMethod = keyof typeof countedMethodLabels
export const countedMethods = Object.keys(countedMethodLabels) as CountedMethod[]

/** Where a closing counts each kind of payment. */
const countedAs: Record<PaymentKind, 'cash' | CountedMethod> = {
  cash: 'cash',
  pix: 'pix',
  debit_card: 'debit',
  credit_card: 'credit',
  credit: 'fiado',
  voucher: 'other',
  custom: 'other',
}
export const countedMethodOf = (kind: unknown): 'cash' | CountedMethod => countedAs[asPaymentKind(kind)]

/** The amounts that a review notes per method; what was left empty is absent. */
export type CountedMethods = { [method in CountedMethod]?: number } & { byMethod?: Record<string, number> }

/** Everything known of one cash session, in reais. */
export type CashSessionSummary = {
  session: CashSession
  restricted?: undefined

  saleCount: number
  salesTotal: number
  totalSales: number
  grossTotal: number
  surcharges: number
  freightCharges: number
  packagingCharges: number
  serviceCharges: number
  otherCharges: number
  discounts: number
  productCost: number
  additionalCosts: number
  paymentFees: number
  taxTotal: number
  netRevenue: number
  netProfit: number

  payments: PaymentGroup[]
  cash: MethodFigures
  pix: MethodFigures
  debit: MethodFigures
  credit: MethodFigures
  fiado: MethodFigures
  other: MethodFigures
  cashSales: number
  cashReceived: number
  cashChange: number
  cardTotal: number
  paymentProviderBreakdown: ProviderFigures[]
  pixProviderBreakdown: ProviderFigures[]
  cardProviderBreakdown: ProviderFigures[]

  fiadoSold: {
    count: number
    principal: number
    interest: number
    totalDue: number
    outstanding: number
    rows: CreditSold[]
  }
  fiadoReceived: { count: number; total: number; rows: CreditReceived[] }

  movementDetails: CashMovement[]
  movements: { [type in MovementType]?: CountedTotal }
  suppliesByMethod: Partial<Record<string, CountedTotal>>
  withdrawalsByMethod: Partial<Record<string, CountedTotal>>
  supplies: number
  withdrawals: number
  cashSupplies: number
  cashWithdrawals: number
  returnAdjustments: ReturnAdjustments

  openingAmount: number
  /** The cash that should lie in the drawer. */
  expected: number
  drawerExpected: number
  methodBalances: MethodBalances
  operatorReportedCash: number | null
  verifiedCash: number | null
  effectiveCountedCash: number | null
  operatorDifference: number | null
  difference: number | null
  closingMethods: Partial<CashClosingMethods>
  reviewMethods: CountedMethods
}

/** What everybody but the owner or an administrator gets of a session. */
export type RestrictedCashSummary = { session: BlindCashSession; restricted: true }
export type CashSummaryView = CashSessionSummary | RestrictedCashSummary

export type CloseReportChoice = 'none' | 'cash' | 'day'
/** What a close adds for the owner or an administrator. */
export type CloseReportOutcome = {
  dayReportDate?: string
  closeReportChoice?: CloseReportChoice
  closeReportPrinted?: boolean
  closeReportPrinterName?: string
  closeReportPrintError?: string
}

/** A closing that still awaits its review, as its own cashier sees it. */
export type RestrictedHistoryRow = RestrictedCashSummary & { operatorReportedCash: number | null }
export type CashHistoryRow = CashSessionSummary | RestrictedHistoryRow

export type CashHistoryPage = {
  rows: CashHistoryRow[]
  total: number
  page: number
  pageSize: number
  pages: number
  complete: true
  dateFrom: string
  dateTo: string
  register: string
  review: string
  facets: { registers: string[] }
  counts: { open: number; reviewed: number; pending: number; shortages: number; shortageAmount: number }
}

/** No till holds more money, nor does a customer hand it over; a code that was scanned into the wrong field does. */
export const mostCash = 999_999.99

/** "approved" is how old closings say "reviewed". */
export const isReviewedClosing = (reviewStatus: unknown): boolean =>
  ['reviewed', 'divergent', 'approved'].includes(String(reviewStatus ?? '').toLowerCase())

/** The light answer that tells whether somebody may sell; amounts are for the owner and administrators. */
export type QuickCashStatus = {
  session: CashSession | BlindCashSession
  quick: true
  openingAmount?: number
  restricted?: true
}
