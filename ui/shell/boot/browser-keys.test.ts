import { expect, test } from 'vitest'
import { isBrowsersOwn } from './browser-keys'

test.each([
  ['F5', true],
  ['Ctrl+F5', true],
  ['Ctrl+r', true],
  ['Ctrl+f', true],
  ['Alt+ArrowLeft', true],
  ['ArrowLeft', false],
  ['r', false],
  ['f', false],
  ['Ctrl+c', false],
  ['F11', false],
])('%s would be the browser’s: %s', (press, own) => {
  const names = press.split('+')
  const held = { ctrlKey: names.includes('Ctrl'), altKey: names.includes('Alt'), metaKey: false }
  expect(isBrowsersOwn({ key: names.at(-1)!, ...held })).toBe(own)
})
