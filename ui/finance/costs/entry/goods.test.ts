import { expect, test } from 'vitest'
import { goodsOf, type LostGoods, sizesOf, stockValue, withGoods } from './goods'

const milk = { id: 7, name: 'Leite', stock: 3, unit: 'UN', cost: 3.333 }

test('the same goods once more are more of them, up to what the shop has', () => {
  const two = withGoods([], goodsOf(milk, undefined, 2))
  const three = withGoods(two, goodsOf(milk, undefined, 1))
  expect(three).toMatchObject([{ productId: 7, variantId: null, quantity: 3 }])
  expect(stockValue(two)).toBe(6.67)
  expect(() => withGoods(three, goodsOf(milk, undefined, 0.5))).toThrow('Estoque insuficiente. Disponível: 3 UN.')
  expect(() => withGoods([], goodsOf(milk, undefined, 0))).toThrow('Informe uma quantidade válida.')
})

test('each size is lost by itself, with its own stock and cost', () => {
  const variants = [
    { id: 1, name: 'M', stock: 2, cost: 25, active: 1 },
    { id: 2, name: 'G', stock: 5, cost: 0, active: 1 },
    { id: 3, name: 'P', stock: 9, active: 0 },
  ]
  const shirt = { id: 8, name: 'Camisa', stock: 7, cost: 20, variants }
  const sizes = sizesOf(shirt)
  expect(sizes.map(({ name }) => name)).toEqual(['M', 'G'])
  expect(sizesOf({ ...shirt, fraction_sale_enabled: 1 })).toEqual([])
  const lost = sizes.reduce<LostGoods[]>((listed, size) => withGoods(listed, goodsOf(shirt, size, 1)), [])
  expect(lost.map(({ name, stock, cost }) => [name, stock, cost])).toEqual([
    ['Camisa • M', 2, 25],
    ['Camisa • G', 5, 20],
  ])
})
