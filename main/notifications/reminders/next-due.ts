import { businessTimestampParts, daysFromTo, shiftDate } from '../../../common/dates'
import { businessTimezone } from '../../frame/clock'
import type { Reminder } from './rows'

/** The day after, by rule. A month that is too short runs over: 31 January is followed by 3 March. */
const steps = {
  none: () => '',
  daily: (day: string) => shiftDate(day, 1),
  weekly: (day: string) => shiftDate(day, 7),
  monthly(day: string) {
    const [year, month, date] = day.split('-').map(Number)
    return new Date(Date.UTC(year!, month!, date!, 12)).toISOString().slice(0, 10)
  },
}

export type RepeatRule = keyof typeof steps

export const isRepeatRule = (rule: unknown): rule is RepeatRule =>
  typeof rule === 'string' && Object.hasOwn(steps, rule)

/** When a task that repeats is due again, at the same hour of the shop's clock; null for one that doesn't. */
export function scheduleNextReminder({ due_at, repeat_rule }: Pick<Reminder, 'due_at' | 'repeat_rule'>): string | null {
  const zone = businessTimezone()
  const { date, time } = businessTimestampParts(due_at, zone)
  const next = date && isRepeatRule(repeat_rule) ? steps[repeat_rule](date) : ''
  if (!next) return null
  const moment = Date.parse(due_at) + daysFromTo(date, next) * 86_400_000
  const shown = businessTimestampParts(moment, zone)
  // Other than zero where the clock was put forward or back in between.
  const off = Date.parse(`${next}T${time}Z`) - Date.parse(`${shown.date}T${shown.time}Z`)
  return new Date(moment + off).toISOString()
}
