import { calendarDay, shiftDate, wholeDate } from '../../../common/dates'
import type { DashboardPeriod, DashboardRequest } from '../../../common/reports/dashboard'
import { businessDate } from '../../frame/clock'

export type Days = { from: string; to: string }

export type DashboardDays = Days & {
  period: DashboardPeriod
  today: string
  /** The day that is looked at: today, unless another one was chosen. */
  day: string
}

const firstOfMonth = (day: string) => `${day.slice(0, 7)}-01`

/** Whatever isn't understood counts as today. */
export function dashboardDays(request: DashboardRequest): DashboardDays {
  const today = businessDate()
  switch (request.period) {
    case 'week':
      return { period: 'week', today, day: today, from: shiftDate(today, -6), to: today }
    case 'month':
      return { period: 'month', today, day: today, from: firstOfMonth(today), to: today }
    case 'custom': {
      const day = calendarDay(wholeDate(request.date)) || today
      return { period: 'custom', today, day, from: day, to: day }
    }
    default:
      return { period: 'today', today, day: today, from: today, to: today }
  }
}

export const monthOf = (day: string): Days => {
  const from = firstOfMonth(day)
  return { from, to: shiftDate(firstOfMonth(shiftDate(from, 31)), -1) }
}

/** What a day is compared with, each beside what came before it. */
export function comparedDays(day: string): Record<'day' | 'week' | 'month', { now: Days; before: Days }> {
  const yesterday = shiftDate(day, -1)
  const month = monthOf(day)
  const lastMonth = monthOf(shiftDate(month.from, -1))
  const daysBefore = Math.min(Number(day.slice(8)), Number(lastMonth.to.slice(8)))
  return {
    day: { now: { from: day, to: day }, before: { from: yesterday, to: yesterday } },
    week: {
      now: { from: shiftDate(day, -6), to: day },
      before: { from: shiftDate(day, -13), to: shiftDate(day, -7) },
    },
    month: {
      now: { from: month.from, to: day },
      // As many days, or all that a shorter month has.
      before: { from: lastMonth.from, to: shiftDate(lastMonth.from, daysBefore - 1) },
    },
  }
}
