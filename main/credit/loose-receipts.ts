import type { Account } from '../../common/finance/ledger'
import { statement } from '../database/statements'
import type { ChangedBy } from '../finance/ledger/recorded'
import { businessDate } from '../frame/clock'
import { state } from '../frame/state'
import { isStoreCredit } from './loose-receivables'
import { createCreditReceiptSale } from './receipt-sale'
import { cancelReceiptSale } from './status/take-back'

/*
 * What a former Host gave on credit stands here as an entry without installments. Its money is a sale of its own all the
 * same, in the drawer that took it. Both parts run in the transaction that changes the entry.
 */

type Money = { amount: number; method: string; approver: ChangedBy; stamp: string }

/** Answers under which number it is booked; empty for an entry that is no store credit. */
export function bookLooseReceipt(entry: Account, { amount, method, approver, stamp }: Money): string {
  if (!isStoreCredit(entry)) return ''
  const receiptNumber = `FIN-${stamp.replace(/\D/g, '')}-${entry.id}`
  createCreditReceiptSale({
    customerId: entry.customer_id,
    sourceSaleId: null,
    creditSaleId: null,
    amount,
    paymentMethod: method,
    paymentDate: businessDate(stamp),
    receiptNumber,
    approver: { ...approver, role: '' },
    stamp,
  })
  return receiptNumber
}

type Booked = { receipt_number: string; amount: number }

/** Takes out of the drawers what came into them for an entry, and answers what that was. */
export function takeBackLooseReceipts(entryId: number, stamp: string): Booked[] {
  const booked = statement<Booked>(
    state.db,
    `SELECT p.receipt_number, p.amount FROM account_payments p
       JOIN sales s ON s.external_payment_id = p.receipt_number AND s.sale_type = 'credit_receipt' AND s.status <> 'cancelled'
     WHERE p.account_id = ? AND p.receipt_number <> ''`,
  ).all(entryId)
  for (const { receipt_number } of booked) cancelReceiptSale(receipt_number, stamp)
  return booked
}
