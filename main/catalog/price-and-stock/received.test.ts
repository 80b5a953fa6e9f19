/*
 * Checks how a price that comes from the cloud alone is spread over the loose unit and the box of
 * a product sold both ways.
 */
import { expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import { pricesAsMeant } from './received'

/**
 * Twelve units at 5 make 60, so that box followed and becomes 12 × 6 = 72.
 */
const juice = { fraction_sale_enabled: 1, package_quantity: 12, sale_unit_price: 5 }

test.each<[string, Fields, Fields]>([
  ['takes boxes along that followed it', { sale_package_price: 60 }, { price: 6, sale_package_price: 72 }],
  ['leaves boxes with a price of their own', { sale_package_price: 48 }, { price: 6, sale_package_price: 48 }],
])('a price that was changed in the panel alone %s', (_, box, expected) => {
  const received = { ...juice, ...box, price: 6 }
  expect(pricesAsMeant(received, { price: 5, isNews: true })).toMatchObject({ ...expected, sale_unit_price: 6 })
  // Told once more, the box would fall back to what the panel still has.
  expect(pricesAsMeant(received, { price: 6, isNews: false }).sale_package_price).toBeUndefined()
})
