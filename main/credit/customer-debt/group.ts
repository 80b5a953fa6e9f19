import { storedList } from '../../../common/json'
import { roundCurrency } from '../../../common/money'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { creditCustomerOpenBalance, settledBelow } from '../open-balance'
import { type CreditPaymentDetails, paymentsWithDetails, wasTakenBack } from '../receive/details'
import type { CreditPaymentRow } from '../rows'
import type { DebtAllocation } from './types'

/** What is told of a debt that got money. Where nothing was written down for it, the payment itself says so much. */
export type GroupAllocation = Pick<
  DebtAllocation,
  | 'installmentId'
  | 'creditSaleId'
  | 'saleNumber'
  | 'source'
  | 'bookletEnabled'
  | 'installmentNumber'
  | 'installments'
  | 'dueDate'
  | 'amountApplied'
  | 'balanceBefore'
  | 'balanceAfter'
  | 'settled'
> &
  Partial<DebtAllocation> & { /** The money went back since. */ takenBack: boolean }

export type CreditPaymentGroupState = {
  rows: CreditPaymentDetails[]
  allocations: GroupAllocation[]
  amount: number
  /** What the customer owed before; null where it was not written down. */
  before: number | null
  balanceAfter: number
  /** What the customer owes on store credit today. */
  currentBalance: number
  tenderedAmount: number
  storeCreditGenerated: number
  changeAmount: number
  settled: boolean
}

/** All payments of one receipt, with what receipts tell of them. */
const rowsOf = (group: string) =>
  statement<CreditPaymentDetails>(state.db, `${paymentsWithDetails} WHERE p.payment_group = ? ORDER BY p.id`).all(group)

/** What one receipt over several debts says, as it stood then; nothing for a payment that stands alone. */
export function creditPaymentGroupState(payment: CreditPaymentRow | undefined): CreditPaymentGroupState | undefined {
  const group = payment?.payment_group?.trim()
  const rows = group ? rowsOf(group) : []
  if (!payment || !rows.length) return undefined
  const sum = (column: 'amount' | 'store_credit_generated' | 'change_amount') =>
    roundCurrency(rows.reduce((total, row) => total + row[column], 0))
  const then = (balance: number | null) => (balance === null ? null : roundCurrency(balance))
  const stored = storedList<DebtAllocation>(rows[0]!.allocation_json)
  const backFrom = new Set(rows.filter(({ id }) => wasTakenBack(id)).map(({ installment_id }) => installment_id))
  const allocations = (stored.length ? stored : rows.map(allocationOf)).map(allocation => ({
    ...allocation,
    takenBack: backFrom.has(Number(allocation.installmentId)),
  }))
  const currentBalance = creditCustomerOpenBalance(payment.customer_id)
  const balanceAfter = then(payment.customer_balance_after) ?? currentBalance
  return {
    rows,
    allocations,
    amount: sum('amount'),
    before: then(payment.customer_balance_before),
    balanceAfter,
    currentBalance,
    tenderedAmount: Math.max(...rows.map(row => row.tendered_amount ?? 0)) || sum('amount'),
    storeCreditGenerated: sum('store_credit_generated'),
    changeAmount: sum('change_amount'),
    settled: balanceAfter <= settledBelow && !allocations.some(({ takenBack }) => takenBack),
  }
}

const allocationOf = (row: CreditPaymentDetails): Omit<GroupAllocation, 'takenBack'> => ({
  paymentId: row.id,
  installmentId: row.installment_id,
  creditSaleId: row.credit_sale_id,
  saleNumber: row.sale_number,
  source: row.source,
  bookletEnabled: row.booklet_enabled === 1,
  installmentNumber: row.installment_number,
  installments: row.installments || 1,
  dueDate: row.due_date,
  amountApplied: roundCurrency(row.amount),
  balanceBefore: roundCurrency(row.balance_before),
  balanceAfter: roundCurrency(row.balance_after),
  settled: row.balance_after <= settledBelow,
})
