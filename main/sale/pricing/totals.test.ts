/*
 * Checks that discountOf takes a payment method's percentage from what is left to pay.
 */
import { expect, test } from 'vitest'
import { discountOf } from './totals'

const cash = { discount_percent: 10 }

test.each([
  ['on what the customer pays', {}, 0, 16],
  ['after a discount by hand', {}, 20, 34],
  ['not on a bath that a plan pays', { Pet: [60, 0] }, 0, 70],
])('a way of paying gives its discount %s', (_, partDiscounts, manualDiscount, discount) => {
  const source = { documentDiscount: 0, wholeBill: false, method: cash, partDiscounts, paidBefore: 0 }
  // The 999 asked is more than allowed, so the cap shows: 16, 20 + 14 and 60 + 10.
  const payload = { items: [], payments: [], manualDiscount, discount: 999 }
  expect(discountOf(payload, 160, source)).toEqual({ manual: manualDiscount, discount })
})
