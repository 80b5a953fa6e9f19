/*
 * Tests how typed quantities and quantity prefixes are read, and which units can be converted into
 * each other.
 */
import { expect, test } from 'vitest'
import { areUnitsCompatible, parseQuantityPrefix, parseQuantityWithUnit } from './units'

// "1.234,5" fails because a figure may have one decimal sign and no thousands separator.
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

// A count out of range still comes back, marked as not valid; null means that the text has no
// prefix.
test.each([
  ['3x7891000', { quantity: 3, code: '7891000', valid: true }],
  ['12 * 45', { quantity: 12, code: '45', valid: true }],
  ['0x45', { quantity: 0, code: '45', valid: false }],
  ['100000x45', { quantity: 100_000, code: '45', valid: false }],
  ['7891000', null],
])('the typed code "%s" is %j', (text, parsed) => {
  expect(parseQuantityPrefix(text)).toEqual(parsed)
})

test('only measures of one kind turn into each other', () => {
  expect(areUnitsCompatible('KG', 'G')).toBe(true)
  expect(areUnitsCompatible('KG', 'L')).toBe(false)
  expect(areUnitsCompatible('UN', 'PC')).toBe(false)
})
