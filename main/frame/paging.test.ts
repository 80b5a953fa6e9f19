/*
 * Checks how page requests are brought within a list of 45 rows, and what an empty list reports.
 */
import { expect, test } from 'vitest'
import { onePage } from './paging'

const rows = Array.from({ length: 45 }, (_, at) => at + 1)
const ask = (request: { page?: unknown; pageSize?: unknown }) =>
  onePage(rows.length, request, (limit, offset) => rows.slice(offset, offset + limit))

// Page 9 falls back to the last, from row 41. A size of 5 is raised to 10, making five pages; 5000
// is cut to 100, so one page holds everything.
test.each([
  { request: {}, first: 1, page: 1, pages: 3, from: 1, to: 20 },
  { request: { page: 9 }, first: 41, page: 3, pages: 3, from: 41, to: 45 },
  { request: { page: '2', pageSize: 5 }, first: 11, page: 2, pages: 5, from: 11, to: 20 },
  { request: { page: -1, pageSize: 5000 }, first: 1, page: 1, pages: 1, from: 1, to: 45 },
])('$request is page $page of $pages', ({ request, first, ...place }) => {
  const answer = ask(request)
  expect(answer.rows[0]).toBe(first)
  expect(answer).toMatchObject(place)
})

test('an empty list has one page without a place', () => {
  expect(onePage(0, { page: 3 }, () => [])).toMatchObject({ page: 1, pages: 1, from: 0, to: 0 })
})
