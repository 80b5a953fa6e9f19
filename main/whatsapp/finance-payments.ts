import type { PaymentBatchResult } from '../../common/finance/payment'

/** Thanks customers by WhatsApp for what they paid of the ledger's receivables, once for each payment. */
export function notifyFinancePayments427(_payment: PaymentBatchResult): void {
  // TODO(whatsapp): the company's WhatsApp cannot be connected yet; the screen offers the message by hand.
}
