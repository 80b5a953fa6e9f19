/*
 * Writes a whole-debt payment to the books and builds its receipt. The applied amount is cut into
 * shares, each share becomes an allocation, and the allocations then drive the installment
 * payments, the receipt sales and the new totals of the debts. Shares and allocations stay in the
 * same order, because later steps pair them by index and number their rows by it. One group number
 * and one timestamp tie all these records together.
 */
import { roundCurrency, toCents } from '../../../common/money'
import { moveStoreCredit } from '../../customers/balance/movement'
import { creditPayments } from '../../database/schema/credit'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { refreshCustomerCreditBalance } from '../customer-balance'
import { creditSaleOpenBalance } from '../open-balance'
import { recalculateCreditSaleState } from '../recalculate'
import { createCreditReceiptSale } from '../receipt-sale'
import { receiptNumber } from '../receive/store'
import { allocate, isForGoods, type Share, sharesOf, type Tender } from './allocate'
import type { WholeDebtPayment } from './request'
import type { CustomerDebtReceipt, DebtAllocation, PostedSale } from './types'

/** Books one amount over all that a customer owes. Part of a transaction. */
export function storeWholeDebtPayment(payment: WholeDebtPayment): CustomerDebtReceipt {
  const { customer, approver, applied, date, method, note, quote } = payment
  // Taken once, so that all rows of this receipt carry the same time.
  const stamp = now()
  const group = receiptNumber(date, 'REC-CLI')
  const tender: Tender = { group, date, method, note, approver, stamp }
  // The same rows and the same applied amount as in wholeDebtPaymentOf, so the Host check made
  // there covers exactly these shares.
  const shares = sharesOf(quote.rows, applied)
  const allocations = shares.map((share, index) => allocate(share, customer, tender, rowNumber(group, index)))
  // Rounding removes what floating point leaves behind, as fullySettled and the audit event
  // compare this with zero. Owing 56.66 and applying 20 leaves 36.66.
  const balanceAfter = Math.max(0, roundCurrency(quote.total - applied))

  // The order matters from here on: the receipt sales count the payments already stored, and
  // sumUpDebts updates payment rows that must exist by then.
  const paymentIds = storePayments(payment, allocations, balanceAfter, tender)
  const postedSales = postReceipts(payment, shares, allocations, tender)
  sumUpDebts(allocations, customer.id, group, stamp)
  // Called even when nothing is left over, with 0 cents, because its result goes on the receipt as
  // the customer's store credit balance. Where the money went to receivables alone there is no
  // installment payment to point to, and paymentId is null.
  const storeCreditBalance = moveStoreCredit(customer.id, {
    cents: toCents(payment.storeCreditGenerated),
    type: 'credit',
    paymentId: paymentIds[0] ?? null,
    note: `Excedente do recebimento consolidado ${group}.`,
    by: approver.id,
    stamp,
  })!
  refreshCustomerCreditBalance(customer.id, stamp)

  // The event name depends on what is left: settled at a balance of zero, allocated while anything
  // remains.
  audit(approver.id, balanceAfter > 0 ? 'credit.customer_payment_allocated' : 'credit.customer_debt_settled', {
    customerId: customer.id,
    paymentGroup: group,
    paymentIds,
    amountReceived: payment.tendered,
    amountApplied: applied,
    customerBalanceBefore: quote.total,
    customerBalanceAfter: balanceAfter,
    changeAmount: payment.changeAmount,
    storeCreditGenerated: payment.storeCreditGenerated,
    allocations,
    postedSales,
    operatorId: state.currentOperator?.id ?? null,
  })
  // Receivables have no row in credit_payments, so a receipt for them alone has an empty paymentId
  // and an empty paymentIds list.
  return {
    paymentId: paymentIds[0] ?? '',
    paymentIds,
    receiptNumber: group,
    paymentGroup: group,
    amount: applied,
    tenderedAmount: payment.tendered,
    changeAmount: payment.changeAmount,
    excessDisposition: payment.excessDisposition,
    storeCreditGenerated: payment.storeCreditGenerated,
    storeCreditBalance,
    paymentDate: date,
    paymentMethod: method,
    balanceBefore: quote.total,
    customerBalanceBefore: quote.total,
    balanceAfter,
    customerBalanceAfter: balanceAfter,
    allocations,
    affectedInstallments: allocations.length,
    settledInstallments: allocations.filter(({ settled }) => settled).length,
    fullySettled: balanceAfter === 0,
    postedSales,
    postedSaleId: postedSales[0]?.saleId ?? '',
    postedSaleNumber: postedSales[0]?.saleNumber ?? '',
    requestId: payment.requestId,
    receiptRef: { kind: 'customer', id: payment.requestId },
    customerId: customer.id,
    customerName: customer.name,
    customerDocument: customer.document,
    note,
    authorizedBy: approver.name,
    createdAt: stamp,
    accounts: allocations.filter(({ kind }) => kind === 'account').length,
  }
}

/** "REC-CLI-...-01": a row of the receipt, by its place among the debts that got something. */
const rowNumber = (group: string, index: number) => `${group}-${String(index + 1).padStart(2, '0')}`

/** A payment for each installment. What concerns the whole receipt stands on its first row alone. */
function storePayments(
  payment: WholeDebtPayment,
  allocations: DebtAllocation[],
  balanceAfter: number,
  { group, approver, stamp }: Tender,
): number[] {
  // Made before the loop, so every payment keeps the full list of allocations but without the
  // payment ids, which are filled in below.
  const allocation_json = JSON.stringify(allocations)
  return allocations.flatMap((allocation, index) => {
    // A skipped receivable still uses up its number: with a receivable first and two installments
    // after it, the payments end in -02 and -03.
    if (allocation.kind !== 'credit') return []
    // Writes the id into the shared allocation object, so the audit entry and the receipt built
    // later show it too.
    allocation.paymentId = insertRow(state.db, creditPayments, {
      credit_sale_id: Number(allocation.creditSaleId),
      installment_id: Number(allocation.installmentId),
      customer_id: payment.customer.id,
      receipt_number: rowNumber(group, index),
      amount: allocation.amountApplied,
      payment_date: payment.date,
      payment_method: payment.method,
      note: payment.note,
      balance_before: allocation.balanceBefore,
      balance_after: allocation.balanceAfter,
      payment_group: group,
      customer_balance_before: payment.quote.total,
      customer_balance_after: balanceAfter,
      allocation_json,
      authorized_by: approver.id,
      authorized_by_name: approver.name,
      charge_id: allocation.chargeId ?? '',
      created_at: stamp,
      ...(index === 0 && {
        tendered_amount: payment.tendered,
        store_credit_generated: payment.storeCreditGenerated,
        change_amount: payment.changeAmount,
      }),
    })
    return [allocation.paymentId]
  })
}

/**
 * The drawer gets what was paid for goods, and with the first row what became the customer's credit. All payments
 * are stored by now: a receipt counts for its part of everything that was paid for the goods.
 */
function postReceipts(
  { customer, storeCreditGenerated }: WholeDebtPayment,
  shares: readonly Share[],
  allocations: readonly DebtAllocation[],
  { group, date, method, approver, stamp }: Tender,
): PostedSale[] {
  return allocations.flatMap(({ creditSaleId, saleId, amountApplied }, index) => {
    // The same number as the payment of this row has, since both come from the same index.
    const number = rowNumber(group, index)
    // With a first row of 30 for goods, a second of 20 that is not for goods and 5 of new store
    // credit, the amounts are 35 and 0.
    const posted = createCreditReceiptSale({
      customerId: customer.id,
      sourceSaleId: saleId || null,
      creditSaleId: creditSaleId || null,
      amount: (isForGoods(shares[index]!) ? amountApplied : 0) + (index === 0 ? storeCreditGenerated : 0),
      paymentMethod: method,
      paymentDate: date,
      receiptNumber: number,
      approver,
      stamp,
    })
    // A row for which no sale came back is left out, so postedSales can be shorter than the
    // allocations.
    return posted ? [{ ...posted, receiptNumber: number, ...(creditSaleId && { creditSaleId }) }] : []
  })
}

/**
 * Brings each debt that was touched up to date and notes on its payments what is still open on it.
 */
function sumUpDebts(allocations: readonly DebtAllocation[], customerId: number, group: string, stamp: string): void {
  // Several installments of one debt share a creditSaleId, and the Set has it summed up once. The
  // empty id of receivables is skipped.
  for (const creditSaleId of new Set(allocations.map(allocation => allocation.creditSaleId))) {
    if (!creditSaleId) continue
    // Has to run before creditSaleOpenBalance is read, so that the balance noted on the payments
    // is the one after this receipt.
    recalculateCreditSaleState(creditSaleId, customerId, stamp)
    statement(
      state.db,
      'UPDATE credit_payments SET balance_total_after = ? WHERE payment_group = ? AND credit_sale_id = ?',
    ).run(creditSaleOpenBalance(creditSaleId), group, creditSaleId)
  }
}
