import { expect, test } from 'vitest'
import { phoneWhileTyped } from './phone'

test.each([
  ['5511987654321', '(11) 98765-4321'],
  ['1133334444', '(11) 3333-4444'],
  ['11 9876', '(11) 9876'],
  ['1', '1'],
  ['119876543219', '(11) 98765-4321'],
])('%s is written %s', (typed, written) => {
  expect(phoneWhileTyped(typed)).toBe(written)
})
