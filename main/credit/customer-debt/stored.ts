/*
 * Remembers the receipt given to each request id, so that a request sent twice is answered from
 * the table. keepReceipt stores the receipt as JSON next to a fingerprint of the request, and
 * priorReceipt finds it by id and compares the fingerprints.
 */
import { idOf, numberOf, textOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import { customerDebtReceipts } from '../../database/schema/credit'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import type { CustomerDebtReceipt, CustomerDebtReceiveRequest } from './types'

/** Tells a request that is sent again from another one under the same id. */
export const fingerprintOf = (request: CustomerDebtReceiveRequest): string =>
  sha256(
    JSON.stringify([
      idOf(request.customerId),
      toCents(numberOf(request.amount)),
      request.paymentDate || '',
      request.paymentMethod || '',
      textOf(request.note),
      request.excessDisposition || 'change',
    ]),
  )

export type StoredReceipt = CustomerDebtReceipt & { reused: true }

/** What was answered to a request before; nothing for a new one. */
export function priorReceipt(requestId: string, fingerprint: string): StoredReceipt | undefined {
  const known = statement<{ fingerprint: string; result_json: string }>(
    state.db,
    'SELECT fingerprint, result_json FROM customer_debt_receipts458 WHERE request_id = ?',
  ).get(requestId)
  if (!known) return undefined
  // The same id with another customer, amount, date, method, note or use of the excess is refused.
  // PIN, planHash and printReceipt are not part of the fingerprint, so a repeat may differ in
  // them.
  if (known.fingerprint !== fingerprint)
    throw new Error('Este recebimento já foi registrado com outros dados. Abra um novo recebimento.')
  // The mark is added on reading and is not in the stored JSON; receiveCustomerDebt goes by it
  // when it decides about printing.
  return { ...(JSON.parse(known.result_json) as CustomerDebtReceipt), reused: true }
}

/**
 * Belongs in the same transaction as the booking, or a failure between the two would leave money
 * booked that a repeat books again.
 */
export function keepReceipt(receipt: CustomerDebtReceipt, fingerprint: string): void {
  insertRow(state.db, customerDebtReceipts, {
    request_id: receipt.requestId,
    fingerprint,
    result_json: JSON.stringify(receipt),
    created_at: receipt.createdAt,
  })
}
