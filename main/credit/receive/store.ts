/*
 * Books an already checked payment across the tables it touches and returns what the caller
 * reports. The payment flows through storePayment in a fixed order: the installment is settled, a
 * remainder is carried to new dates, the payment row is inserted, and the store credit and receipt
 * sale follow. The debt is recalculated only after these writes, so the row first goes in without
 * the remaining total and gets it by an update. The receipt number is drawn at the start because
 * the later steps quote it. Amounts are not checked again here, and a failure part way relies on
 * the caller's transaction to undo the earlier writes.
 */
import { randomBytes } from 'node:crypto'
import { roundCurrency, toCents } from '../../../common/money'
import { moveStoreCredit } from '../../customers/balance/movement'
import { creditPayments } from '../../database/schema/credit'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { payInstallment, resizeInstallment } from '../installment'
import { creditSaleOpenBalance } from '../open-balance'
import { recalculateCreditSaleState } from '../recalculate'
import { createCreditReceiptSale } from '../receipt-sale'
import { chargeReceived } from '../tracking/by-hand'
import { addAccountNote, type CarryShare, carryOver } from './carry'
import type { Payment } from './request'

/** "REC-20260731-12345678-0AF3"; other kinds begin with another text, as "REC-CLI". */
export function receiptNumber(date: string, kind = 'REC'): string {
  // The date is the payment's own, while the eight digits are the tail of the millisecond clock,
  // which starts over after about 27.8 hours. Two payments can therefore share a head, and the
  // random ending and the lookup below tell them apart.
  const head = `${kind}-${date.replaceAll('-', '')}-${String(Date.now()).slice(-8)}`
  const taken = statement(state.db, 'SELECT 1 FROM credit_payments WHERE receipt_number = ?')
  // Only numbers already stored in credit_payments count as taken, so a number is not reserved
  // until its row is inserted.
  let number: string
  // Many debts received at one moment share all but its last four digits.
  do number = `${head}-${randomBytes(2).toString('hex').toUpperCase()}`
  while (taken.get(number))
  return number
}

/** Books a payment everywhere: installment, ledger, drawer, the customer's credit and debt. Part of a transaction. */
export function storePayment(payment: Payment) {
  const { due, approver, applied, date, method, note, carry, storeCreditGenerated } = payment
  const stamp = now()
  const receipt = receiptNumber(date)
  const charge = chargeReceived(due, method, payment.tendered)
  settleInstallment(payment, stamp)
  const distribution = carry ? carryOver(due, carry, receipt, stamp) : []
  if (due.account_id) {
    statement(state.db, 'UPDATE accounts SET payment_method = ? WHERE id = ?').run(method, due.account_id)
    addAccountNote(due.account_id, [`[${receipt}] ${date}`, method, note].filter(Boolean).join(' • '))
  }
  // The id of this row is needed by the store credit movement and by the result, so the insert has
  // to come before both. An empty distribution is stored when nothing was carried.
  const paymentId = insertRow(state.db, creditPayments, {
    ...paymentRow(payment, receipt, distribution, stamp),
    charge_id: charge,
  })
  // This also runs when no excess was converted, then with 0 cents.
  const storeCreditBalance = moveStoreCredit(due.customer_id, {
    cents: toCents(storeCreditGenerated),
    type: 'credit',
    paymentId,
    note: `Troco do recebimento ${receipt} convertido em crédito do cliente.`,
    by: approver.id,
    stamp,
  })!
  // What is handed back as change never was the shop's.
  const accounted = roundCurrency(applied + storeCreditGenerated)
  // With 80.00 owed and 100.00 tendered, 80.00 is posted if the 20.00 goes back as change, but
  // 100.00 if it stays as store credit.
  const posted = createCreditReceiptSale({
    customerId: due.customer_id,
    sourceSaleId: due.sale_id,
    creditSaleId: due.credit_sale_id,
    amount: accounted,
    paymentMethod: method,
    paymentDate: date,
    receiptNumber: receipt,
    approver,
    stamp,
  })!
  // Must follow settling and carrying over, or the state and the balance read next would miss the
  // reduced installment and the new ones.
  const creditState = recalculateCreditSaleState(due.credit_sale_id, due.customer_id, stamp)
  const balanceAfter = creditSaleOpenBalance(due.credit_sale_id)
  updateRow(state.db, creditPayments, paymentId, { balance_total_after: balanceAfter })

  // Shared by the audit entry and the answer to the caller, so a field added here reaches both.
  const told = {
    paymentId,
    receiptNumber: receipt,
    paymentDate: date,
    paymentMethod: method,
    balanceBefore: payment.balance,
    changeAmount: payment.changeAmount,
    excessDisposition: payment.excessDisposition,
    storeCreditGenerated,
    storeCreditBalance,
    newInterest: carry?.interest ?? 0,
    carryTotal: carry?.total ?? 0,
    rescheduledInstallments: distribution.length,
    postedSaleId: posted.saleId,
  }
  // The entry is made in the name of the approver; operatorId separately keeps who was signed in,
  // or null if nobody was.
  audit(approver.id, actionOf(payment), {
    ...told,
    installmentId: due.id,
    saleId: due.sale_id,
    source: due.source || 'sale',
    amountApplied: applied,
    amountReceived: payment.tendered,
    accountedReceiptAmount: accounted,
    carryBase: carry?.base ?? 0,
    interestPercent: carry?.percent ?? 0,
    interestMode: carry?.mode ?? '',
    operatorId: state.currentOperator?.id ?? null,
  })
  return {
    ...told,
    /** The customer had paid at the provider: nothing was taken by hand. */
    byCharge: false,
    creditSaleId: due.credit_sale_id,
    amount: applied,
    tenderedAmount: payment.tendered,
    partial: carry !== null,
    importedDebt: due.source === 'imported',
    postedSaleNumber: posted.saleNumber,
    balanceAfter,
    carriedBalance: carry?.base ?? 0,
    state: creditState,
  }
}

/** Paid in full, or ended at what came in: the rest stands on other installments from now on. */
function settleInstallment({ due, carry, applied, date }: Payment, stamp: string): void {
  // Subtracting the carried base, instead of setting the amount to what was paid now, keeps
  // earlier part payments inside the installment. With an amount of 100.00, an open balance of
  // 70.00 and 50.00 applied, the base is 20.00 and the amount becomes 80.00.
  if (carry) resizeInstallment(due.id, { amount: roundCurrency(due.amount - carry.base) }, stamp)
  payInstallment(due.id, applied, date, stamp)
}

/**
 * balance_after includes the new interest, so it need not equal balance_before less amount: 100.00
 * before, 40.00 paid and 3.00 interest on the remaining 60.00 give 63.00.
 */
const paymentRow = (payment: Payment, receipt: string, distribution: readonly CarryShare[], stamp: string) => ({
  credit_sale_id: payment.due.credit_sale_id,
  installment_id: payment.due.id,
  customer_id: payment.due.customer_id,
  receipt_number: receipt,
  amount: payment.applied,
  payment_date: payment.date,
  payment_method: payment.method,
  note: payment.note,
  balance_before: payment.balance,
  balance_after: payment.carry?.total ?? 0,
  carried_principal: payment.carry?.base ?? 0,
  carry_interest_percent: payment.carry?.percent ?? 0,
  carry_interest_amount: payment.carry?.interest ?? 0,
  carry_total: payment.carry?.total ?? 0,
  rescheduled_installments: distribution.length,
  distribution_json: JSON.stringify(distribution),
  authorized_by: payment.approver.id,
  authorized_by_name: payment.approver.name,
  created_at: stamp,
  tendered_amount: payment.tendered,
  store_credit_generated: payment.storeCreditGenerated,
  change_amount: payment.changeAmount,
})

/**
 * A carry exists only when less than the balance was tendered, which leaves no excess, so testing
 * it first hides neither change nor store credit.
 */
function actionOf({ carry, changeAmount, storeCreditGenerated }: Payment): string {
  if (carry) return 'credit.partial_payment'
  if (changeAmount > 0) return 'credit.payment_with_change'
  return storeCreditGenerated > 0 ? 'credit.payment_with_store_credit' : 'credit.installment_paid'
}
