import { randomBytes } from 'node:crypto'
import { roundCurrency } from '../../../common/money'
import { creditInstallments, creditPayments, customerStoreCreditMovements } from '../../database/schema/customers'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { creditSaleOpenBalance } from '../open-balance'
import { recalculateCreditSaleState } from '../recalculate'
import { createCreditReceiptSale } from '../receipt-sale'
import { addAccountNote, carryOver } from './carry'
import type { Payment } from './request'

/** "REC-20260731-12345678-0AF3", or of another kind "REC-CLI-...". */
export function receiptNumber(date: string, kind = ''): string {
  const time = String(Date.now()).slice(-8)
  return `REC-${kind}${date.replaceAll('-', '')}-${time}-${randomBytes(2).toString('hex').toUpperCase()}`
}

/** Books a payment: installment, receipt, drawer, credit and debt, all or nothing. Part of the caller's transaction. */
export function storePayment(payment: Payment) {
  const { db } = state
  const { due, approver, balance, tendered, applied, date, method, note, carry } = payment
  const { changeAmount, storeCreditGenerated } = payment
  const stamp = now()
  const receipt = receiptNumber(date)
  settleInstallment(payment, stamp)
  const distribution = carry ? carryOver(due, carry, receipt, stamp) : []
  if (due.account_id) {
    statement(db, 'UPDATE accounts SET payment_method = ? WHERE id = ?').run(method, due.account_id)
    addAccountNote(due.account_id, [`[${receipt}] ${date}`, method, note].filter(Boolean).join(' • '))
  }

  const carryTotal = carry ? roundCurrency(carry.base + carry.interest) : 0
  const paymentId = insertRow(db, creditPayments, {
    credit_sale_id: due.credit_sale_id,
    installment_id: due.id,
    customer_id: due.customer_id,
    receipt_number: receipt,
    amount: applied,
    payment_date: date,
    payment_method: method,
    note,
    balance_before: balance,
    balance_after: carryTotal,
    carried_principal: carry?.base ?? 0,
    carry_interest_percent: carry?.percent ?? 0,
    carry_interest_amount: carry?.interest ?? 0,
    carry_total: carryTotal,
    rescheduled_installments: distribution.length,
    distribution_json: JSON.stringify(distribution),
    authorized_by: approver.id,
    authorized_by_name: approver.name,
    created_at: stamp,
    tendered_amount: tendered,
    store_credit_generated: storeCreditGenerated,
    change_amount: changeAmount,
  })
  const words = `Troco do recebimento ${receipt} convertido em crédito do cliente.`
  const storeCreditBalance = addStoreCredit(due.customer_id, storeCreditGenerated, {
    paymentId,
    words,
    approver,
    stamp,
  })
  const posted = createCreditReceiptSale({
    customerId: due.customer_id,
    sourceSaleId: due.sale_id,
    creditSaleId: due.credit_sale_id,
    // What is handed back as change never was the shop's.
    amount: roundCurrency(applied + storeCreditGenerated),
    paymentMethod: method,
    paymentDate: date,
    receiptNumber: receipt,
    approver,
    stamp,
  })!
  const creditState = recalculateCreditSaleState(due.credit_sale_id, due.customer_id, stamp)
  const balanceAfter = creditSaleOpenBalance(due.credit_sale_id)
  updateRow(db, creditPayments, paymentId, { balance_total_after: balanceAfter })

  const told = {
    paymentId,
    receiptNumber: receipt,
    changeAmount,
    excessDisposition: payment.excessDisposition,
    storeCreditGenerated,
    storeCreditBalance,
    paymentDate: date,
    paymentMethod: method,
    balanceBefore: balance,
    newInterest: carry?.interest ?? 0,
    carryTotal,
    rescheduledInstallments: distribution.length,
  }
  audit(approver.id, actionOf(payment), {
    ...told,
    installmentId: due.id,
    saleId: due.sale_id,
    postedSaleId: posted.saleId,
    source: due.source || 'sale',
    amountApplied: applied,
    amountReceived: tendered,
    accountedReceiptAmount: roundCurrency(applied + storeCreditGenerated),
    carryBase: carry?.base ?? 0,
    interestPercent: carry?.percent ?? 0,
    interestMode: carry?.mode ?? '',
    operatorId: state.currentOperator?.id ?? null,
  })
  return {
    ...told,
    amount: applied,
    tenderedAmount: tendered,
    partial: carry !== null,
    importedDebt: due.source === 'imported',
    postedSaleId: posted.saleId,
    postedSaleNumber: posted.saleNumber,
    balanceAfter,
    carriedBalance: carry?.base ?? 0,
    state: creditState,
  }
}

/** Paid in full, or ended at what came in: the rest stands on other installments from now on. */
function settleInstallment({ due, carry, date }: Payment, stamp: string): void {
  const left = carry?.base ?? 0
  const share = Math.min(1, Math.max(0, due.principal_amount / Math.max(0.01, due.amount)))
  const principalLeft = roundCurrency(left * share)
  const amount = roundCurrency(due.amount - left)
  const interest = Math.max(0, roundCurrency(due.interest_amount - (left - principalLeft)))
  updateRow(state.db, creditInstallments, due.id, {
    principal_amount: Math.max(0, roundCurrency(due.principal_amount - principalLeft)),
    interest_amount: interest,
    // It is a part of the interest.
    late_interest_amount: Math.min(due.late_interest_amount, interest),
    amount,
    paid_amount: amount,
    status: 'paid',
    paid_at: `${date}T12:00:00.000Z`,
    updated_at: stamp,
  })
}

function actionOf({ carry, changeAmount, storeCreditGenerated }: Payment): string {
  if (carry) return 'credit.partial_payment'
  if (changeAmount > 0) return 'credit.payment_with_change'
  return storeCreditGenerated > 0 ? 'credit.payment_with_store_credit' : 'credit.installment_paid'
}

type Origin = { paymentId: number | null; words: string; approver: { id: number | null }; stamp: string }

/** What a customer paid too much is theirs to spend. Answers with all that they have, also when nothing is added. */
export function addStoreCredit(customerId: number, amount: number, origin: Origin): number {
  const { db } = state
  const customer = statement<{ balance: number }>(
    db,
    'SELECT store_credit_balance AS balance FROM customers WHERE id = ?',
  ).get(customerId)!
  const balance = roundCurrency(customer.balance + amount)
  if (!(amount > 0)) return balance
  statement(db, 'UPDATE customers SET store_credit_balance = ?, updated_at = ? WHERE id = ?').run(
    balance,
    origin.stamp,
    customerId,
  )
  insertRow(db, customerStoreCreditMovements, {
    customer_id: customerId,
    credit_payment_id: origin.paymentId,
    amount,
    balance_after: balance,
    note: origin.words,
    authorized_by: origin.approver.id,
    created_at: origin.stamp,
  })
  return balance
}
