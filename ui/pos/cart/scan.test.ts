import { expect, test } from 'vitest'
import { readQuantityPrefix } from './scan'

test.each([
  ['3*789', 3, '789', true],
  ['3 X 789', 3, '789', true],
  ['3x', 3, '', true],
  ['0*123', 0, '123', false],
  ['100000*123', 100_000, '123', false],
])('%s is a quantity and a code', (text, quantity, code, valid) => {
  expect(readQuantityPrefix(text)).toEqual({ quantity, code, valid })
})
