import type { Fields } from '../fields'
import type { WorkShiftCode } from '../people/work-shifts'

export type DashboardPeriod = 'today' | 'week' | 'month' | 'custom'

export type DashboardRequest = {
  period?: DashboardPeriod | (string & {})
  /** Only for "custom". */
  date?: string
}

export type OrderChannelCode = 'counter' | 'table' | 'pickup' | 'delivery' | 'online'

/** Orders in whatever state they are, by the way they came. */
export type OrderOverview = {
  recorded: number
  total: number
  completed: number
  cancelled: number
  inProgress: number
  openTables: number
  inProduction: number
  revenue: number
  averageTicket: number
  /** Always the five of them, in this order. */
  channels: { code: OrderChannelCode; label: string; total: number; completed: number; revenue: number }[]
}

export type SalesComparison = {
  revenue: number
  saleCount: number
  profit: number
  averageTicket: number
  previousRevenue: number
  previousSaleCount: number
  /** In percent. */
  revenueChange: number
  saleCountChange: number
}

/** A register that is open now: of this computer, or told by the company's cloud (`remote`). */
export type OpenCashRow = {
  id: number | string
  operator_id?: number | null
  operator_name: string | null
  work_shift?: string
  work_shift_label: string
  shift_start?: string | null
  shift_end?: string | null
  opened_at: string
  opening_amount: number
  expected_amount: number
  sale_count: number
  sales_total: number
  cash_received?: number
  cash_change?: number
  supplies?: number
  withdrawals?: number
  device_name: string
  register_code: string
  online: boolean
  remote?: boolean
  targetDeviceId?: string
  cashSessionId?: string
}

export type ShiftFigures = {
  work_shift: WorkShiftCode
  work_shift_label: string
  /** "06:00–12:00" */
  schedule: string
  sale_count: number
  revenue: number
  profit: number
}

export type OperatorFigures = {
  operator_id: number
  operator_name: string
  work_shift: string
  work_shift_label: string
  sale_count: number
  revenue: number
  profit: number
}

export type CashRankingRow = {
  rank: number
  device_key: string
  cash_name: string
  is_current: boolean
  session_count: number
  sale_count: number
  revenue: number
  profit: number
  average_ticket: number
  /** Told by the cloud alone. */
  operator_name?: string
  work_shift?: string
  online?: boolean
}

export type OperatorRankingRow = {
  rank: number
  operator_id?: number
  operator_name: string
  sale_count: number
  revenue: number
  profit: number
  average_ticket: number
}

/** The way from what was sold to what was left. */
export type FinancialSummary = Record<
  | 'gross'
  | 'discounts'
  | 'surcharges'
  | 'revenue'
  | 'paymentFees'
  | 'taxes'
  | 'productCost'
  | 'operatingExpenses'
  | 'waste'
  /** What the sales left, before what the shop spends besides. */
  | 'saleProfit'
  | 'netRevenue'
  | 'totalSpending'
  | 'realProfit'
  | 'marginPercent',
  number
>

export type DayFigures = { day: string; sale_count: number; revenue: number; profit: number; average_ticket: number }

export type DashboardAnalytics = {
  financialSummary: FinancialSummary
  /** How far that one reaches, in words. */
  dataScopeLabel: string
  period: DashboardPeriod
  dateFrom: string
  dateTo: string
  comparisons: Record<DashboardPeriod, SalesComparison>
  orders: OrderOverview
  expenses: number
  waste: number
  credit: { open: number; overdue: number; dueSoon: number; overdueCount: number }
  bestMonth: { period_key: string; sale_count: number; revenue: number; profit: number } | null
  /** Of the last 30 up to the chosen one, those on which anything was sold; the oldest first. */
  days: DayFigures[]
  cashRanking: CashRankingRow[]
  operatorRanking: OperatorRankingRow[]
}

export type DashboardManagement = {
  openCashCount: number
  openCashRows: OpenCashRow[]
  shiftBreakdown: ShiftFigures[]
  operatorBreakdown: OperatorFigures[]
  /** The cloud's last answer as it came, or why there is none; null before the first. */
  remoteOperations: Fields | { ok: false; error: string } | null
  /** Only where the cloud has told of all registers. */
  company?: {
    revenue: number
    profit: number
    saleCount: number
    onlineComputers: number
    totalComputers: number
  }
  analytics: DashboardAnalytics
}

export type LowStockAlert = {
  id: number
  product_id: number
  name: string
  barcode: string | null
  sku: string | null
  current_stock: number
  threshold: number
  unit: string | null
  status: string
}

export type RecentSale = {
  id: number
  number: string
  total: number
  payment_method: string | null
  payment_status: string | null
  created_at: string
}

type DashboardMoment = {
  /** The shop's today. */
  businessDate: string
  selectedDate: string
  businessTimezone: string
}

/** What whoever doesn't manage the shop gets: no figure at all. */
export type RestrictedDashboard = DashboardMoment & { restricted: true; management: null; scope: 'operator_cash' }

export type FullDashboard = DashboardMoment & {
  restricted?: undefined
  selectedPeriod: DashboardPeriod
  /** What came in on the chosen day, receipts of old debts too. */
  revenue: number
  saleCount: number
  profit: number
  ordersToday: OrderOverview
  shiftRevenue: number
  shiftSaleCount: number
  lowStock: number
  lowStockAlerts: LowStockAlert[]
  purchasePlan: {
    totalItems: number
    recommendedItems: number
    manualItems: number
    outOfStockItems: number
    withoutSupplierItems: number
    totalUnits: number
    estimatedCost: number
    supplierCount: number
    generatedAt: string
  }
  receivable: number
  receivableMonth: number
  payableMonth: number
  fiadoToday: number
  fiadoCount: number
  creditReceivedToday: number
  creditReceivedTodayCount: number
  expiry: { all: number; expired: number; soon: number; expiredUnits: number; soonUnits: number }
  reminders: number
  recent: RecentSale[]
  management: DashboardManagement
}

/** The answer of "dashboard:summary". */
export type DashboardSummary = FullDashboard | RestrictedDashboard

export type Insight = { type: 'top' | 'peak' | 'stock' | 'credit'; title: string; text: string }

/** The answer of "performance:insights": the last 30 days. */
export type PerformanceInsights = {
  /** The best-selling products. */
  top: { product_id: number | null; name: string; quantity: number; revenue: number }[]
  /** The busiest hour; empty without sales. */
  peak: { hour?: string; sales?: number; revenue?: number }
  sales: { count: number; revenue: number; averageTicket: number }
  credits: {
    open: number
    overdue: number
    overdueCount: number
    dueSoon: number
    dueSoonCount: number
    interest: number
    [figure: string]: number
  }
  /** How many products are on the shopping list. */
  lowStock: number
  insights: Insight[]
}
