import type { accounts } from '../../database/schema/finance'
import type { RowOf } from '../../database/schema/table'
import type { CreditInstallmentRow } from '../rows'
import type { CreditSummary } from '../summary/types'

type Common = {
  /** "credit:12" or "account:7". */
  key: string
  customer_id: number
  /** What the debt is called: a sale's or a booklet's number, or a receivable's description. */
  sale_number: string
  description: string
  installment_number: number
  installments: number
  /**
   * This debt is the Host's, and only there can money be received for it. An amount that reaches it is refused
   * as a whole.
   */
  fromHost: boolean
}

export type DebtInstallmentRow = Common &
  CreditInstallmentRow & {
    kind: 'credit'
    installment_id: number
    sale_id: number
    source: string
    booklet_enabled: number
    booklet_code: string
  }

/** A receivable that no installment stands for. */
export type DebtAccountRow = Common &
  RowOf<typeof accounts> & { kind: 'account'; account_id: number; source: 'account' }

export type CustomerDebtRow = DebtInstallmentRow | DebtAccountRow

/** All that a customer owes, in the order in which money is applied to it. */
export type CustomerDebtQuote = {
  customer: { id: number; name: string }
  rows: CustomerDebtRow[]
  total: number
  /** Stands for exactly these rows. Sent back with the receipt, so that a debt that changed since is looked at again. */
  planHash: string
  accounts: number
  installments: number
  /** Why some of it can be received only at the Host; empty where all of it can be received here. */
  atHost: string
}

export type CustomerDebtReceiveRequest = {
  /** Made when the dialog opens and sent again with every try: 12 to 100 letters, digits, "_" or "-". */
  requestId?: string
  planHash?: string
  customerId: number
  /** Left out or empty: the whole debt. */
  amount?: number | string | null
  paymentDate?: string
  paymentMethod?: string
  /** Where the customer brings more than is owed. Only cash is handed back. */
  excessDisposition?: 'change' | 'store_credit'
  note?: string
  pin: string
  printReceipt?: boolean
}

/** What one debt row got of the money. */
export type DebtAllocation = {
  kind: 'credit' | 'account'
  accountId: number | ''
  /** The ledger's payment, for a receivable. */
  accountPaymentId: number | ''
  description: string
  customerId: number
  customerName: string
  installmentId: number | ''
  creditSaleId: number | ''
  saleId: number | ''
  saleNumber: string
  source: string
  bookletEnabled: boolean
  installmentNumber: number
  installments: number
  dueDate: string
  amountApplied: number
  balanceBefore: number
  balanceAfter: number
  settled: boolean
  /** The provider's charge that this money was paid by, where it was one. */
  chargeId?: string
  /** The installment's payment; not in the copy that the payments themselves keep. */
  paymentId?: number
}

export type PostedSale = { saleId: number; saleNumber: string; receiptNumber: string; creditSaleId?: number }

/** One receipt over many debts, as it is kept under its request. */
export type CustomerDebtReceipt = {
  paymentId: number | ''
  paymentIds: number[]
  receiptNumber: string
  paymentGroup: string
  /** Applied to the debt. */
  amount: number
  tenderedAmount: number
  changeAmount: number
  excessDisposition: 'change' | 'store_credit'
  storeCreditGenerated: number
  storeCreditBalance: number
  paymentDate: string
  paymentMethod: string
  balanceBefore: number
  customerBalanceBefore: number
  balanceAfter: number
  customerBalanceAfter: number
  allocations: DebtAllocation[]
  affectedInstallments: number
  settledInstallments: number
  fullySettled: boolean
  postedSales: PostedSale[]
  postedSaleId: number | ''
  postedSaleNumber: string
  requestId: string
  receiptRef: { kind: 'customer'; id: string }
  customerId: number
  customerName: string
  customerDocument: string
  note: string
  authorizedBy: string
  createdAt: string
  accounts: number
}

/** A request that was answered before is answered with its receipt alone. */
export type CustomerDebtReceiveAnswer = { ok: true; reused?: true } & CustomerDebtReceipt & {
    /** Why no paper came out; empty when it did, or when none was asked for. */
    printError?: string
    /** Codes that the customer holds and should pay no more. */
    outdatedCodes?: number
    whatsappAutomationScheduled?: false
    summary?: CreditSummary | null
  }
