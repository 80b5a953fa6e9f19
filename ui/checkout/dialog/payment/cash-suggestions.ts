import { toCents } from '../../../../common/money'

/** What a customer probably hands over: the exact amount, then the next round ones. At most four. */
export function cashSuggestions(amount: number, steps: readonly number[]): number[] {
  const cents = toCents(amount)
  if (cents <= 0) return []
  const round = steps.map(step => Math.ceil(cents / (step * 100)) * step * 100)
  return [...new Set([cents, ...round])].slice(0, 4).map(value => value / 100)
}
