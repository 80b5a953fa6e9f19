/*
 * Checks cashSuggestions against a table of amounts: repeated round sums, an amount already round,
 * shorter steps and zero.
 */
import { expect, test } from 'vitest'
import { cashSuggestions } from './cash-suggestions'

const notes = [5, 10, 20, 50, 100]

test.each([
  [37.4, notes, [37.4, 40, 50, 100]],
  [50, notes, [50, 60, 100]],
  [12, [5, 10, 20], [12, 15, 20]],
  [0, notes, []],
])('for %s', (amount, steps, expected) => {
  expect(cashSuggestions(amount, steps)).toEqual(expected)
})
