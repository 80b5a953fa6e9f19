/*
 * Pins the splitting, trimming and dropping of empty pieces, and that unclosed JSON is split as
 * typed text.
 */
import { expect, test } from 'vitest'
import { parseListValue } from './list-value'

test.each([
  ['P; M|G,\n GG ,, ', ['P', 'M', 'G', 'GG']],
  ['[1, 2]', ['1', '2']],
  ['[a, b', ['[a', 'b']],
  [
    [1, 'b'],
    ['1', 'b'],
  ],
  ['  ', []],
  [12, []],
  [null, []],
])('%j is the list %j', (value, list) => {
  expect(parseListValue(value)).toEqual(list)
})
