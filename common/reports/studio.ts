import type { WorkShiftCode } from '../people/work-shifts'
import type { CostRepairPlan } from './cost-repair'
import type { ReportFilters, ReportPeriod } from './request'

export type StudioRequest = ReportPeriod &
  ReportFilters & {
    operatorId?: number
    workShift?: string
    cashDevice?: string
    /** Only an explicit false leaves them out. */
    includeExpenses?: boolean
    includeWaste?: boolean
    /** How many entries of the ledger come along, the newest; without it all of them. The sums always cover all. */
    ledgerRows?: number
  }

export type StudioSummary = Record<
  | 'sales'
  | 'gross'
  | 'surcharges'
  | 'discounts'
  | 'revenue'
  | 'productCost'
  | 'paymentFees'
  | 'taxes'
  | 'netRevenue'
  | 'saleProfit'
  | 'operatingExpenses'
  | 'waste'
  | 'realProfit'
  | 'averageTicket'
  | 'withdrawals'
  | 'supplies'
  | 'movementCount'
  | 'creditIssued'
  | 'creditIssuedCount'
  | 'creditReceived'
  | 'creditReceivedCount'
  | 'creditOpen'
  | 'creditOverdue'
  | 'creditOverdueCount'
  | 'previousRevenue'
  | 'previousProfit'
  | 'previousAverageTicket'
  | 'previousSales'
  | 'revenueChangePercent'
  | 'averageTicketChangePercent'
  | 'saleCountChangePercent'
  | 'marginPercent'
  | 'totalIn'
  | 'totalOut'
  | 'balance',
  number
> & {
  /** Filtered: costs that belong to nobody in particular are left out. */
  unallocatedCostsHidden: boolean
}

/** A day. What the cloud tells of a company's days may lack the drawer's and the debts' share. */
export type StudioDay = {
  date: string
  sales: number
  revenue: number
  averageTicket?: number
  productCost: number
  fees: number
  taxes: number
  profit: number
  withdrawals?: number
  supplies?: number
  creditIssued?: number
  creditReceived?: number
  gross?: number
}

type Goods = { id: number | null; name: string; sku: string; barcode: string; category: string }

export type StudioProduct = Goods & { quantity: number; sales: number; revenue: number; profit: number }

export type StudioComparedProduct = Goods & {
  current_quantity: number
  current_revenue: number
  current_profit: number
  previous_quantity: number
  previous_revenue: number
  previous_profit: number
  revenue_change_percent: number
}

/** What a register or a person sold. */
export type StudioGroup = {
  id: number | string
  name: string
  sales: number
  revenue: number
  cost: number
  profit: number
  device?: string
  register_code?: string
  sessions?: number
}

export type StudioChannel = {
  code: 'normal' | 'tables' | 'combined'
  label: string
  orders: number
  gross: number
  revenue: number
  profit: number
  averageTicket: number
}

export type StudioGoal = {
  key: 'daily' | 'weekly' | 'monthly' | 'yearly'
  label: string
  start: string
  end: string
  target: number
  actual: number
  remaining: number
  progressPercent: number
  reached: boolean
}

export type StudioVendor = {
  id: number
  name: string
  sale_count: number
  total_sales: number
  total_profit: number
  commission_due: number
  goal_amount: number
  goal_progress_percent: number
  goal_reached: boolean
}

export type StudioCashOption = {
  value: string
  label: string
  register_code?: string
  device_name?: string
  cloud?: true
}

export type StudioOperatorOption = { id: string; value: string; name: string; cloud: true }

export type StudioFiscal = {
  total: number
  value: number
  authorized: number
  authorizedValue: number
  pending: number
  rejected: number
  cancelled: number
  rows: { status: string; document_type: string; count: number; total: number }[]
}

export type StudioCreditAlert = {
  customer_id: number | null
  customer_name: string
  phone: string
  overdue_installments: number
  overdue_total: number
  overdue_days: number
  oldest_due_date: string
}

export type StudioBestPeriod = { period: string; sales: number; revenue: number; average_ticket: number }

export type StudioAccounts = {
  payableOpen: number
  receivableOpen: number
  payableOverdue: number
  receivableOverdue: number
  rows: {
    id: number
    type: string
    description: string
    person: string | null
    category: string | null
    amount: number
    due_date: string
    status: string
    open_balance: number
    overdue: boolean
  }[]
}

export type StudioInventory = Record<
  | 'skuCount'
  | 'unitsInStock'
  | 'stockCost'
  | 'stockSaleValue'
  | 'soldUnits'
  | 'creditUnits'
  | 'purchasedUnits'
  | 'purchasedValue'
  | 'consumedUnits'
  | 'consumedCost'
  | 'wasteCost',
  number
>

/** Money that came in or went out, from wherever it is written down. */
export type StudioLedgerEntry = {
  id: number
  occurred_at: string
  direction: 'entry' | 'exit'
  category: string
  payment_method: string
  description: string
  counterparty: string
  operator: string
  cash_label: string
  amount: number
  source: string
  ledger_id: string
}

export type StudioSession = {
  id: number
  cash_label: string
  device_name: string
  operator: string
  opened_at: string
  closed_at: string | null
  opening_amount: number
  expected_amount: number
  closing_amount: number
  difference: number
  status: string
}

export type StudioStockMovement = {
  id: number
  created_at: string
  quantity: number
  previous_stock: number
  new_stock: number
  reason: string
  product_name: string
  sku: string
  barcode: string
  category: string
  unit: string
  unit_cost: number
  variant_name: string
  operator: string
  source: string
  lot_code: string
  supplier_name: string
  movement_value: number
  direction: 'entry' | 'exit' | 'adjustment'
  source_label: string
}

/** The answer of "reports:studio-overview": a period as one picture. */
export type StudioOverview = {
  period: { dateFrom: string; dateTo: string; days: number; previousFrom: string; previousTo: string }
  filters: {
    operatorId: number
    workShift: WorkShiftCode | ''
    cashDevice: string
    operatorNames: string[]
    cashDevices: string[]
    workShifts: WorkShiftCode[]
    scoped: boolean
  }
  summary: StudioSummary
  trend: StudioDay[]
  payments: { name: string; sales: number; amount: number; fees: number }[]
  topProducts: StudioProduct[]
  topSuppliers: { name: string; quantity: number; sales: number; revenue: number; profit: number }[]
  categoryDistribution: { name: string; quantity: number; revenue: number; profit: number }[]
  skuComparison: StudioComparedProduct[]
  peakHours: { hour: string; sales: number; revenue: number }[]
  cashGroups: StudioGroup[]
  operatorGroups: StudioGroup[]
  orderChannels: { available: boolean } & Record<StudioChannel['code'], StudioChannel>
  goals: { store: StudioGoal[]; vendorsEnabled: boolean; vendors: StudioVendor[] }
  cashOptions: StudioCashOption[]
  fiscal: StudioFiscal
  creditAlerts: StudioCreditAlert[]
  bestMonth: StudioBestPeriod | null
  bestYear: StudioBestPeriod | null
  accounts: StudioAccounts
  inventory: StudioInventory
  /** The newest first. A year has some hundred thousand of them. */
  ledger: StudioLedgerEntry[]
  ledgerSummary: { totalIn: number; totalOut: number; balance: number }
  sessionBalances: StudioSession[]
  stockMovements: StudioStockMovement[]
  /** Of the movements that are listed: the latest. `found` is how many there are. */
  stockMovementSummary: Record<
    'movements' | 'entries' | 'exits' | 'entryValue' | 'exitValue' | 'bulkEntries' | 'found',
    number
  >
  /** Null where filters are set. */
  costIntegrity: CostRepairPlan | null
  /** The headline figures are the company's, of all its registers. */
  cloudManaged: boolean
  dataScopeLabel: string
  /** How far the single reports reach that count what was sold on this computer, and those that count the company's sales. */
  reportReach: { own: string; company: string }
  cloudWarning?: string
  cloudTotal?: number
  cloudUpdatedAt?: string
  operatorOptions?: StudioOperatorOption[]
  registerOptions?: unknown[]
  shiftOptions?: unknown[]
}
