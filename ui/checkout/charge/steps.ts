import { positive } from '../../../common/fields'
import { roundCurrency, toCents } from '../../../common/money'
import { isConfirmed } from '../../pos/figures'
import type { ParkedCharge, PaymentRow, PendingCharge } from '../../pos/types'

/** Store credit that the operator has already agreed to: nothing is received for it now. */
const isDeferred = ({ deferredConfirmed529: deferred, methodId, amount }: PaymentRow): boolean =>
  Boolean(deferred) && deferred!.methodId === methodId && toCents(deferred!.amount) === toCents(amount)

/** Nothing is left to be done for this part of the payment. */
export const isSettled = (row: PaymentRow): boolean =>
  isConfirmed(row) || (row.methodKind === 'credit' && isDeferred(row))

export type StepFigures = Pick<PendingCharge, 'stepNumber' | 'stepTotal' | 'confirmedBefore' | 'remainingAfter'>

/** Where a part stands among the others. */
export function stepFigures(payments: readonly PaymentRow[], index: number, due: number): StepFigures {
  const before = payments.slice(0, index).filter(isSettled)
  const confirmedBefore = roundCurrency(before.reduce((sum, { amount }) => sum + amount, 0))
  return {
    stepNumber: index + 1,
    stepTotal: payments.length,
    confirmedBefore,
    remainingAfter: roundCurrency(positive(due - confirmedBefore - payments[index]!.amount)),
  }
}

/** The money of a charge in the background has come in, whatever became of its sale: it is given back, never let go. */
export const isReceived = ({ approvedExternalId }: ParkedCharge): boolean => Boolean(approvedExternalId)

export const isPix = ({ type }: PendingCharge): boolean => type.startsWith('pix')
export const isByHand = ({ type }: PendingCharge): boolean => type.startsWith('manual-')
export const inParts = (charge: PendingCharge): boolean => (charge.stepTotal || charge.payments.length) > 1

/** What is collected now. */
export function chargeAmount({ pix, payments, index }: PendingCharge): number {
  const cents = Number(pix?.amountCents)
  return cents > 0 ? cents / 100 : (payments[index]?.amount ?? 0)
}

/** "02:05"; minutes go on counting after the hour. */
export function elapsed(since: number, now: number): string {
  const seconds = Math.max(0, Math.floor((now - since) / 1000)) || 0
  const two = (part: number) => String(part).padStart(2, '0')
  return `${two(Math.floor(seconds / 60))}:${two(seconds % 60)}`
}
