import { expect, test } from 'vitest'
import type { Fields } from '../../../../common/fields'
import { countedInContent } from './content'

const piece: Fields = {
  unit: 'UN',
  package_quantity: 1,
  package_unit: 'UN',
  price: 4,
  cost: 2,
  stock: 36,
  min_stock: 12,
}
const dozen: Fields = { ...piece, unit: 'CX', package_quantity: 12, price: 48, cost: 24, stock: 3, min_stock: 1 }

test.each<[string, Fields, { quantity: number; unit: string; stock: number; cost: number }, Fields]>([
  [
    'pieces in boxes of 12',
    piece,
    { quantity: 12, unit: 'UN', stock: 3, cost: 24 },
    { unit: 'CX', price: 48, min_stock: 1 },
  ],
  ['and back', dozen, { quantity: 1, unit: 'UN', stock: 36, cost: 2 }, { unit: 'UN', price: 4, min_stock: 12 }],
  [
    'closed boxes with a price of their own',
    { ...piece, fraction_sale_enabled: 1, package_quantity: 12, sale_package_price: 45 },
    { quantity: 12, unit: 'UN', stock: 3, cost: 24 },
    { unit: 'CX', price: 45, min_stock: 1 },
  ],
  [
    'bottles that are found to hold 750 ml, and not a litre,',
    { ...piece, package_unit: 'L', price: 40, cost: 20 },
    { quantity: 750, unit: 'ML', stock: 36, cost: 20 },
    { price: 40, cost: 20, min_stock: 12 },
  ],
  [
    'boxes that are found to hold ten, and not twelve,',
    dozen,
    { quantity: 10, unit: 'UN', stock: 3, cost: 24 },
    { unit: 'CX', price: 48, cost: 24, min_stock: 1 },
  ],
  ['a bottle that holds 980 ml', piece, { quantity: 980, unit: 'ML', stock: 36, cost: 2 }, { price: 4, min_stock: 12 }],
])('%s cost what they hold', (_, product, content, expected) => {
  expect(countedInContent(product, content)).toMatchObject(expected)
})
