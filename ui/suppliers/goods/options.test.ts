/*
 * Checks how goodsOptions turns product rows into choices and how meantBy narrows them when the
 * typed text is a barcode.
 */
import { expect, test } from 'vitest'
import { goodsOptions, meantBy } from './options'

test('each size in use is a place of its own, and the portions of one stock are none', () => {
  const sizes = [
    { id: 1, name: 'P', stock: 3, cost: 20, sku: 'CAM-P' },
    { id: 2, name: 'M', stock: 0, cost: 0 },
    { id: 3, name: 'G', active: 0 },
  ]
  // M has no sku and so takes CAM from the product, but its own stock of 0 stands and is not
  // replaced by the 3.
  const shirt = { id: 7, name: 'Camiseta', sku: 'CAM', stock: 3, cost: 19, variants: sizes }
  // Queijo carries the same sizes; the fraction flag alone makes it one row with variantId 0. G is
  // left out for its active of 0.
  const told = goodsOptions([shirt, { ...shirt, id: 8, name: 'Queijo', stock: 5, fraction_sale_enabled: 1 }]).map(
    ({ variantId, name, code, stock }) => [variantId, name, code, stock],
  )
  expect(told).toEqual([
    [1, 'Camiseta • P', 'CAM-P', 3],
    [2, 'Camiseta • M', 'CAM', 0],
    [0, 'Queijo', 'CAM', 5],
  ])
})

test("a size's barcode means that size; a name, and goods without a barcode, mean all that was found", () => {
  const sizes = [
    { id: 1, name: 'P', barcode: '7890000000017' },
    { id: 2, name: 'M', barcode: '7890000000024' },
  ]
  const found = goodsOptions([
    { id: 7, name: 'Camiseta', variants: sizes },
    { id: 8, name: 'Laço' },
  ])
  const meant = (typed: string) => meantBy(typed, found).map(({ name }) => name)
  expect(meant('7890000000024')).toEqual(['Camiseta • M'])
  expect(meant('camiseta')).toHaveLength(3)
  expect(meant('')).toHaveLength(3)
})
