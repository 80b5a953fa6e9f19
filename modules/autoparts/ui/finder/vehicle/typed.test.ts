import { expect, test } from 'vitest'
import { typedPlate, withYear } from './typed'

test('a plate is known however it is typed; a model with its year is none', () => {
  expect(['rst-4e27', 'RST 4E27', 'uno2012', 'uno-2012', 'uno 2012', 'pop 110i', 'rst4e2'].map(typedPlate)).toEqual([
    'RST4E27',
    'RST4E27',
    'UNO2012',
    'UNO2012',
    '',
    '',
    '',
  ])
})

test.each([
  ['brisa2', 'brisa 2'],
  ['brisa s', 'brisa s'],
  ['bris', 'bris'],
])('a year that is asked for stands apart from its model: %s', (next, text) => {
  expect(withYear('brisa', next)).toBe(text)
})
