/*
 * Checks that only fields whose text differs from the shown one come back, as trimmed text or as
 * numbers, with null for an emptied figure.
 */
import { expect, test } from 'vitest'
import { quickChanges, quickFields } from './quick-changes'

test('whoever corrects a name counts nothing', () => {
  const shown = quickFields({ name: 'Suco', barcode: null, regular_price: 5, price: 4, cost: 2.125, stock: 10 })
  const typed = (values: Record<string, string>) => {
    const form = new FormData()
    // Starts from all shown values, as an untouched form would send them.
    for (const [field, value] of Object.entries({ ...shown, ...values })) form.set(field, value)
    return quickChanges(shown, form)
  }
  expect(typed({ name: 'Suco de uva ' })).toEqual({ name: 'Suco de uva' })
  expect(typed({ barcode: '7890000000017', price: '5,50', stock: '' })).toEqual({
    barcode: '7890000000017',
    price: 5.5,
    stock: null,
  })
})
