import { expect, test } from 'vitest'
import { parseQuantityWithUnit } from './units'

// Zero, a word outside the alias list and a second separator each give null; a bare number falls
// back to UN.
test.each([
  ['1,5 kg', { quantity: 1.5, unit: 'KG' }],
  ['300ml', { quantity: 300, unit: 'ML' }],
  ['12', { quantity: 12, unit: 'UN' }],
  ['0', null],
  ['2 caixas', null],
  ['1.234,5', null],
])('the typed quantity "%s" is %j', (text, quantity) => {
  expect(parseQuantityWithUnit(text)).toEqual(quantity)
})
