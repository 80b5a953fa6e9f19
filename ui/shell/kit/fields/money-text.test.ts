import { expect, test } from 'vitest'
import { moneyText, parseMoneyInput } from './money-text'

test.each<[string, number | null, number?, number?]>([
  ['12,5', 12.5],
  ['1.250,75', 1250.75],
  ['1,250.75', 1250.75],
  ['1.250', 1.25],
  ['2.500.000', 2_500_000],
  ['9,8,7', 98.7],
  ['R$ 10,00', 10],
  [',5', 0.5],
  ['10.', 10],
  ['1,005', 1.01],
  ['1,00555', 1.0056, 0, 4],
  ['-5', 0],
  ['-5', -5, -1000],
  ['0', 0.01, 0.01],
  ['-,', null],
  ['abc', null],
])('reads %s as %s', (text, amount, min, decimals) => {
  expect(parseMoneyInput(text, min, decimals)).toBe(amount)
})

test('writes an amount with its dots, and without them while it is typed', () => {
  expect(moneyText(1250.5)).toBe('1.250,50')
  expect(moneyText(1250.1234, 4, false)).toBe('1250,1234')
  expect(moneyText(undefined)).toBe('0,00')
})
