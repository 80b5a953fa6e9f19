import { expect, test } from 'vitest'
import { cleanNumberText, readNumber } from './number-text'

test.each([
  ['1,2,3', '1,23'],
  ['007', '7'],
  ['-05', '-5'],
  ['0,5', '0,5'],
  ['12 un', '12'],
  ['1.250,75', '1250,75'],
  ['1.250', '1.250'],
])('keeps of %s: %s', (typed, text) => {
  expect(cleanNumberText(typed)).toBe(text)
})

test.each([
  ['1,2345', {}, 1.235],
  ['150', { max: 100 }, 100],
  ['-3', { min: 0 }, 0],
  ['-3', {}, -3],
  ['2,5', { decimals: 0 }, 3],
  ['-', {}, null],
  ['', {}, null],
  ['1-2', {}, null],
])('reads %s as a number', (text, rules, number) => {
  expect(readNumber(text, rules)).toBe(number)
})
