import { type Fields, numberOf, positive } from '../fields'
import { roundCurrency, toCents } from '../money'
import { decimals } from './rounding'

/**
 * Every line is rounded to cents by itself: in the cart, at the sale and on paper. What has a price costs at least a cent,
 * else a kilo taken gram by gram would be free.
 */
export function lineTotal(price: unknown, quantity: unknown): number {
  const exact = numberOf(price) * numberOf(quantity)
  return exact > 0 ? Math.max(0.01, roundCurrency(exact)) : roundCurrency(exact)
}

export const itemsSubtotal = (lines: readonly Fields[]): number =>
  roundCurrency(lines.reduce((sum, line) => sum + lineTotal(line.price, line.quantity), 0))

export type Adjustment = { mode: 'percent' | 'fixed'; value: number; percent: number; amount: number }

/** A percentage of an amount or a fixed part of it, never more than all of it. */
export function adjustmentAmount(base: unknown = 0, mode: unknown = 'percent', value: unknown = 0): Adjustment {
  const whole = Math.max(0, roundCurrency(base))
  const asked = positive(value)
  const fixed = mode === 'fixed'
  const kind = fixed ? 'fixed' : 'percent'
  if (!(whole > 0) || !(asked > 0)) return { mode: kind, value: 0, percent: 0, amount: 0 }
  const amount = Math.min(whole, roundCurrency(fixed ? asked : (whole * Math.min(100, asked)) / 100))
  const percent = Math.min(100, decimals((amount / whole) * 100, 6))
  return { mode: kind, value: fixed ? amount : Math.min(100, asked), percent, amount }
}

/** The percentage as it was agreed: worked back from the cents, the 10% of R$ 4,99 would be 10,02%. */
export const agreedSurchargePercent = (sale: Fields): number =>
  (sale.surcharge_mode !== 'fixed' && positive(sale.surcharge_value)) || positive(sale.surcharge_percent)

/** By how much a sale's surcharge raised each line's price. Lines are shown without it: the sale adds it once. */
export const surchargeFactor = (sale: Fields): number => 1 + positive(sale.surcharge_percent) / 100

/** Exact amounts as whole cents that add up to their rounded sum, for it is the running sum that is rounded. */
export function centsOfEach(amounts: readonly number[]): number[] {
  let exact = 0
  let told = 0
  return amounts.map(amount => {
    exact += amount
    const share = toCents(exact) - told
    told += share
    return share / 100
  })
}

/** Divides an amount over lines in proportion to their totals, in whole cents; the last line takes what is left. */
export function spreadOverLines(totals: readonly number[], amount: number): number[] {
  const whole = totals.reduce((sum, total) => sum + toCents(total), 0)
  const all = toCents(amount)
  let left = all
  return totals.map((total, index) => {
    const last = index === totals.length - 1
    const share = last ? left : whole ? Math.min(left, Math.round((all * toCents(total)) / whole)) : 0
    left -= share
    return share / 100
  })
}
