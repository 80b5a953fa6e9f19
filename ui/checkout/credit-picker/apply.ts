import { idOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import type { CreditRequest } from '../../../main/returns/money/types'
import { isConfirmed } from '../../pos/figures'
import { isPaying } from '../../pos/payments/paying'
import { pos, setPos, updateDraft, usePos } from '../../pos/state'
import { closeWindow } from '../../pos/windows'
import { rendererApi } from '../../shell/client'
import { creditOfPayments } from '../charge/reserved-credit'
import { dueWith, useSinglePayment as payInOneWay, splitDiscount } from '../sale/payment/rows'
import { creditRowOf, leftToCover, withCredit, withoutCredit } from './rows'

export type ChosenCredit = { code: string } | { adminPin: string; voucherId: number; amount?: number }

/** Beside credit no way of paying gives a discount of its own. */
const due = () => dueWith(pos(), splitDiscount())

const customerId = () => idOf(pos().draft.customer.id)

/** Reserves credit for the sale on the screen and lets it pay its part. */
export async function applyCredit(chosen: ChosenCredit): Promise<void> {
  const { paymentRows: rows, activeTabId, paymentMethods } = pos()
  if (!paymentMethods.some(({ code }) => code === 'customer_credit'))
    throw new Error('Atualize as formas de pagamento para usar o crédito.')
  const [owed, customer] = [due(), customerId()]
  const request: CreditRequest = {
    customerId: customer || null,
    maxAmount: leftToCover(rows, owed),
    replaceToken: creditRowOf(rows)?.creditAuthorizationToken,
    ...chosen,
  }
  const answer = await rendererApi.invoke('customer-credit:authorize', request)

  const { checkoutOpen, activeTabId: tabNow, paymentRows: rowsNow } = pos()
  const same = checkoutOpen && tabNow === activeTabId && rowsNow === rows && customerId() === customer
  if (!same || isPaying() || toCents(due()) !== toCents(owed)) {
    release(answer.token)
    // What it was to replace is free already.
    if (request.replaceToken && creditRowOf(rowsNow)?.creditAuthorizationToken === request.replaceToken) dropCredit()
    throw new Error('O pagamento mudou enquanto o crédito era conferido. Aplique-o novamente.')
  }
  const credit = { ...answer, customerId: customer, byCode: 'code' in chosen }
  const paymentRows = withCredit(rows, credit, owed, paymentMethods)
  updateDraft({ discount: splitDiscount() })
  setPos({
    paymentRows,
    splitMode: paymentRows.length > 1 ? 'second' : 'single',
    selectedRow: Math.max(
      0,
      paymentRows.findIndex(row => !isConfirmed(row)),
    ),
    expressCheckout: false,
    quickPixRequest: null,
    checkoutStep: 'payment',
  })
  closeWindow()
}

/** The sale is paid without it after all. */
export async function withdrawCredit(): Promise<void> {
  const token = creditRowOf(pos().paymentRows)?.creditAuthorizationToken
  if (token) await rendererApi.invoke('customer-credit:release', { token })
  dropCredit()
}

export function dropCredit(): void {
  const { paymentRows, paymentMethods } = pos()
  if (!creditRowOf(paymentRows)) return
  const rows = withoutCredit(paymentRows, paymentMethods)
  setPos({ paymentRows: rows, selectedRow: 0 })
  if (rows.length === 1) payInOneWay()
}

/** Unheard, it ends by itself after a while. */
const release = (token: string): void => void rendererApi.invoke('customer-credit:release', { token }).catch(() => {})

const watched = ['parkedCharges', 'paying', 'paymentRows'] as const

/** Credit that no payment of this till names any more is free for the next sale. What a sale has used stays used. */
export function releaseLeftCredit(): () => void {
  let known: readonly string[] = []
  return usePos.subscribe((now, before) => {
    if (watched.every(field => now[field] === before[field])) return
    // A payment that changes its place is nowhere for a moment.
    queueMicrotask(() => {
      const tokens = creditOfPayments()
      for (const token of known) if (!tokens.includes(token)) release(token)
      known = tokens
    })
  })
}
