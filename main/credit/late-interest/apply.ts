import { lateInterestRule } from './settings'

export type LateInterestApplied = {
  ok: true
  /** How many installments were charged, and how much in all. */
  applied: number
  amount: number
  settings: ReturnType<typeof lateInterestRule>
}

/** Charges overdue installments for each new day or month of delay, once. */
export function applyAutomaticCreditLateInterest(): LateInterestApplied {
  // TODO(credit): nothing is charged yet.
  return { ok: true, applied: 0, amount: 0, settings: lateInterestRule() }
}
