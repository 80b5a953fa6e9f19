import type { Fields } from '../../../../common/fields'
import { currency } from '../../../../common/money'

export type Series = {
  /** The field of a row that holds the amount. */
  key: string
  label: string
  color: string
}

/** What is no number is drawn, listed and read as nothing. */
export const finiteNumber = (value: unknown): number => {
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

export const chartMoney = (value: unknown): string => currency(finiteNumber(value))

/** Round steps around all the values, zero among them. */
export function niceAxisScale(rows: readonly Fields[], series: readonly Pick<Series, 'key'>[]) {
  let low = 0
  let high = 0
  for (const row of rows) {
    for (const { key } of series) {
      const value = finiteNumber(row[key])
      low = Math.min(low, value)
      high = Math.max(high, value)
    }
  }
  const roughStep = (high - low || 1) / 4
  const magnitude = 10 ** Math.floor(Math.log10(roughStep))
  const step = ([1, 2, 2.5, 5].find(times => times * magnitude >= roughStep) ?? 10) * magnitude
  // Nothing but zeros has an axis, too.
  const top = high === low ? 1 : high
  const min = Math.floor(low / step) * step
  const max = Math.ceil(top / step) * step
  const count = Math.round((max - min) / step)
  // Twelve digits: 0.1 + 0.2 is 0.3.
  const ticks = Array.from({ length: count + 1 }, (_, at) => Number((min + at * step).toPrecision(12)))
  return { min, max, ticks }
}
