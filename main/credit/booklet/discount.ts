/*
 * Lowers what a customer owes on one installment, on the authority of an administrator's PIN. The
 * discount is checked against the open balance, then the new amounts, the notes, the audit entry
 * and the state of the whole debt are written in one transaction. Once that is committed, the sync
 * and the renewal of codes made for the old amount are scheduled.
 */
import { textOf, writtenNumber } from '../../../common/fields'
import { currency, roundCurrency } from '../../../common/money'
import { authorizeAdminPin } from '../../access/authorize'
import { scheduleOperationalSync } from '../../changes/schedule'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { resizeInstallment } from '../installment'
import { openBalance, settledBelow } from '../open-balance'
import { assertOwnDebts } from '../owner/owner'
import { recalculateCreditSaleState } from '../recalculate'
import { addAccountNote } from '../receive/carry'
import { creditStatusRefresh } from '../status-refresh'
import { creditSummaryData } from '../summary/summary'
import { pageOf } from './page-of'
import { scheduleCodeRenewal } from './renew'
import { changeCharge } from './store-charge'
import type { BookletAdminRequest } from './types'

/** Lets a customer off a part of an installment, the interest first. */
export function discountInstallment(request: BookletAdminRequest) {
  const approver = authorizeAdminPin(request.pin, 'finance')
  // Runs before the installment is read, so the figures below come from rows that are already
  // refreshed.
  creditStatusRefresh()
  const due = pageOf(request.installmentId)
  assertOwnDebts(due.credit_sale_id)
  const open = openBalance(due)
  const discount = askedDiscount(request.discount, open)
  // A page of 40 with 15 paid goes to 30 after a discount of 10. The floor of 15 counts because
  // askedDiscount lets the discount exceed the open balance by up to settledBelow, and the amount
  // must not fall below what was paid.
  const amount = Math.max(due.paid_amount, roundCurrency(due.amount - discount))
  const reason = textOf(request.reason).slice(0, 1000)
  // If any step throws, all of them are undone, so no discount is left without its audit entry.
  state.db.transaction(() => {
    const stamp = now()
    resizeInstallment(
      due.id,
      {
        amount,
        interest_amount: roundCurrency(due.interest_amount - discount),
        discount_amount: roundCurrency(due.discount_amount + discount),
      },
      stamp,
    )
    changeCharge(due, { booklet_admin_note: reason || 'Desconto administrativo' })
    if (due.account_id) addAccountNote(due.account_id, `[DESCONTO ${discount.toFixed(2)}] ${reason}`.trim())
    audit(approver.id, 'credit.booklet_discount', {
      installmentId: due.id,
      creditSaleId: due.credit_sale_id,
      discount,
      amountBefore: due.amount,
      amountAfter: amount,
      reason,
      operatorId: state.currentOperator?.id ?? null,
    })
    recalculateCreditSaleState(due.credit_sale_id, due.customer_id, stamp)
  })()
  scheduleOperationalSync('do desconto administrativo do carnê')
  return {
    ok: true as const,
    action: 'discount' as const,
    installmentId: due.id,
    discount,
    outdatedCodes: scheduleCodeRenewal([due.credit_sale_id]),
    summary: creditSummaryData(),
  }
}

function askedDiscount(value: unknown, open: number): number {
  const text = textOf(value)
  // Text with anything but digits, dots and commas counts as 0, so "10 reais" or "-5" is refused
  // below.
  const typed = typeof value === 'number' ? value : /^[\d.,]+$/.test(text) ? writtenNumber(text) : 0
  const discount = roundCurrency(typed)
  // Written as a negation so that NaN is refused too.
  if (!(discount > 0) || discount > open + settledBelow)
    throw new Error(`O desconto deve ser maior que zero e não pode ultrapassar ${currency(open)}.`)
  // 10.005 differs from its rounded value by about 0.005 and is refused; the small tolerance lets
  // floating-point noise through.
  if (Math.abs(typed - discount) > 0.0001) throw new Error('Informe o valor com no máximo duas casas decimais.')
  return discount
}
