/*
 * Settles money against receivables that mirror installments of store credit. The entries are
 * walked in the order given, and each one paid leads to a ledger payment, a changed installment, a
 * credit payment and a receipt sale, all sharing the request's data. Only then are the debts
 * behind them recalculated. Sums are worked out in whole cents and divided by 100 when they are
 * stored or returned. No transaction is opened here, so keeping these writes together is up to the
 * caller.
 */
import { textOf } from '../../common/fields'
import { toCents } from '../../common/money'
import type { Approver } from '../access/authorize'
import { creditSaleOpenBalance, owedStatus } from '../credit/open-balance'
import { recalculateCreditSaleState } from '../credit/recalculate'
import { createCreditReceiptSale } from '../credit/receipt-sale'
import { accountPayments, accounts, creditInstallments, creditPayments } from '../database/schema/customers'
import { insertRow, updateRow } from '../database/write-row'
import { state } from '../frame/state'

/** A receivable as the installment behind it says. */
export type LedgerEntry = {
  id: number
  description: string
  installment: string | null
  installment_id: number
  due_date: string
  amount: number
  paid_amount: number
  credit_sale_id: number
  sale_id: number
  customer_id: number
  customer_name: string
}

/** What one entry received. */
export type PaymentAllocation = {
  customerId: number
  type: 'receivable'
  creditInstallmentId: number
  id: number
  description: string
  person: string
  installment: string
  amount: number
  remaining: number
  /** Among the ledger's payments. */
  paymentId: number
}

type Payment = {
  requestId: string
  paymentDate: string
  paymentMethod: string
  note: string
  approver: Approver
  stamp: string
}

/** In cents. */
export const balanceOf = ({ amount, paid_amount }: LedgerEntry): number => toCents(amount) - toCents(paid_amount)

/** Pays one entry after the other while money is left. An installment of which a part is paid stays open. */
export function allocate(entries: readonly LedgerEntry[], cents: number, payment: Payment): PaymentAllocation[] {
  const allocations: PaymentAllocation[] = []
  // The caller has to make sure that this does not exceed the sum of the balances: what is left
  // after the last entry is reported nowhere.
  let left = cents
  for (const entry of entries) {
    if (!left) break
    // With 5000 cents over balances of 3000 and 4000, the first gets 3000 and the second 2000, so
    // 2000 stay open.
    const applied = Math.min(left, balanceOf(entry))
    allocations.push(payEntry(entry, applied, payment))
    left -= applied
  }
  // Entries are paid from the front without gaps, so the first ones, as many as there are
  // allocations, are those that got money. The map recalculates a debt once, even if several of
  // its installments were paid.
  const debts = new Map(entries.slice(0, allocations.length).map(entry => [entry.credit_sale_id, entry.customer_id]))
  for (const [creditSaleId, customerId] of debts) recalculateCreditSaleState(creditSaleId, customerId, payment.stamp)
  return allocations
}

/** Books money everywhere: ledger, installment and drawer. */
function payEntry(entry: LedgerEntry, cents: number, payment: Payment): PaymentAllocation {
  const { db } = state
  const { requestId, approver, stamp, paymentDate, paymentMethod, note } = payment
  const amount = cents / 100
  // Taken from the entry as it was loaded, not read again, so an entry must not occur twice in one
  // batch.
  const before = balanceOf(entry)
  const remaining = (before - cents) / 100
  const receipt = `FIN-${requestId}-${entry.id}`
  const booked = {
    amount,
    payment_date: paymentDate,
    payment_method: paymentMethod,
    note,
    authorized_by: approver.id,
    authorized_by_name: approver.name,
    created_at: stamp,
  }
  const paymentId = insertRow(db, accountPayments, { account_id: entry.id, ...booked })
  updateRow(db, accounts, entry.id, { payment_method: paymentMethod })
  // Of 100 with 20 paid, receiving 30 gives a paid amount of 50 and no payment time; only a
  // remainder of 0 makes it paid.
  updateRow(db, creditInstallments, entry.installment_id, {
    paid_amount: (toCents(entry.paid_amount) + cents) / 100,
    status: remaining ? owedStatus(entry.due_date) : 'paid',
    paid_at: remaining ? null : `${paymentDate}T12:00:00`,
    updated_at: stamp,
  })
  // Comes after the installment's update, because the debt's open balance is asked for here and
  // stored as the total after this payment.
  insertRow(db, creditPayments, {
    credit_sale_id: entry.credit_sale_id,
    installment_id: entry.installment_id,
    customer_id: entry.customer_id,
    receipt_number: receipt,
    ...booked,
    balance_before: before / 100,
    balance_after: remaining,
    balance_total_after: creditSaleOpenBalance(entry.credit_sale_id),
    payment_group: `FIN-${requestId}-C${entry.customer_id}`,
  })
  createCreditReceiptSale({
    customerId: entry.customer_id,
    sourceSaleId: entry.sale_id,
    creditSaleId: entry.credit_sale_id,
    amount,
    paymentMethod,
    paymentDate,
    receiptNumber: receipt,
    approver,
    stamp,
  })
  return {
    customerId: entry.customer_id,
    type: 'receivable',
    creditInstallmentId: entry.installment_id,
    id: entry.id,
    description: entry.description,
    person: entry.customer_name,
    installment: textOf(entry.installment),
    amount,
    remaining,
    paymentId,
  }
}
