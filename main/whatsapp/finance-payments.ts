/*
 * Turns a batch of ledger payments into thanks by WhatsApp. An allocation without a credit
 * instalment gets a message of its own; those with one are covered by the credit receipt, which
 * already speaks for the whole group.
 */
import type { PaymentAllocation, PaymentBatchResult } from '../../common/finance/payment'
import { toCents } from '../../common/money'
import { statement } from '../database/statements'
import { businessDate } from '../frame/clock'
import { state } from '../frame/state'
import { scheduleCreditPaymentMessage } from './credit-payment'
import type { CompanyMessage } from './notify-company'
import { scheduleCompanyWhatsapp } from './outbox/schedule'
import { companyWhatsappStoreName } from './store-name'

/** Thanks customers by WhatsApp for what they paid of the ledger's receivables, once for each payment. */
export function notifyFinancePayments427(payment: PaymentBatchResult): void {
  // Customers whose credit receipt was handled in this batch. Somebody who pays three credit
  // instalments and one plain account gets two messages, not four.
  const thanked = new Set<number>()
  for (const allocation of payment.allocations) {
    const { type, customerId, creditInstallmentId } = allocation
    if (type !== 'receivable' || !customerId) continue
    if (!creditInstallmentId) scheduleCompanyWhatsapp(received(allocation, customerId, payment))
    else if (!thanked.has(customerId)) {
      thanked.add(customerId)
      // Must match the payment_group under which the credit payments were stored, or no receipt is
      // found.
      const first = firstOfGroup(`FIN-${payment.requestId}-C${customerId}`)
      if (first) scheduleCreditPaymentMessage(first)
    }
  }
}

/**
 * MIN over no rows still returns a row, holding NULL, so the caller tests for a truthy id.
 */
const firstOfGroup = (group: string): number | undefined =>
  statement<number>(state.db, 'SELECT MIN(id) FROM credit_payments WHERE payment_group = ?').pluck().get(group)

const phoneOf = (customerId: number): string =>
  statement<string>(state.db, "SELECT COALESCE(NULLIF(whatsapp, ''), phone, '') FROM customers WHERE id = ?")
    .pluck()
    .get(customerId) ?? ''

/**
 * The payment's id in the qualifier keeps part payments of one account apart. Without a
 * reminderDate the outbox leaves this context as written.
 */
const received = (
  { id, person, description, amount, remaining, paymentId }: PaymentAllocation,
  customerId: number,
  { paymentDate, paymentMethod }: PaymentBatchResult,
): CompanyMessage => ({
  event: 'account_received',
  phone: phoneOf(customerId),
  entityId: `account-${id}`,
  qualifier: `finance-payment-${paymentId}`,
  customerKey: String(customerId),
  consentGranted: true,
  localAccountId: id,
  context: {
    store_name: companyWhatsappStoreName(),
    customer_name: person,
    reference: description,
    paid_amount: toCents(amount),
    balance_amount: toCents(remaining),
    payment_date: paymentDate || businessDate(),
    payment_method: paymentMethod || 'Não informado',
  },
})
