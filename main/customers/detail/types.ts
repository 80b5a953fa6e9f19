import type { Consumption } from '../../../common/finance/consumption'
import type { creditInstallments, creditPayments, creditSales } from '../../database/schema/credit'
import type { accounts } from '../../database/schema/finance'
import type { RowOf } from '../../database/schema/table'
import type { ListedReturnable } from '../../returns/containers/list'
import type { ListedReturn } from '../../returns/goods/types'
import type { CustomerRow } from '../save'

/** What the shop earned is here only for management. */
export type PurchaseItem = {
  sale_id: number
  id: number
  description: string
  quantity: number
  unit: string
  unit_price: number
  cost?: number
  total: number
  profit?: number
}

export type PurchasePayment = {
  sale_id: number
  id: number
  method_name: string
  method_code: string
  amount: number
  received_amount: number
  change_amount: number
  status: string
}

export type Purchase = {
  id: number
  number: string
  total: number
  subtotal: number
  discount: number
  product_cost_total?: number
  net_revenue?: number
  net_profit?: number
  payment_method: string
  payment_status: string
  status: string
  created_at: string
  business_date: string | null
  business_time: string | null
  sale_origin: string
  sale_type: string
  fiscal_requested: number
  requested_document_type: string
  items: PurchaseItem[]
  payments: PurchasePayment[]
  item_count: number
  payment_count: number
}

export type DebtInstallment = RowOf<typeof creditInstallments> & { balance: number }

/** A credit sale that is not cancelled, with what is left of it. */
export type CustomerDebt = RowOf<typeof creditSales> & {
  /** The sale's number, else the booklet's code, else "FIADO-" and the id. */
  sale_number: string
  sale_total: number | null
  sale_created_at: string | null
  sale_business_date: string | null
  balance: number
  paid_total: number
  next_due: string | null
  overdue_balance: number
  items: PurchaseItem[]
  payments: PurchasePayment[]
  installments_detail: DebtInstallment[]
  credit_payments: RowOf<typeof creditPayments>[]
}

/** A receipt; one that was spread over several installments stands here once. */
export type CustomerReceipt = RowOf<typeof creditPayments> & {
  source: string | null
  booklet_enabled: number | null
  sale_number: string
  group_amount: number
  group_installment_count: number
  /** The sale that stands for this money in the register; null for none. */
  posted_sale_id: number | null
}

/** Everything that the shop knows about one customer: the answer of "customer:detail". */
export type CustomerDetail = {
  customer: CustomerRow & {
    debt_open: number
    debt_overdue: number
    /** Empty when nothing is owed. */
    debt_next_due: string
    /** Credit sales with something left; the list of customers counts installments under the same names. */
    booklet_open_count: number
    fiado_open_count: number
  }
  sales: Purchase[]
  receivables: RowOf<typeof accounts>[]
  debts: CustomerDebt[]
  creditPayments: CustomerReceipt[]
  debtTotals: { open: number; overdue: number; paid: number; nextDue: string }
  totals: { purchases: number; spent: number; productCost?: number; profit?: number; lastPurchase: string | null }
  consumptions: Consumption[]
  returnables: ListedReturnable[]
  productReturns: ListedReturn[]
  returnableTotals: { pending: number; pendingQuantity: number; returned: number }
  /** A part could not be read; `dataWarnings` says which. */
  partial: boolean
  dataWarnings: string[]
}
