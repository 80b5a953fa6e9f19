import { parseDateOnly, shiftDate } from '../dates'
import { numberOf } from '../fields'
import { roundCurrency } from '../money'

/** Due dates from the first one on: every so many days, or on the same day of each month when no interval is given. */
export function installmentDates(first: unknown, count: unknown, intervalDays: unknown = 0, today = ''): string[] {
  const start = parseDateOnly(first) || today
  const many = Math.min(120, Math.max(1, Math.trunc(numberOf(count)) || 1))
  const days = Math.min(365, Math.max(0, Math.trunc(numberOf(intervalDays))))
  return Array.from({ length: many }, (_, index) => (days ? shiftDate(start, index * days) : monthsAfter(start, index)))
}

/** The same day so many months later. One that the month lacks runs over into the next: 31 January, then 3 March. */
export function monthsAfter(start: string, months: number): string {
  const date = new Date(`${start}T12:00:00Z`)
  date.setUTCMonth(date.getUTCMonth() + months)
  return date.toISOString().slice(0, 10)
}

export const creditInterest = (principal: number, percent: number, mode: string, installments: number): number =>
  roundCurrency((principal * percent * (mode === 'monthly' ? installments : 1)) / 100)

export type Installment = { number: number; dueDate: string; principal: number; interest: number; amount: number }

/** Equal parts cut down to cents; the last installment takes what is left. */
export function creditInstallments(principal: number, interest: number, dates: readonly string[]): Installment[] {
  const part = (whole: number, index: number) => {
    const share = Math.floor(Math.round(whole * 100) / dates.length)
    return (index === dates.length - 1 ? Math.round(whole * 100) - share * index : share) / 100
  }
  return dates.map((dueDate, index) => {
    const [own, added] = [part(principal, index), part(interest, index)]
    return { number: index + 1, dueDate, principal: own, interest: added, amount: roundCurrency(own + added) }
  })
}
