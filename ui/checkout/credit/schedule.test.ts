import { expect, test } from 'vitest'
import { buildInstallmentSchedule, type ScheduleRequest } from './schedule'

const amounts = (request: ScheduleRequest) =>
  buildInstallmentSchedule(request).rows.map(({ principal, interest }) => [principal, interest])

test.each<[string, ScheduleRequest, number, number[][]]>([
  [
    'the last one takes the cent',
    { principal: 100, installments: 3 },
    100,
    [
      [33.33, 0],
      [33.33, 0],
      [33.34, 0],
    ],
  ],
  [
    'by the month',
    { principal: 100, installments: 3, interestPercent: 2 },
    106,
    [
      [33.33, 2],
      [33.33, 2],
      [33.34, 2],
    ],
  ],
  [
    'once over all',
    { principal: 100, installments: 3, interestPercent: 2, interestMode: 'total' },
    102,
    [
      [33.33, 0.66],
      [33.33, 0.66],
      [33.34, 0.68],
    ],
  ],
  ['nothing to pay', { principal: -5, installments: 0 }, 0, [[0, 0]]],
])('divides a debt to the cent: %s', (_, request, total, rows) => {
  expect(amounts(request)).toEqual(rows)
  expect(buildInstallmentSchedule(request).totalDue).toBe(total)
})

test.each<[string, ScheduleRequest, string[]]>([
  ['months', { firstDueDate: '2025-01-31', installments: 3 }, ['2025-01-31', '2025-03-03', '2025-03-31']],
  [
    'days',
    { firstDueDate: '2025-01-31', installments: 3, intervalDays: 30 },
    ['2025-01-31', '2025-03-02', '2025-04-01'],
  ],
  [
    'one by hand',
    { firstDueDate: '2025-01-10', installments: 3, intervalDays: 10, dueDates: ['', '2025-01-25'] },
    ['2025-01-10', '2025-01-25', '2025-01-30'],
  ],
])('installments fall due by %s', (_, request, dates) => {
  expect(buildInstallmentSchedule({ principal: 30, ...request }).rows.map(row => row.dueDate)).toEqual(dates)
})
