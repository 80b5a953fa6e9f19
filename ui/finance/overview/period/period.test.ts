/*
 * Checks how an asked period is changed, put into words and cleaned of impossible days, always
 * from fixed dates so that the results do not depend on the clock.
 */
import { expect, test } from 'vitest'
import { daysOfMonth, monthUntil, type PeriodCode, periodWords, withMonth, withPeriod, withQuickDays } from './period'

/**
 * Shared by the tests, which works because they build new periods from it.
 */
const month = monthUntil('2026-12-23')

test('the last days end today, and any other choice forgets them', () => {
  // Today counts as one of the seven days, so the 23rd reaches back to the 17th.
  const week = withQuickDays(month, 7, '2026-12-23')
  expect(week).toMatchObject({ period: 'custom', dateFrom: '2026-12-17', dateTo: '2026-12-23' })
  expect(periodWords(week)).toBe('em 7 dias')
  expect(periodWords(withPeriod(week, 'custom'))).toBe('de 17/12 até 23/12')
  expect(periodWords(withMonth(week, '2026-02'))).toBe('de 01/02 até 28/02')
})

test('only days that a month can have are asked for', () => {
  // The 35 is dropped as out of range and the second 5 as a duplicate.
  expect(daysOfMonth('5, 10 e 35, 5')).toBe('5,10')
  expect(daysOfMonth('abc')).toBe('')
})

test.each<[PeriodCode, string, string]>([
  ['year', '2026-12-01', 'neste ano'],
  ['day_of_month', '', 'nos dias 24,25'],
])('%s', (period, dateFrom, words) => {
  const asked = withPeriod(month, period)
  expect(asked).toMatchObject({ period, dateFrom })
  expect(periodWords(asked)).toBe(words)
})
