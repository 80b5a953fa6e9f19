import { expect, test } from 'vitest'
import { answerBytes, hasLongList } from './long-answer'

const rows = Array.from({ length: 2500 }, (_, id) => ({ id, name: `Ação "${id}"`, none: undefined, day: new Date(id) }))
const mixed = [...rows, undefined, null, 'x'.repeat(70_000), () => {}]

test.each([
  ['a list', mixed],
  ['a record that holds one', { none: undefined, call() {}, rows: mixed, total: 3, more: { rows } }],
])('%s of thousands of rows crosses like any other answer', (_, value) => {
  expect(hasLongList(value)).toBe(true)
  expect(answerBytes(value).toString()).toBe(JSON.stringify(value))
})

test('whoever writes itself, and what is short, is left alone', () => {
  expect([{ rows, toJSON: () => 1 }, [1], { rows: [1] }, null, 'text'].some(hasLongList)).toBe(false)
})
