/*
 * Pins the two values the reports work out themselves: the class a part gets from its place, and
 * the margin that stands in when none was typed.
 */
import { expect, test } from 'vitest'
import { abcClass, marginOf } from './views'

test('the first fifth of what sells is A, up to the half is B, and what brought nothing has no turnover', () => {
  // Ten rows put the bounds at places 2 and 5.
  const classes = Array.from({ length: 10 }, (_, place) => abcClass(50, { place, total: 10 }))
  expect(classes.join('')).toBe('AABBBCCCCC')
  expect(abcClass(0, { place: 0, total: 10 })).toBe('Sem giro')
})

test('a margin that nobody typed is worked out', () => {
  const part = { price: 50, cost: 30, margin_percent: 0 } as Parameters<typeof marginOf>[0]
  expect([marginOf(part), marginOf({ ...part, margin_percent: 25 }), marginOf({ ...part, price: 0 })]).toEqual([
    40, 25, 0,
  ])
})
