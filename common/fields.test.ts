/*
 * Pins numberOf: the last mark begins the decimals, so "1.250" is 1.25; unreadable text gives 0.
 */
import { expect, test } from 'vitest'
import { numberOf } from './fields'

test.each([
  ['1.234,56', 1234.56],
  ['1,234.56', 1234.56],
  [' 2,5 ', 2.5],
  ['1.250', 1.25],
  ['-3', -3],
  ['', 0],
  ['dois', 0],
  [null, 0],
  [7, 7],
])('the number of the field %j is %d', (value, number) => {
  expect(numberOf(value)).toBe(number)
})
