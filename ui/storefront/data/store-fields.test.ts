import { expect, test } from 'vitest'
import { acceptedMethods } from './StorePaymentsPanel'
import { couponCode } from './StorePromotionsPanel'

test.each([
  [undefined, '["cash"]', ['cash']],
  [['pix'], '["cash"]', ['pix']],
  [undefined, 'dinheiro', []],
  [{ cash: 1 }, undefined, []],
])('of %j and %j these ways of paying are accepted: %j', (value, asText, accepted) =>
  expect(acceptedMethods(value, asText)).toEqual(accepted),
)

test('a coupon is typed in any way and stored in one', () => expect(couponCode('bem vindo-10!')).toBe('BEMVINDO-10'))
