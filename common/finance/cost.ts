import type { DrawerMovement, DrawerPurpose } from './drawer-movement'

export type CostKind = 'expense' | 'waste'
export type CostPaymentMethod = 'cash' | 'pix' | 'debit' | 'credit' | 'bank_transfer' | 'boleto' | 'other'

/** One month or part of a repeated cost is an entry of its own. */
export type CostEntry = {
  id: number
  kind: CostKind
  title: string
  category: string
  amount: number
  entry_date: string
  payment_method: CostPaymentMethod
  fixed_variable: 'fixed' | 'variable'
  recurrence: 'one_time' | 'monthly' | 'installment'
  recurrence_group: string
  installment_number: number
  installment_count: number
  reason: string
  include_in_profit: number
  include_in_report: number
  notes: string
  active: number
  created_at: string
  updated_at: string
}

/** Goods that a waste took out of the stock. */
export type CostEntryItem = {
  id: number
  cost_entry_id: number
  product_id: number
  product_name: string
  /** The size, where the product has sizes. */
  variant_id: number | null
  variant_name: string
  quantity: number
  unit: string
  unit_cost: number
  stock_before: number
  stock_after: number
  stock_adjustment_id: number | null
  created_at: string
  reversed_at: string | null
  stock_reversed_after: number | null
}

export type CostListRequest = {
  kind?: CostKind | 'all' | ''
  search?: string
  dateFrom?: string
  dateTo?: string
  page?: number
  pageSize?: number
}

export type CostListRow = CostEntry & {
  stock_item_count: number
  stock_quantity: number
  /** "Leite × 2 • Pão × 1.5". */
  stock_products: string
}

export type CostCategory = { category: string; count: number; amount: number }

export type CostList = {
  rows: CostListRow[]
  total: number
  /** What all that was found comes to, and how much of it lowers the profit. */
  amount: number
  counted: number
  /** The same by category, the largest first. */
  categories: CostCategory[]
  page: number
  pageSize: number
  pages: number
}

/** What counts in the profit of some days. */
export type CostTotals = { expenses: number; waste: number }

export type CostDashboard = {
  period: { dateFrom: string; dateTo: string }
  summary: CostTotals & {
    expense_count: number
    waste_count: number
    total: number
    withdrawals: number
    supplies: number
    withdrawal_count: number
    supply_count: number
  }
  categories: (CostCategory & { kind: CostKind })[]
  paymentMethods: { payment_method: string; count: number; amount: number }[]
  monthly: ({ period_key: string } & CostTotals)[]
  cashMovements: Omit<DrawerMovement, 'work_shift'>[]
  cashPurposeCategories: DrawerPurpose[]
}
