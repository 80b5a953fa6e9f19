/*
 * Long texts read in turns must give back the value they were written from, and cut ones must
 * fail.
 */
import { expect, test } from 'vitest'
import { parseLongJson } from './long-json'

/**
 * Brackets, escaped quotes and a final backslash inside texts would upset the depth count if the
 * scan took them for structure.
 */
const people = Array.from({ length: 9000 }, (_, id) => ({
  id,
  name: `Ana "${id}" \\`,
  tags: ['[', ']', { deep: [1, '}'] }],
  notes: id % 7 ? null : 'ção, 😀 {',
}))

test.each([
  ['long lists between short ones', { ok: true, master: { first: [], people, rest: [[1], [2]], more: people, x: {} } }],
  ['one list alone', people],
  ['a short record', { a: [1, 2], b: 'ç' }],
  ['lists in a list', [people, people]],
])('reads %s as it was written', async (_, value) => {
  expect(await parseLongJson(Buffer.from(JSON.stringify(value)))).toEqual(value)
})

test('half an answer is none', async () => {
  const text = Buffer.from(JSON.stringify({ people }))
  for (const share of [0.3, 0.999999])
    await expect(parseLongJson(text.subarray(0, text.length * share))).rejects.toThrow()
})
