/*
 * Pins down which field of an account record names the business module, whatever its spelling. The
 * account's own field wins over the top level, and an unknown name such as "bakery" gives way to
 * the next usable one.
 */
import { expect, test } from 'vitest'
import { accountSub, businessModuleOf } from './business-module'

test.each([
  [{ account: { business_module: 'Pet Shop' }, businessModule: 'gas' }, 'petshop'],
  [{ subscription: { businessModule: 'VESTUÁRIO' } }, 'fashion'],
  [{ status: 'active', businessModule: 'deposito_gas' }, 'gas'],
  [{ account: { businessModule: 'bakery' }, businessVertical: 'delivery' }, 'delivery'],
  [{ selected_operation: 'unknown' }, ''],
  [null, ''],
])('%j is the module "%s"', (record, code) => {
  expect(businessModuleOf(record)).toBe(code)
})

test('a status in one word is not taken for the subscription', () => {
  expect(accountSub({ status: 'active' })).toEqual({})
  // A null account is passed over, and a status counts only when it is an object.
  expect(accountSub({ account: null, status: { plan: 'pro' } })).toEqual({ plan: 'pro' })
})
