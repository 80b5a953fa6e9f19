/*
 * Opens a sale with 10 % on top and saves it unchanged: the price worked back from each stored
 * line must lead through the totals to the sum that was paid.
 */
import { expect, test } from 'vitest'
import { lineTotal } from '../pricing/totals'
import { editedSaleTotals, priceBeforeSurcharge } from './edited-sale'

const tenPercent = { surcharge_mode: 'percent', surcharge_value: 10, surcharge_percent: 10 }

test.each([
  ['a whole price', { quantity: 1, unit_price: 11, regular_price: 10 }, 10, 11],
  // 16,06 and 1,61 of the surcharge, on 350 g.
  ['a weighed one', { quantity: 0.35, unit_price: 50.48571429, regular_price: 45.9 }, 45.9, 17.67],
  ['a promotion', { quantity: 2, unit_price: 8.8, regular_price: 10, promotion_discount: 4 }, 8, 17.6],
  ['a price by hand', { quantity: 1, unit_price: 13.2, regular_price: 10 }, 12, 13.2],
])('opened and saved unchanged, a sale costs what it did: %s', (_, item, price, total) => {
  expect(priceBeforeSurcharge(tenPercent, item)).toBe(price)
  expect(editedSaleTotals(tenPercent, lineTotal(price, item.quantity)).total).toBe(total)
})

test('without a surcharge a line costs what it says, whatever was rounded beside it', () => {
  // The noted price, 18 less 6.82 / 0.498, comes to 4.31 and would pass as near enough; a factor
  // of 1 returns the stored 4.30 before the two are compared.
  const weighed = { quantity: 0.498, unit_price: 4.3, regular_price: 18, promotion_discount: 6.82 }
  expect(priceBeforeSurcharge({}, weighed)).toBe(4.3)
})
