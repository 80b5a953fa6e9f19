import { expect, test } from 'vitest'
import { petChoices } from './pet-lines'

const bath = 7
const food = 9
const rex = { lineKey: 'a', productId: bath, petId: '1' }
const luna = { lineKey: 'b', productId: bath, petId: '2' }

test.each([
  {
    what: 'each line has its own',
    lines: [
      ['a', bath],
      ['b', bath],
    ],
    items: [rex, luna],
    pets: ['1', '2'],
  },
  { what: 'a line that was removed takes its choice along', lines: [['b', bath]], items: [rex, luna], pets: ['2'] },
  {
    what: 'a new line has none',
    lines: [
      ['b', bath],
      ['c', bath],
    ],
    items: [rex, luna],
    pets: ['2', undefined],
  },
  {
    what: 'without keys the place counts, unless it names other goods',
    lines: [
      ['', food],
      ['', bath],
    ],
    items: [
      { productId: bath, petId: '1' },
      { productId: food, petId: '2' },
    ],
    pets: ['2', '1'],
  },
  {
    what: 'one choice is for one line',
    lines: [
      ['', bath],
      ['', bath],
    ],
    items: [{ petId: '1' }],
    pets: ['1', undefined],
  },
])('$what', ({ lines, items, pets }) => {
  const cart = lines.map(([line_key, id]) => ({ line_key, id }))
  expect(petChoices(cart, { items }).map(choice => choice?.petId)).toEqual(pets)
})
