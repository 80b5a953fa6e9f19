/*
 * Gives the tests of this folder short ways to sell, pay, return and add up the money. They go
 * through the shop's channels where the real screens would, so rights and checks apply. Only
 * knownCustomer writes a row directly, and books reads straight from the database and the cash
 * summary.
 */
import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cashSessionSummary } from '../../cash/summary'
import { customers } from '../../database/schema/customers'
import { insertRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { cash } from '../../sale/sale-fixtures'
import type { ReturnCancellation, ReturnRequest } from '../goods/types'
import type { ReturnFinancialReceipt } from './types'

export const knownCustomer = (name: string): number =>
  insertRow(state.db, customers, { name, created_at: now(), updated_at: now() })

/** Paid in cash, where the sale says nothing else. */
export const sell = async (shop: Shop, sale: object, total: number): Promise<SaleResult> =>
  (await shop.invoke('sales:create', { payments: [cash(total)], ...sale } as SalePayload)) as SaleResult

export const pix = (amount: number, externalPaymentId = '') => ({ methodCode: 'pix_manual', amount, externalPaymentId })
/**
 * Takes the answer of customer-credit:authorize as it is; token and amount have to stay the pair
 * that was reserved.
 */
export const withCredit = ({ token, amount }: { token: string; amount: number }) => ({
  methodCode: 'customer_credit',
  amount,
  creditAuthorizationToken: token,
  externalPaymentId: `credit-authorized-${token.slice(-8)}`,
})

/** For a voucher, where nothing else is asked. */
export async function takeBack(
  shop: Shop,
  saleId: number,
  asked: Partial<ReturnRequest>,
): Promise<ReturnFinancialReceipt> {
  const refund = { pin: ritaPin, refundAdminPin: ritaPin, refundConfirmed: true }
  // What the test asks for comes after the defaults, so it can withhold the PIN or the
  // confirmation.
  const request: ReturnRequest = { saleId, creditDisposition: 'credit', ...refund, ...asked, items: asked.items! }
  // The return has to carry the hash of a quote, so the quote is fetched first with the same
  // request.
  const { quoteHash, customer } = await shop.invoke('returns:financial-quote', { ...request, saleId })
  const confirmed = { financialReturn: true, customerId: customer.id, quoteHash }
  // The request is spread last on purpose: a quoteHash given by the test replaces the fresh one,
  // which is how an outdated quote is tried.
  const { detail } = await shop.invoke('returns:create', { ...confirmed, ...request })
  return detail.financial!
}

export const cancelReturn = (shop: Shop, returnId: number, asked: Partial<ReturnCancellation> = {}) =>
  shop.invoke('returns:cancel', {
    returnId,
    ...{ reason: 'Engano', pin: ritaPin, refundReversalConfirmed: true },
    ...asked,
  })

/** Where the shop's and its customers' money lies. */
export function books({ db }: Shop) {
  // SUM over no rows is null in SQL, which counts as 0 here.
  const sum = (sql: string) => Number(db.prepare(sql).pluck().get() ?? 0)
  // Reads the first cash session, so the till must have been opened before.
  const { expected, methodBalances, returnAdjustments } = cashSessionSummary(1)!
  return {
    drawer: expected,
    pix: methodBalances.pix,
    debt: sum('SELECT ROUND(SUM(credit_balance), 2) FROM customers'),
    favour: sum('SELECT ROUND(SUM(store_credit_balance), 2) FROM customers'),
    vouchers: sum('SELECT SUM(balance_cents) FROM customer_credit_vouchers447') / 100,
    unspent: returnAdjustments.credit,
    /** Paid down for sales on credit that were cancelled: the shop owes it until somebody hands it over. */
    toGiveBack: sum("SELECT SUM(amount) FROM accounts WHERE type = 'payable'"),
  }
}
