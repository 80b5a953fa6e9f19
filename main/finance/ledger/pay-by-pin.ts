import { randomUUID } from 'node:crypto'
import type {
  BatchPaymentRequest,
  EntryPaymentRequest,
  EntryPaymentResult,
  PaymentBatchResult,
} from '../../../common/finance/payment'
import { authorizeAdminPin } from '../../access/authorize'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { quietly } from '../../frame/quietly'
import { notifyFinancePayments427 } from '../../whatsapp/finance-payments'
import { financeChanged } from './changed'
import { ledgerEntry } from './detail'
import { payLedgerEntries } from './pay'

/** Pays a selection of the ledger. The PIN counts before anything else, also for a payment that was made already. */
export function payByPin(request: BatchPaymentRequest): PaymentBatchResult {
  const approver = authorizeAdminPin(request.pin, 'finance_settle')
  creditStatusRefresh()
  const result = payLedgerEntries(request, approver)
  financeChanged()
  if (request.receiptActions458 !== true)
    quietly('WhatsApp da baixa financeira', () => notifyFinancePayments427(result))
  return result
}

/** The same for one entry. Without an id each request is a payment of its own. */
export function payEntry({ id, requestId = randomUUID(), ...request }: EntryPaymentRequest): EntryPaymentResult {
  const result = payByPin({ ...request, requestId, ids: [id] })
  return { ...result, account: ledgerEntry(id), fullyPaid: result.remaining === 0 }
}
