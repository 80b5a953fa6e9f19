/*
 * Holds the text written in pieces against JSON.stringify, and checks that the work really pauses
 * between pieces and reads its rows late.
 */
import { expect, test } from 'vitest'
import { jsonInPieces } from './json-in-turns'

function written(value: unknown): string {
  // Steps run straight through here; the finished buffer is the generator's return value, not one
  // of its yields.
  const work = jsonInPieces(value)
  for (;;) {
    const step = work.next()
    if (step.done) return step.value.toString()
  }
}

const rows = Array.from({ length: 2350 }, (_, id) => ({ id, name: `Ação "${id}"`, none: null }))

test.each([
  ['a long list', { list: rows, after: 1 }],
  ['what is missing is left out', { none: undefined, empty: [], nothing: {}, some: [undefined, 1] }],
  ['a plain text', 'ação'],
  ['lists in lists', { deep: { list: rows, more: { list: rows } } }],
])('%s is written like JSON.stringify', (_, value) => {
  expect(written(value)).toBe(JSON.stringify(value))
})

test('long entries take a turn each, in a short list too', () => {
  // One entry of 70,000 characters already exceeds the 64,000 that end a piece, so forty must
  // pause forty times, although the list is shorter than a piece's hundred entries.
  const days = Array.from({ length: 40 }, (_, id) => ({ id, sales: 'x'.repeat(70_000) }))
  const work = jsonInPieces({ days })
  let turns = 0
  while (!work.next().done) turns++
  expect(turns).toBeGreaterThanOrEqual(days.length)
  expect(written({ days })).toBe(JSON.stringify({ days }))
})

test('rows are read only when their turn comes', () => {
  let read = 0
  function* pages() {
    for (let at = 0; at < rows.length; at += 500) {
      read++
      yield rows.slice(at, at + 500)
    }
    // An empty page at the end must not leave a stray comma.
    yield []
  }
  const work = jsonInPieces({ rows: pages, none: function* () {} })
  work.next()
  expect(read).toBeLessThan(5)
  // The function is called anew for this writing, so it starts again at the first page.
  expect(JSON.parse(written({ rows: pages, none: function* () {} }))).toEqual({ rows, none: [] })
})
