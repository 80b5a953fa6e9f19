import type { DrawerMovement, DrawerPurpose } from './drawer-movement'
import type { Account, EntryType } from './ledger'

export type FinancePeriodRequest = {
  /** Any other text is read as "custom". */
  period?: 'day' | 'week' | 'month' | 'year' | 'all' | 'day_of_month' | 'custom' | (string & {})
  dateFrom?: string
  dateTo?: string
  /** For "day_of_month": "5, 10". */
  dayNumbers?: string
}

/** Whole days of the shop, the last one included. */
export type FinancePeriod = {
  period: string
  dateFrom: string
  dateTo: string
  label: string
  days: number
  dayNumbers: number[]
  /** As many days, right before. */
  previousFrom: string
  previousTo: string
}

export type SalesTotals = {
  sale_count: number
  gross_sales: number
  surcharges: number
  discounts: number
  total_sales: number
  product_cost: number
  additional_product_costs: number
  payment_fees: number
  taxes: number
  net_revenue: number
  sale_profit: number
  average_ticket: number
}

/** What is still to be paid and received, whatever the period. */
export type OpenBalances = {
  receivable_open: number
  payable_open: number
  overdue_receivable: number
  overdue_payable: number
}

export type FinanceIndicators = SalesTotals &
  OpenBalances & {
    paid_payables: number
    other_income: number
    operating_expenses: number
    inventory_payments: number
    managed_expenses: number
    waste_total: number
    operating_expenses_total: number
    cash_withdrawals: number
    cash_supplies: number
    cash_withdrawal_count: number
    cash_supply_count: number
    real_net_profit: number
    margin_percent: number
    previous_gross: number
    previous_profit: number
    /** Null where there is nothing to compare with. */
    gross_change_percent: number | null
  }

/** By day, or by month in a long period. */
export type FinanceSeriesRow = {
  period_key: string
  sale_count: number
  gross: number
  surcharges: number
  sale_profit: number
  expenses: number
  net: number
}

/** Money that an entry of the ledger moved. */
export type FinanceMovement = {
  account_id: number
  type: EntryType
  description: string
  person: string | null
  category: string | null
  note: string | null
  supplier_id: number | null
  customer_id: number | null
  purchase_id: number | null
  document_number: string | null
  installment: string | null
  bank_account: string | null
  account_amount: number
  /** A bill read from its slip, of somebody who never brought goods. */
  slip_without_goods: 0 | 1
  /** Null for what was paid before payments were written down. */
  payment_id: number | null
  paid_amount: number
  movement_date: string
  payment_method: string | null
  payment_note: string | null
  /** A register's sales count it already. */
  in_sales: 0 | 1
  /** It is a customer's money that the shop still has. */
  is_owed?: 0 | 1
  movement_created_at: string
  authorized_by_name: string | null
}

export type FinanceSale = {
  id: number
  number: string
  sale_date: string
  sale_time: string
  customer_name: string | null
  operator_name: string | null
  payment_method: string | null
  gross: number
  surcharge_mode: string | null
  surcharge_value: number
  surcharge_percent: number
  surcharge_amount: number
  discount: number
  final_total: number
  product_cost: number
  additional_product_costs: number
  fees: number
  taxes: number
  profit: number
}

export type BestPeriod = { period_key: string; sale_count: number; gross: number; profit: number }

/** The answer of "finance:dashboard". */
export type FinanceDashboard = {
  period: FinancePeriod
  /** Whose sales are counted, in words. */
  dataScopeLabel: string
  summary: FinanceIndicators
  series: FinanceSeriesRow[]
  payments: { name: string; sale_count: number; amount: number; fees: number }[]
  expenseCategories: { category: string; count: number; amount: number }[]
  cashMovements: DrawerMovement[]
  cashPurposeCategories: DrawerPurpose[]
  sales: FinanceSale[]
  expenses: FinanceMovement[]
  bestMonths: BestPeriod[]
  bestDays: BestPeriod[]
}

/** The answer of "finance:summary". */
export type FinanceSummary = OpenBalances & {
  received_month: number
  paid_month: number
  upcoming: Account[]
}
