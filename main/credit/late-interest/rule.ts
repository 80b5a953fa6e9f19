import { daysFromTo, parseDateOnly } from '../../../common/dates'
import { isSet, numberOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'

export type LateInterestRequest = {
  enabled?: unknown
  rate?: unknown
  mode?: unknown
  graceDays?: unknown
  applyExisting?: unknown
}

const within = (value: unknown, most: number) => Math.min(most, Math.max(0, numberOf(value)))

/** A rule as it was asked for, within its bounds. */
export const askedRule = ({ enabled, rate, mode, graceDays, applyExisting }: LateInterestRequest) => ({
  enabled: isSet(enabled),
  /** Percent for each day or month of delay. */
  rate: within(rate, 100),
  mode: mode === 'daily' ? ('daily' as const) : ('monthly' as const),
  graceDays: Math.floor(within(graceDays, 365)),
  /** Delay from before the rule counts, too. */
  applyExisting: isSet(applyExisting),
})

/** What customers who pay late are charged. */
export const lateInterestRule = () => ({
  ...askedRule({
    enabled: getSetting('credit_late_interest_enabled'),
    rate: getSetting('credit_late_interest_rate'),
    mode: getSetting('credit_late_interest_mode'),
    graceDays: getSetting('credit_late_interest_grace_days'),
    applyExisting: getSetting('credit_late_interest_apply_existing'),
  }),
  activatedOn: parseDateOnly(getSetting('credit_late_interest_activated_on')),
})
export type LateInterestRule = ReturnType<typeof lateInterestRule>

export const unitDays = { daily: 1, monthly: 30 }

/** The days or months that a delay which began on `start` has cost until today. */
export function unitsOfDelay(start: string, today: string, { mode, graceDays }: LateInterestRule): number {
  const days = Math.max(0, daysFromTo(start, today) - graceDays)
  return Math.ceil(days / unitDays[mode])
}

export type LateInterestSettings = LateInterestRule & {
  /** All that was charged so far, and what of it stands on installments that are not paid yet. */
  charged: number
  openCharged: number
  chargedInstallments: number
}

/** The rule, with what it has brought. */
export function creditLateInterestSettingsData(): LateInterestSettings {
  const charged = statement<Pick<LateInterestSettings, 'charged' | 'openCharged' | 'chargedInstallments'>>(
    state.db,
    `SELECT ROUND(TOTAL(late_interest_amount) FILTER (WHERE status <> 'cancelled'), 2) AS charged,
       ROUND(TOTAL(late_interest_amount) FILTER (WHERE status IN ('open', 'overdue')), 2) AS openCharged,
       COUNT(*) FILTER (WHERE status = 'overdue') AS chargedInstallments
     FROM credit_installments WHERE late_interest_amount > 0`,
  ).get()!
  return { ...lateInterestRule(), ...charged }
}
