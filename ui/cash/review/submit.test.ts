import { expect, test } from 'vitest'
import { reviewOf } from './submit'

test.each([
  ['everything agrees', {}, 'reviewed'],
  ['a cent is missing', { correctedCashAmount: '99.99' }, 'divergent'],
  ['another way of paying differs', { methodDivergence: '1' }, 'divergent'],
  ['the person objects', { status: 'divergent' }, 'divergent'],
])('when %s', (_, change, status) => {
  const values = new FormData()
  const fields = { correctedCashAmount: '100', methodDivergence: '0', status: 'reviewed', ...change }
  for (const [field, value] of Object.entries(fields)) values.set(field, value)
  expect(reviewOf(values, 100).status).toBe(status)
})
