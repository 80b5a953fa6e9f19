/*
 * Holds quantityBack to telling a typed 0 from nothing typed, and to ignoring what was typed when
 * the product is unavailable.
 */
import { expect, test } from 'vitest'
import { quantityBack, type Returnable } from './use-quick-return'

test('a typed zero is not everything', () => {
  const crates = { quantity_remaining: 6, product_unavailable: 0 } as Returnable
  expect([quantityBack(crates), quantityBack(crates, 2), quantityBack(crates, 0)]).toEqual([6, 2, 0])
  expect(quantityBack({ ...crates, product_unavailable: 1 }, 2)).toBe(6)
})
