/*
 * Checks how amounts are shown and how they are split without losing a cent.
 */
import { expect, test } from 'vitest'
import { currency, splitCurrency } from './money'

test.each([
  [1234.5, 'R$ 1.234,50'],
  // Halves go away from nothing, on either side.
  [0.125, 'R$ 0,13'],
  [-0.125, '-R$ 0,13'],
  [-0.001, 'R$ 0,00'],
  ['rubbish', 'R$ 0,00'],
  [undefined, 'R$ 0,00'],
])('%j reads %s', (amount, text) => {
  expect(currency(amount).replace(/\s/, ' ')).toBe(text)
})

// 0.05 in 3 parts: 5 cents give 1 each, and the first two take the rest.
test.each([
  [10, 3, [3.34, 3.33, 3.33]],
  [0.05, 3, [0.02, 0.02, 0.01]],
  [5, 0, [5]],
])('%d in %d parts', (amount, parts, shares) => {
  expect(splitCurrency(amount, parts)).toEqual(shares)
})
