/*
 * Builds the list of days behind the studio's trend and completes days told by the cloud with
 * those of this computer. Both ways lead through a map keyed by date, so that each source adds to
 * the same day, and end in a list sorted by date. Sorting compares text, which is right for ISO
 * dates of equal length.
 */
import { numberOf } from '../../../common/fields'
import { grouped } from '../../../common/grouped'
import { roundCurrency } from '../../../common/money'
import type { StudioDay } from '../../../common/reports/studio'

const moved = ['withdrawals', 'supplies', 'creditIssued', 'creditReceived'] as const
export type Moved = { day: string } & { [name in (typeof moved)[number]]?: number }

const quiet = { sales: 0, revenue: 0, averageTicket: 0, productCost: 0, fees: 0, taxes: 0, profit: 0 }
const nothingMoved = { withdrawals: 0, supplies: 0, creditIssued: 0, creditReceived: 0 }

const earned = ['sales', 'revenue', 'productCost', 'fees', 'taxes', 'profit'] as const

/** The days on which something was sold, or money moved without a sale. */
export function trendOf(sold: readonly StudioDay[], ...others: (readonly Moved[])[]): StudioDay[] {
  // Each day is copied, so that the additions below leave the caller's rows as they were.
  const days = new Map(sold.map(day => [day.date, { ...day, ...nothingMoved }]))
  for (const row of others.flat()) {
    const day = days.get(row.day) ?? { date: row.day, ...quiet, ...nothingMoved }
    for (const name of moved) day[name] = roundCurrency(day[name] + (row[name] ?? 0))
    days.set(row.day, day)
  }
  return [...days.values()].sort((one, other) => (one.date < other.date ? -1 : 1))
}

function together(date: string, days: readonly StudioDay[]): StudioDay {
  const sum = (name: (typeof earned | typeof moved)[number]) =>
    roundCurrency(days.reduce((total, day) => total + numberOf(day[name]), 0))
  const figures = Object.fromEntries([...earned, ...moved].map(name => [name, sum(name)])) as Omit<StudioDay, 'date'>
  // The average comes from the sums, not from the days' averages: 1 sale of 10 and 3 of 30 in
  // total give 10, not the mean of two averages.
  return { date, ...figures, averageTicket: figures.sales && figures.revenue / figures.sales }
}

/** The cloud's days. What they lack stays this computer's: money that moved without a sale, or a whole day. */
export function withOwnDays(told: readonly StudioDay[], own: readonly StudioDay[]): StudioDay[] {
  // A long period comes by its months.
  const length = told[0]?.date.length ?? 10
  // Own days are cut to the length of the cloud's dates: with 7 characters, 2026-07-30 and
  // 2026-07-31 fall together under 2026-07.
  const here = new Map(
    grouped(own, ({ date }) => date.slice(0, length)).map(([date, days]) => [date, together(date, days)]),
  )
  const known = told.map(day => {
    const ownDay = here.get(day.date)
    // What is taken out here can't be added a second time below; what remains are dates the cloud
    // lacks.
    here.delete(day.date)
    // A zero that the cloud tells stands; only a missing value is filled from here.
    return { ...day, ...Object.fromEntries(moved.map(name => [name, numberOf(day[name] ?? ownDay?.[name])])) }
  })
  return [...known, ...here.values()].sort((one, other) => (one.date < other.date ? -1 : 1))
}
