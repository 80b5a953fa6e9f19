/*
 * Checks the stock balance on a small shop whose products each bring one special case, through
 * different groupings, filters and the totals, and that it is refused to an operator without the
 * right.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import type { BalanceRequest } from './balance'

let shop: Shop
afterEach(() => shop.close())

test('the stock and its worth, in groups that never mix units', async () => {
  shop = await openShop({ login: ritaPin })
  stockProduct({ name: 'Queijo', category: 'Frios', unit: ' kg', stock: 2.5, cost: 20, price: 40 })
  // The stock equals its minimum, which already counts as low.
  stockProduct({ name: 'Iogurte 10', category: 'Frios', stock: 10, cost: 2, price: 3, min_stock: 10 })
  stockProduct({ name: 'Iogurte 2', category: ' ', stock: -4, cost: 2, price: 3 })
  // A service has no stock to balance and appears in none of the rows below, whatever its number
  // says.
  stockProduct({ name: 'Frete', product_type: 'service', stock: 9 })
  const shirt = stockProduct({ name: 'Camisa', category: 'Roupas', stock: 5, cost: 20, price: 50 })
  const size = (name: string, stock: number, price: number) =>
    stockVariant({ product_id: shirt, name, stock, price, cost: 0, attributes_json: JSON.stringify({ size: name }) })
  // The sizes have a cost of 0 and are valued at the shirt's 20.
  size('P', 2, 50)
  size('M', 3, 60)

  const rows = async (request: BalanceRequest = {}) =>
    (await shop.invoke('reports:inventory-balance', request)).rows.map(row => [
      row.product_name,
      row.unit,
      row.stock,
      row.cost_value,
      row.stock_status,
    ])
  // Numbers within names are compared as numbers, so 2 comes before 10. The negative stock is
  // worth 0, not -8.
  expect(await rows()).toEqual([
    ['Camisa', 'UN', 5, 100, 'Normal'],
    ['Iogurte 2', 'UN', -4, 0, 'Estoque negativo'],
    ['Iogurte 10', 'UN', 10, 20, 'Estoque baixo'],
    ['Queijo', 'KG', 2.5, 50, 'Normal'],
  ])
  // The blank category gets a name of its own, and Frios gives two rows, as pieces and kilos stay
  // apart.
  expect(await rows({ groupBy: 'category', sortBy: 'attention' })).toEqual([
    ['Sem categoria', 'UN', -4, 0, 'Estoque negativo'],
    ['Frios', 'UN', 10, 20, 'Atenção'],
    ['Frios', 'KG', 2.5, 50, 'Normal'],
    ['Roupas', 'UN', 5, 100, 'Normal'],
  ])
  // Three pieces of M at the product's cost of 20 make 60.
  expect(await rows({ groupBy: 'size', sizes: ['M'] })).toEqual([['M', 'UN', 3, 60, 'Normal']])
  expect(await rows({ categories: ['Sem categoria'], search: 'IOGÚRTE' })).toHaveLength(1)
  expect(await rows({ categories: ['FRIOS'] })).toHaveLength(2)
  expect(await rows({ unit: 'KG' })).toHaveLength(1)
  // The -4 lowers the pieces, 5 + 10 - 4 = 11, but not the worth: 100 + 20 + 50 = 170. It is also
  // one of the two that are low, being under its minimum.
  expect((await shop.invoke('reports:inventory-balance')).totals).toEqual({
    products: 4,
    cost_value: 170,
    sale_value: 380,
    gross_gain: 210,
    low_stock: 2,
    negative_stock: 1,
    zero_stock: 0,
    units: [
      { unit: 'KG', stock: 2.5 },
      { unit: 'UN', stock: 11 },
    ],
  })

  shop.login(julianaPin)
  await expect(rows()).rejects.toThrow('Somente administrador ou gerente pode abrir o balanço de estoque.')
})
