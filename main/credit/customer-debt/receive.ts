/*
 * Takes one payment against everything a customer owes and answers with its receipt. The PIN is
 * checked first, then a receipt already kept under the request id is looked for, and after that
 * wholeDebtPaymentOf works out the amounts from a fresh quote. Booking the money and keeping the
 * receipt share one durably call. Status refresh, sync, summary and printing follow once the money
 * is booked.
 */
import { idOf } from '../../../common/fields'
import { authorizeAdminPin } from '../../access/authorize'
import { scheduleOperationalSync } from '../../changes/schedule'
import { durably } from '../../database/durable'
import { statement } from '../../database/statements'
import { financeReceipt458 } from '../../finance/receipts/receipt'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { scheduleCodeRenewal } from '../booklet/renew'
import { printedPaper } from '../receive/receive'
import { creditStatusRefresh } from '../status-refresh'
import { creditSummaryData } from '../summary/summary'
import { hearOfCharges } from '../tracking/by-hand'
import { customerDebtQuote } from './quote'
import { type Debtor, debtChanged, requestIdOf, wholeDebtPaymentOf } from './request'
import { storeWholeDebtPayment } from './store'
import { fingerprintOf, keepReceipt, priorReceipt } from './stored'
import type { CustomerDebtReceiveAnswer, CustomerDebtReceiveRequest } from './types'

/** Spreads one amount over all that a customer owes. The same request pays once, however often it arrives. */
export async function receiveCustomerDebt(request: CustomerDebtReceiveRequest): Promise<CustomerDebtReceiveAnswer> {
  const approver = authorizeAdminPin(request.pin, 'finance')
  creditStatusRefresh()
  const customer = debtor(request.customerId)
  const requestId = requestIdOf(request.requestId)
  const fingerprint = fingerprintOf(request)
  const prior = priorReceipt(requestId, fingerprint)
  // Must stay ahead of wholeDebtPaymentOf: once the first try has paid everything, the quote has
  // no rows, and a repeat would be refused instead of answered.
  if (prior) return { ok: true, ...prior }
  // What is booked here changes the plan, which is compared next.
  await hearOfCharges(customerDebtQuote(customer.id).rows.flatMap(({ kind, id }) => (kind === 'credit' ? [id] : [])))

  const payment = { requestId, ...wholeDebtPaymentOf(request, customer, approver) }
  const received = durably(state.db, () => {
    // The await above lets other calls run, so a receipt kept in the meantime is returned here and
    // nothing is booked a second time.
    const stored = priorReceipt(requestId, fingerprint)
    if (stored) return stored
    // The shares are worked out from payment.quote, so they fit only while the debt still has that
    // same plan.
    if (customerDebtQuote(customer.id).planHash !== payment.quote.planHash) throw new Error(debtChanged)
    const receipt = storeWholeDebtPayment(payment)
    keepReceipt(receipt, fingerprint)
    return receipt
  })
  // Receivables carry an empty creditSaleId, which the flatMap drops.
  const outdatedCodes = scheduleCodeRenewal(received.allocations.flatMap(({ creditSaleId }) => creditSaleId || []))
  quietly('Fiados após o recebimento', creditStatusRefresh)
  quietly('Sincronização do recebimento', () => scheduleOperationalSync('do recebimento consolidado do cliente'))
  const summary = quietly('Resumo dos fiados', () => creditSummaryData({ customerId: customer.id })) ?? null
  // A receipt that was found rather than booked carries reused, so a repeat puts out no second
  // paper.
  const prints = request.printReceipt && !('reused' in received)
  return {
    ok: true,
    ...received,
    printError: prints ? await printedPaper(() => financeReceipt458(received.receiptRef).html) : '',
    outdatedCodes,
    whatsappAutomationScheduled: false,
    summary,
  }
}

function debtor(customerId: unknown): Debtor {
  const customer = statement<Debtor>(
    state.db,
    "SELECT id, name, COALESCE(document, '') AS document FROM customers WHERE id = ?",
  ).get(idOf(customerId))
  if (!customer) throw new Error('Cliente não encontrado.')
  return customer
}
