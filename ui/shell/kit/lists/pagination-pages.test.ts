import { expect, test } from 'vitest'
import { paginationPages } from './pagination-pages'

test.each([
  [1, 20, '1 2 3 4 … 20'],
  [4, 20, '1 … 3 4 5 … 20'],
  [10, 20, '1 … 9 10 11 … 20'],
  [20, 20, '1 … 17 18 19 20'],
  [4, 8, '1 … 3 4 5 … 8'],
  [4, 7, '1 2 3 4 5 6 7'],
  [99, 8, '1 … 5 6 7 8'],
  [0, 0, '1'],
])('page %i of %i shows %s', (page, pages, shown) => {
  expect(paginationPages(page, pages).join(' ')).toBe(shown)
})
