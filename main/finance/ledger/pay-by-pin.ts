import { randomUUID } from 'node:crypto'
import { idOf } from '../../../common/fields'
import type {
  BatchPaymentRequest,
  EntryPaymentRequest,
  EntryPaymentResult,
  PaymentBatchResult,
} from '../../../common/finance/payment'
import { authorizeAdminPin } from '../../access/authorize'
import { bookletInstallment } from '../../credit/booklet/booklet'
import { scheduleCodeRenewal } from '../../credit/booklet/renew'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { hearOfCharges } from '../../credit/tracking/by-hand'
import { statement } from '../../database/statements'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { notifyFinancePayments427 } from '../../whatsapp/finance-payments'
import { financeChanged } from './changed'
import { ledgerEntry } from './detail'
import { payLedgerEntries } from './pay'

/** Pays a selection of the ledger. The PIN counts before anything else, also for a payment that was made already. */
export async function payByPin(request: BatchPaymentRequest): Promise<PaymentBatchResult> {
  const approver = authorizeAdminPin(request.pin, 'finance_settle')
  creditStatusRefresh()
  // What a customer has paid by a code meanwhile is booked first, and the balances that were shown no longer hold.
  await hearOfCharges(installmentsOf(request.ids))
  const result = payLedgerEntries(request, approver)
  financeChanged()
  scheduleCodeRenewal(
    result.allocations.flatMap(one => bookletInstallment(one.creditInstallmentId)?.credit_sale_id ?? []),
  )
  if (request.receiptActions458 !== true)
    quietly('Confirmação do financeiro no WhatsApp', () => notifyFinancePayments427(result))
  return result
}

const installmentsOf = (entries: unknown): number[] =>
  statement<number>(state.db, 'SELECT id FROM credit_installments WHERE account_id IN (SELECT value FROM json_each(?))')
    .pluck()
    .all(JSON.stringify([entries].flat().map(idOf)))

/** The same for one entry. Without an id each request is a payment of its own. */
export async function payEntry({
  id,
  requestId = randomUUID(),
  ...request
}: EntryPaymentRequest): Promise<EntryPaymentResult> {
  const result = await payByPin({ ...request, requestId, ids: [id] })
  return { ...result, account: ledgerEntry(id), fullyPaid: result.remaining === 0 }
}
