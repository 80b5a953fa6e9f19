import { numberOf } from '../../common/fields'
import { getSetting } from '../frame/settings'

export const reminderDaysWithin = (days: unknown): number => Math.min(30, Math.max(0, Math.trunc(numberOf(days))))

/** From how many days before its due date on a debt counts as due soon and is reminded of; 0 begins on the day itself. */
export const reminderDays = (): number => reminderDaysWithin(getSetting('credit_reminder_days'))
