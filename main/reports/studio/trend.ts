import { roundCurrency } from '../../../common/money'
import type { StudioDay } from '../../../common/reports/studio'

const moved = ['withdrawals', 'supplies', 'creditIssued', 'creditReceived'] as const
export type Moved = { day: string } & { [name in (typeof moved)[number]]?: number }

const quiet = { sales: 0, revenue: 0, averageTicket: 0, productCost: 0, fees: 0, taxes: 0, profit: 0 }
const nothingMoved = { withdrawals: 0, supplies: 0, creditIssued: 0, creditReceived: 0 }

/** The days on which something was sold, or money moved without a sale. */
export function trendOf(sold: readonly StudioDay[], ...others: (readonly Moved[])[]): StudioDay[] {
  const days = new Map(sold.map(day => [day.date, { ...day, ...nothingMoved }]))
  for (const row of others.flat()) {
    const day = days.get(row.day) ?? { date: row.day, ...quiet, ...nothingMoved }
    for (const name of moved) day[name] = roundCurrency(day[name] + (row[name] ?? 0))
    days.set(row.day, day)
  }
  return [...days.values()].sort((one, other) => (one.date < other.date ? -1 : 1))
}
