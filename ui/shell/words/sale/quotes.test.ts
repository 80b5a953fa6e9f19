/*
 * Checks, under a frozen clock, how long an offer stands and when it has lapsed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hasQuoteLapsed, quoteValidityDays, quoteValidUntil } from './quotes'

// Late evening at -03:00 is already 2 March in UTC: on a computer in that zone, a today taken from
// UTC would be one day off.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-01T23:30:00-03:00'), toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

test('days and last day of an offer say the same', () => {
  const today = new Date()
  const day = (days: number) => new Date(today.getFullYear(), today.getMonth(), today.getDate() + days, 12)
  for (const [typed, days] of [
    [7, 7],
    ['', 15],
    [4000, 3650],
    [-3, 1],
  ] as const) {
    // An empty field counts as 0 and so becomes 15; 4000 and -3 are cut to 3650 and 1.
    const until = quoteValidUntil(typed)
    expect(new Date(`${until}T12:00:00`)).toEqual(day(days))
    expect(quoteValidityDays(until)).toBe(days)
  }
  expect([quoteValidityDays('2020-01-01'), quoteValidityDays('31/02'), quoteValidityDays('2026-02-31')]).toEqual([
    1, 15, 15,
  ])
})

test.each([
  ['sent', '2026-02-28', true],
  ['sent', '2026-03-02', false],
  ['sent', '', false],
  ['approved', '2026-02-28', false],
  ['cancelled', '2026-02-28', false],
])('an offer that is %s and ended on "%s" has lapsed: %s', (status, valid_until, lapsed) => {
  expect(hasQuoteLapsed({ status, valid_until })).toBe(lapsed)
})
