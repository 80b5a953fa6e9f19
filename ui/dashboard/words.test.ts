/*
 * Pins down the wording and the sums of the dashboard: changes in percent, how long a register is
 * open, days and months, and what is left of the revenue. The moment "now" is fixed, so no case
 * depends on the day it runs.
 */
import { expect, test } from 'vitest'
import { monthAround } from './links'
import { resultOf } from './result'
import { changeText, openDurationText, weekdayOf } from './words'

// The last case rounds to negative zero, which still counts as >= 0: it gets a plus and must not
// read "-0".
test.each([
  [0, '+0%'],
  [8.44, '+8,4%'],
  [-12.345, '-12,3%'],
  [-0.04, '+0%'],
])('a change of %d percent', (change, text) => expect(changeText(change)).toBe(text))

/**
 * From 09:55 to 12:00 the next day are 26 h 5 min. 59 seconds are no minute yet, and an opening
 * after "now" counts as zero.
 */
const now = Date.parse('2026-03-14T12:00:00Z')
test.each([
  ['2026-03-13T09:55:00Z', 'Aberto há 1d 2h 5min'],
  ['2026-03-14T11:59:01Z', 'Aberto há 0min'],
  ['2026-03-14T12:30:00Z', 'Aberto há 0min'],
  ['ontem', 'Tempo aberto indisponível'],
  [null, 'Tempo aberto indisponível'],
])('a register opened at %s', (openedAt, text) => expect(openDurationText(openedAt, now)).toBe(text))

test('days as people say them, and the month around one', () => {
  expect(weekdayOf('2026-12-07')).toBe('segunda, 07/12')
  // 2024 is a leap year; the next line gives a month without a day.
  expect(monthAround('2024-02-10')).toEqual(['2024-02-01', '2024-02-29'])
  expect(monthAround('2026-12')).toEqual(['2026-12-01', '2026-12-31'])
})

/**
 * Received is 100 - 3 - 7 = 90, spent 3 + 7 + 40 + 20 + 5 = 75. With a sale profit of 48 instead
 * of 100 - 3 - 7 - 40 = 50, the missing 2 are additional costs.
 */
const terms = { revenue: 100, paymentFees: 3, taxes: 7, productCost: 40, operatingExpenses: 20, waste: 5 }
test.each([
  [terms, { gross: 100, received: 90, spent: 75, result: 25 }],
  // What a record says of itself besides doesn't count.
  [
    { ...terms, gross: 0, productCost: 80, realProfit: 9 },
    { gross: 0, received: 90, spent: 115, result: -15 },
  ],
  // A product's packaging is in what its sales left, and in no other term.
  [
    { ...terms, saleProfit: 48 },
    { additionalCosts: 2, spent: 77, result: 23 },
  ],
  [{}, { gross: 0, received: 0, spent: 0, result: 0 }],
])('what %o leaves', (summary, result) => expect(resultOf(summary)).toMatchObject(result))
