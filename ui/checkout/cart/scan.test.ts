import { expect, test } from 'vitest'
import { codeOfScan, readQuantityPrefix } from './scan'

test.each([
  ['3*789', 3, '789', true],
  ['3 X 789', 3, '789', true],
  ['3x', 3, '', true],
  ['0*123', 0, '123', false],
  ['100000*123', 100_000, '123', false],
])('%s is a quantity and a code', (text, quantity, code, valid) => {
  expect(readQuantityPrefix(text)).toEqual({ quantity, code, valid })
})

test.each([
  ['nothing was there', '7891234', '7891234', 7, '7891234'],
  ['half a word was left', 'arr7891234', 'arr7891234', 7, '7891234'],
  ['a quantity was typed first', '3*7891234', '7891234', 7, '3*7891234'],
  ['a person typed it', 'arroz 5 kg', '5kg', 1, 'arroz 5 kg'],
  ['the focus came while it was read', '91234', '7891234', 7, '7891234'],
  ['the focus was elsewhere', '', '7891234', 7, '7891234'],
])('reads the right code when %s', (_, field, typed, burst, code) => {
  expect(codeOfScan(field, typed, burst)).toBe(code)
})
