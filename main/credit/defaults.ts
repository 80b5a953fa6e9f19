import { numberOf } from '../../common/fields'
import { getSetting } from '../frame/settings'
import { creditBookletSettingsData } from './booklet/settings'
import { creditLateInterestSettingsData } from './late-interest/rule'
import { reminderDays } from './reminder-days'

/** The terms that a sale on store credit starts from. */
export const creditDefaults = () => ({
  dueDays: numberOf(getSetting('credit_default_due_days')) || 30,
  interestPercent: Math.max(0, numberOf(getSetting('credit_default_interest_percent'))),
  interestMode: getSetting('credit_interest_mode') === 'total' ? ('total' as const) : ('monthly' as const),
  installments: numberOf(getSetting('credit_default_installments')) || 1,
  reminderDays: reminderDays(),
  booklet: creditBookletSettingsData(),
  lateInterest: creditLateInterestSettingsData(),
})
