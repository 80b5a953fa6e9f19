/*
 * Pins down the rounding and limits of the copies taken from stock, and the count of free places
 * on the last sheet.
 */
import { expect, test } from 'vitest'
import { copiesFromStock, placesLeft } from './lines'

test('a label for each whole piece on the shelf', () => {
  const stock = { half: 2.7, sold: -1, many: 5000 }
  expect(copiesFromStock(Object.entries(stock).map(([id, stock]) => ({ id, stock })))).toEqual({
    half: '2',
    sold: '0',
    many: '1000',
  })
})

// On 65 places, 62 used plus 3 fills the sheet, while 63 plus 3 puts one label on the next.
test.each([
  ['ends with the sheet', 3, 63, 0],
  ['goes on with the next sheet', 3, 64, 64],
])('a batch that %s', (_, labels, startPosition, left) => {
  expect(placesLeft(labels, { startPosition, columns: 5, rows: 13 })).toBe(left)
})
