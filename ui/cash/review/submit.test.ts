/*
 * Checks that each of three causes is enough to make a review divergent: the cash, another way of
 * paying, or the person's choice.
 */
import { expect, test } from 'vitest'
import { reviewOf } from './submit'

test.each([
  ['everything agrees', 100, {}, 'reviewed'],
  ['a cent is missing', 99.99, {}, 'divergent'],
  ['another way of paying differs', 100, { methodDivergence: '1' }, 'divergent'],
  ['the person objects', 100, { status: 'divergent' }, 'divergent'],
])('when %s', (_, real, change, status) => {
  const values = new FormData()
  // The defaults describe full agreement, and each case overrides at most one field, so its result
  // has a single cause.
  const fields = { methodDivergence: '0', status: 'reviewed', ...change }
  for (const [field, value] of Object.entries(fields)) values.set(field, value)
  expect(reviewOf(values, real, 100).status).toBe(status)
})
