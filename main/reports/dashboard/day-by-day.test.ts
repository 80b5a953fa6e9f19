/*
 * Rows of mixed order go through `dayByDay`, which must leave one entry per day, oldest first.
 */
import { expect, test } from 'vitest'
import { dayByDay } from './day-by-day'

const sold = (day: string, revenue: number) => ({ day, revenue, profit: revenue / 4, sale_count: 1 })

test('the last 30 days on which anything was sold, each once', () => {
  const rows = [
    ['2026-01-31', 5],
    ['2026-03-02', 10],
    ['2026-02-01', 40],
    ['2026-02-01', 20],
  ] as const
  // Thirty days up to 2 March begin on 1 February, so 31 January drops out.
  expect(
    dayByDay(
      rows.map(([day, revenue]) => sold(day, revenue)),
      '2026-03-02',
    ),
  ).toMatchObject([
    { day: '2026-02-01', revenue: 60, profit: 15, average_ticket: 30 },
    { day: '2026-03-02', revenue: 10 },
  ])
})
