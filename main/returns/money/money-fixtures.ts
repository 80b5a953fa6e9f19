import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import { ritaPin, type Shop } from '../../../tests/shop'
import { getCurrentOpenCashSession } from '../../cash/sessions'
import { cashSessionSummary } from '../../cash/summary'
import { durably } from '../../database/durable'
import { customers, productReturns } from '../../database/schema/customers'
import { insertRow, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { cash } from '../../sale/sale-fixtures'
import type { ReturnCancellation, ReturnRequest } from '../goods/types'
import { newReturnNumber } from '../records'
import { quoteReturnMoney } from './quote'
import { recordReturnMoney } from './record'
import { reverseReturnMoney } from './reverse'
import type { ReturnFinancialReceipt } from './types'

export const knownCustomer = (name: string): number =>
  insertRow(state.db, customers, { name, created_at: now(), updated_at: now() })

/** Paid in cash, where the sale says nothing else. */
export const sell = async (shop: Shop, sale: object, total: number): Promise<SaleResult> =>
  (await shop.invoke('sales:create', { payments: [cash(total)], ...sale } as SalePayload)) as SaleResult

export const pix = (amount: number, externalPaymentId = '') => ({ methodCode: 'pix_manual', amount, externalPaymentId })
export const withCredit = ({ token, amount }: { token: string; amount: number }) => ({
  methodCode: 'customer_credit',
  amount,
  creditAuthorizationToken: token,
  externalPaymentId: `credit-authorized-${token.slice(-8)}`,
})

/** The money side of a return, in the transaction in which its goods come back. */
export function takeBack(saleId: number, { items, ...asked }: Partial<ReturnRequest>): ReturnFinancialReceipt {
  const refund = { refundAdminPin: ritaPin, refundConfirmed: true }
  const request: ReturnRequest = { creditDisposition: 'credit', ...refund, ...asked, items: items! }
  return durably(state.db, () => {
    const plan = quoteReturnMoney({ ...request, saleId })
    const stamp = now()
    const id = insertRow(state.db, productReturns, {
      local_uuid: crypto.randomUUID(),
      sync_uuid: crypto.randomUUID(),
      return_number: newReturnNumber('DEV', stamp),
      sale_id: saleId,
      customer_id: plan.customer.id,
      customer_name: plan.customer.name,
      operator_name: state.currentOperator!.name,
      cash_session_id: getCurrentOpenCashSession()?.id ?? null,
      created_at: stamp,
      updated_at: stamp,
    })
    return recordReturnMoney(id, request, stamp, plan)
  })
}

export function cancelReturn(returnId: number, asked: Partial<ReturnCancellation> = {}): void {
  const given = { reason: 'Engano', refundAdminPin: ritaPin, refundReversalConfirmed: true }
  durably(state.db, () => {
    reverseReturnMoney(returnId, now(), { returnId, ...given, ...asked })
    updateRow(state.db, productReturns, returnId, { status: 'cancelled' })
  })
}

/** Where the shop's and its customers' money lies. */
export function books({ db }: Shop) {
  const sum = (sql: string) => Number(db.prepare(sql).pluck().get() ?? 0)
  const { expected, methodBalances, returnAdjustments } = cashSessionSummary(1)!
  return {
    drawer: expected,
    pix: methodBalances.pix,
    debt: sum('SELECT ROUND(SUM(credit_balance), 2) FROM customers'),
    favour: sum('SELECT ROUND(SUM(store_credit_balance), 2) FROM customers'),
    vouchers: sum('SELECT SUM(balance_cents) FROM customer_credit_vouchers447') / 100,
    unspent: returnAdjustments.credit,
  }
}
