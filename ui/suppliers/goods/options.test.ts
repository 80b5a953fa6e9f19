import { expect, test } from 'vitest'
import { goodsOptions } from './options'

test('each size in use is a place of its own, and the portions of one stock are none', () => {
  const sizes = [
    { id: 1, name: 'P', stock: 3, cost: 20, sku: 'CAM-P' },
    { id: 2, name: 'M', stock: 0, cost: 0 },
    { id: 3, name: 'G', active: 0 },
  ]
  const shirt = { id: 7, name: 'Camiseta', sku: 'CAM', stock: 3, cost: 19, variants: sizes }
  const told = goodsOptions([shirt, { ...shirt, id: 8, name: 'Queijo', stock: 5, fraction_sale_enabled: 1 }]).map(
    ({ variantId, name, code, stock }) => [variantId, name, code, stock],
  )
  expect(told).toEqual([
    [1, 'Camiseta • P', 'CAM-P', 3],
    [2, 'Camiseta • M', 'CAM', 0],
    [0, 'Queijo', 'CAM', 5],
  ])
})
