/*
 * Tests that a surcharge is replaced, not stacked, and can be taken off again.
 */
import { expect, test } from 'vitest'
import { applyProductSurcharge, removeProductSurcharge, type SurchargedRow } from './surcharge'

test('a new percentage starts from the price without surcharge, and none gives it back', () => {
  const row: SurchargedRow = { price: 10, pos_surcharge_enabled: 1, pos_surcharge_percent: 10 }
  const first = applyProductSurcharge(row)
  expect(first.price).toBe(11)
  // 20% is counted from the remembered 10, giving 12; counted from 11 it would give 13.2.
  const second = applyProductSurcharge({ ...first, pos_surcharge_percent: 20 })
  expect(second).toMatchObject({ price: 12, effective_price: 12, surcharge_base_unit_price: 10 })
  // 1500 is above the limit of 1000, so the surcharge falls away.
  expect(applyProductSurcharge({ ...second, pos_surcharge_percent: 1500 }).price).toBe(10)
  expect(removeProductSurcharge(second)).toMatchObject({ price: 10, product_surcharge_applied: false })
})
