/*
 * Checks which goods a product is split into, how quantities are stepped and capped, and when a
 * list is refused. The two products stand for the two cases in usableGoods: one sold in portions
 * and one with plain sizes.
 */
import { expect, test } from 'vitest'
import { obstacleOf, stepped, type UsedLine, usableGoods, withOneMore } from './goods'

/**
 * The glass has no cost of its own, so it is derived from the litre: 0.3 of 10 gives the 3
 * expected below.
 */
const beer = {
  id: 1,
  name: 'Chope',
  unit: 'L',
  stock: 30,
  cost: 10,
  fraction_sale_enabled: 1,
  package_quantity: 30,
  package_unit: 'L',
  sale_package_unit: 'BARRIL',
  variants: [{ id: 7, name: 'Copo 300 ml', stock: 100, cost: 0, active: 1, barcode: '789' }],
}
/**
 * Size G is inactive and drops out. The shirt itself isn't offered either, since it has sizes and
 * isn't sold in portions.
 */
const shirt = {
  id: 2,
  name: 'Camisa',
  unit: 'UN',
  stock: 5,
  cost: 20,
  variants: [
    { id: 8, name: 'M', stock: 2, cost: 25, active: 1 },
    { id: 9, name: 'G', stock: 3, active: 0 },
  ],
}

test('a product is used up in its sizes, and a barrel by the glass or by the litre', () => {
  const offered = [beer, shirt].flatMap(usableGoods)
  expect(offered.map(({ variantId, unit, stock, cost }) => [variantId, unit, stock, cost])).toEqual([
    [0, 'L', 30, 10],
    [7, 'UN', 100, 3],
    [8, 'UN', 2, 25],
  ])
  expect(offered[1]!.codes).toEqual(['789'])
})

// The stock caps last, even below one step: with 0.4 in stock, a press on minus gives max(1, 0) =
// 1 and then min(0.4, 1) = 0.4.
test('a quantity stays between one step and what there is', () => {
  const [litre] = usableGoods(beer)
  const line = (change: Partial<UsedLine>): UsedLine => ({ ...litre!, unit: 'KG', stock: 0.5, quantity: 1, ...change })
  const steps: [Partial<UsedLine>, 1 | -1, number][] = [
    [{ quantity: 0.499 }, 1, 0.5],
    [{ quantity: 0.5 }, 1, 0.5],
    [{ quantity: 0.001 }, -1, 0.001],
    [{ unit: 'UN', stock: 3, quantity: 1 }, -1, 1],
    [{ unit: 'UN', stock: 0.4, quantity: 1 }, -1, 0.4],
  ]
  for (const [change, direction, quantity] of steps) expect(stepped(line(change), direction)).toBe(quantity)

  // A new line starts at 1 whatever the stock, so 1 of 0.4 is refused; adding it again steps it
  // and caps it at 0.4, which passes.
  const [less] = withOneMore([], { ...litre!, unit: 'UN', stock: 0.4 })
  expect(obstacleOf([less!])).toBe('Confira a quantidade de Chope. Use até 0,4 UN.')
  expect(obstacleOf(withOneMore([less!], less!))).toBe('')
  expect(obstacleOf([])).toBe('Adicione pelo menos um produto.')
})
