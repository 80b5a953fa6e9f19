import { expect, test } from 'vitest'
import { currency } from './money'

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
