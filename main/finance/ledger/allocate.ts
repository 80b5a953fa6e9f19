/*
 * Spreads a sum of money over entries and books each share. `allocate` walks the entries in the
 * order given, and `book` writes the payment, the entry's new state and, for an installment, the
 * credit side as well. For goods it also makes a receipt sale. Sums of debts and customers wait
 * until all shares are booked, since several entries may belong to the same debt or customer.
 */
import type { LedgerEntry } from '../../../common/finance/ledger'
import type { PaymentAllocation } from '../../../common/finance/payment'
import { roundCurrency, toCents } from '../../../common/money'
import type { Approver } from '../../access/authorize'
import { bookletInstallment } from '../../credit/booklet/booklet'
import { refreshCustomerCreditBalance } from '../../credit/customer-balance'
import { momentOf, payInstallment } from '../../credit/installment'
import { isStoreCredit } from '../../credit/loose-receivables'
import { creditSaleOpenBalance } from '../../credit/open-balance'
import { recalculateCreditSaleState } from '../../credit/recalculate'
import { createCreditReceiptSale } from '../../credit/receipt-sale'
import { chargeReceived } from '../../credit/tracking/by-hand'
import { creditPayments } from '../../database/schema/credit'
import { accountPayments, accounts } from '../../database/schema/finance'
import { insertRow, updateRow } from '../../database/write-row'
import { state } from '../../frame/state'

/**
 * What all shares of one payment have in common; the one stamp gives their rows the same time.
 */
type Payment = {
  requestId: string
  paymentDate: string
  paymentMethod: string
  note: string
  approver: Approver
  stamp: string
}

/** What one entry gets of the money, and what it leaves open. */
type Share = { amount: number; remaining: number }

/**
 * Pays one entry after the other while money is left. What is paid in part stays open. Debts and customers are summed up
 * once each, at the end.
 */
export function allocate(entries: readonly LedgerEntry[], cents: number, payment: Payment): PaymentAllocation[] {
  const allocations: PaymentAllocation[] = []
  // Credit sale to customer: several installments of one sale leave a single entry, so it is
  // recalculated once.
  const debts = new Map<number, number>()
  // Counted in whole cents, so that subtracting share after share ends at exactly 0 and the loop
  // can stop on it.
  let left = cents
  for (const entry of entries) {
    if (!left) break
    const balance = toCents(entry.remaining)
    // With 60.00 for entries of 40 and 25, the first takes 4000 cents and is paid; the second
    // takes the last 2000 of its 2500 and keeps 5.00 open.
    const applied = Math.min(left, balance)
    allocations.push(book(entry, { amount: applied / 100, remaining: (balance - applied) / 100 }, payment))
    if (isInstallment(entry)) debts.set(entry.credit_sale_id, entry.customer_id)
    left -= applied
  }
  for (const [creditSaleId, customerId] of debts) recalculateCreditSaleState(creditSaleId, customerId, payment.stamp)
  // Only receivables count towards what a customer owes; paying a bill changes no customer's
  // balance. The set keeps each customer to one refresh.
  const owing = allocations.filter(({ type }) => type === 'receivable').map(({ customerId }) => customerId)
  for (const customerId of new Set(owing)) refreshCustomerCreditBalance(customerId, payment.stamp)
  return allocations
}

/**
 * Books one share. It reckons from the figures the entry had when it was read, so an entry may
 * stand only once in a list: a second time it would be paid from its old balance.
 */
function book(entry: LedgerEntry, share: Share, payment: Payment): PaymentAllocation {
  const { db } = state
  const { approver, stamp, paymentDate, paymentMethod, note } = payment
  const { amount, remaining } = share
  const booked = {
    amount,
    payment_date: paymentDate,
    payment_method: paymentMethod,
    note,
    authorized_by: approver.id,
    authorized_by_name: approver.name,
    created_at: stamp,
  }
  // Store credit of a former Host has no installment here. Its money is in the drawer all the same.
  const isForGoods = isInstallment(entry) || isStoreCredit(entry)
  // Payment, credit payment and receipt sale bear the same number, which ties them together.
  // Request `r1` and entry 5 give `FIN-r1-5`; money that is not for goods gets none.
  const receipt_number = isForGoods ? `FIN-${payment.requestId}-${entry.id}` : ''
  const paymentId = insertRow(db, accountPayments, { account_id: entry.id, ...booked, receipt_number })
  // Paid in part, an entry stays open and without a day of payment; only the share that brings the
  // rest to 0 sets both.
  updateRow(db, accounts, entry.id, {
    paid_amount: roundCurrency(entry.paid_amount + amount),
    paid_at: remaining ? null : momentOf(paymentDate),
    status: remaining ? 'open' : 'paid',
    payment_method: paymentMethod,
    updated_at: stamp,
  })
  if (isInstallment(entry)) {
    // The installment is read here before `payInstallment` changes it, so the charge is worked out
    // from its state before this money.
    const charge_id = chargeReceived(bookletInstallment(entry.credit_installment_id)!, paymentMethod, amount)
    payInstallment(entry.credit_installment_id, amount, paymentDate, stamp)
    // The sale's open balance is taken after the installment was paid, so it already counts this
    // share. The group joins the request's payments of one customer, not those of others.
    insertRow(db, creditPayments, {
      credit_sale_id: entry.credit_sale_id,
      installment_id: entry.credit_installment_id,
      customer_id: entry.customer_id,
      receipt_number,
      charge_id,
      ...booked,
      balance_before: entry.remaining,
      balance_after: remaining,
      balance_total_after: creditSaleOpenBalance(entry.credit_sale_id),
      payment_group: `FIN-${payment.requestId}-C${entry.customer_id}`,
    })
  }
  // Needs the receipt number from above. Other entries, such as bills the shop pays, make no
  // receipt sale.
  if (isForGoods) receive(entry, amount, receipt_number, payment)
  return {
    customerId: entry.customer_id,
    type: entry.type,
    creditInstallmentId: entry.credit_installment_id,
    id: entry.id,
    description: entry.description,
    person: entry.customer_name,
    installment: entry.installment ?? '',
    amount,
    remaining,
    paymentId,
  }
}

type Installment = LedgerEntry & { credit_installment_id: number; credit_sale_id: number; customer_id: number }

/**
 * Tests the installment alone; the type then vouches for the sale and the customer as well, so an
 * entry with an installment must have both.
 */
const isInstallment = (entry: LedgerEntry): entry is Installment => entry.credit_installment_id !== null

/** Money for goods comes into the drawer. */
const receive = (entry: LedgerEntry, amount: number, receiptNumber: string, payment: Payment) =>
  createCreditReceiptSale({
    customerId: entry.customer_id,
    sourceSaleId: entry.sale_id,
    creditSaleId: entry.credit_sale_id,
    amount,
    receiptNumber,
    paymentMethod: payment.paymentMethod,
    paymentDate: payment.paymentDate,
    approver: payment.approver,
    stamp: payment.stamp,
  })
