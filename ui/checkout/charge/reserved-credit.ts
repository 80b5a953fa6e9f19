import { chargeOf } from '../../pos/payments/paying'
import { type PosState, pos, usePos } from '../../pos/state'
import { pendingChargesKey } from '../../pos/tabs'
import { rendererApi } from '../../shell/client'

/** The customers' credit that payments here count on: on the screen, while they wait, and in the background. */
export function creditOfPayments(state: PosState = pos()): string[] {
  const waiting = [chargeOf(state), ...state.parkedCharges].flatMap(charge => charge?.payments ?? [])
  const tokens = [...state.paymentRows, ...waiting].flatMap(row => row.creditAuthorizationToken || [])
  return [...new Set(tokens)]
}

const watched = ['operator', 'companyScope', 'parkedCharges', 'paying', 'paymentRows'] as const
const nobody = { operator: '', tokens: [] as string[] }

/**
 * Once money for the rest of a sale was asked for, its credit stays reserved for as long as that takes. So whoever gives
 * such a payment up has to say it, and so has an operator who begins: the program may have been closed in between.
 */
export function keepCreditReserved(): () => void {
  let told = nobody
  let later: ReturnType<typeof setTimeout> | undefined
  function tell() {
    const { operator } = pos()
    // What the owner has reserved is not a technician's to give back.
    if (!operator || operator.maintenance) return
    const before = told
    const tokens = creditOfPayments()
    told = { operator: pendingChargesKey(), tokens }
    const begins = before.operator !== told.operator
    if (!begins && before.tokens.every(token => tokens.includes(token))) return
    // Unheard, it is said again with the next payment that ends.
    rendererApi.invoke('customer-credit:keep', { operatorId: operator.id, tokens, begins }).catch(() => {
      told = before
    })
  }
  return usePos.subscribe((now, before) => {
    if (watched.every(field => now[field] === before[field])) return
    clearTimeout(later)
    if (!now.operator) told = nobody
    else if (told.operator === pendingChargesKey()) tell()
    // What an operator had left comes back piece by piece.
    else later = setTimeout(tell)
  })
}
