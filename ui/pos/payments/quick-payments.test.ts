import { expect, test } from 'vitest'
import type { PosPaymentMethod } from '../types'
import { quickPaymentMethods, usualMethod } from './quick-payments'

const method = (id: number, kind: string, change: Partial<PosPaymentMethod> = {}): PosPaymentMethod => ({
  ...{ id, kind, code: `${kind}_${id}`, name: kind, provider: 'manual' },
  ...change,
})
const methods = (changed: Partial<PosPaymentMethod> = {}) => [
  method(1, 'cash'),
  method(2, 'debit_card', { code: 'debit_manual', ...changed }),
  method(3, 'voucher'),
  method(4, 'credit'),
]
const ids = (list: readonly PosPaymentMethod[]) => quickPaymentMethods(list).map(({ id }) => id)

test('a way of paying whose button is switched off has none; another one of its kind may take its place', () => {
  expect(ids(methods())).toEqual([1, 2, 4])
  expect(ids(methods({ quickAccess: false }))).toEqual([1, 4])
  expect(ids([...methods({ quick_access: 0 }), method(5, 'debit_card')])).toEqual([1, 5, 4])
})

test('store credit is found without its button', () =>
  expect(usualMethod([method(4, 'credit', { quickAccess: false })], 'credit')?.id).toBe(4))
