import { expect, test } from 'vitest'
import { offersOf, type Pick, withPicks } from './picks'

const screen = {
  id: 7,
  name: 'Tela',
  unit: 'PÇ',
  price: 90,
  effective_price: 80,
  cost: 40,
  stock: 9,
  sku: 'T7',
  variants: [
    { id: 1, name: 'Preta', stock: 2, price: 95, cost: null, sku: null },
    { id: 2, name: 'Branca', stock: 0, active: 0 },
  ],
}
const [black] = offersOf(screen)
const cable = offersOf({ id: 8, name: 'Cabo', product_type: 'meter', price: 5, stock: 30 })[0]!
const pick = (offer: Pick | typeof cable, quantity: string): Pick => ({ ...offer, quantity })

test('a product in colours is offered by them, at their own price, and by none that is gone', () => {
  expect(offersOf(screen)).toMatchObject([
    { key: '7:1', variantName: 'Preta', price: 95, cost: 40, stock: 2, code: 'T7', divisible: false },
  ])
  expect(offersOf({ ...screen, variants: [] })).toMatchObject([{ key: '7:0', variantId: null, price: 80, stock: 9 }])
})

test('what is on the order already becomes more, another colour is another item', () => {
  const items = withPicks([], [pick(black!, '2'), pick(cable, '1,5')])
  expect(items).toMatchObject([
    { description: 'Tela • Preta', itemType: 'part', quantity: 2, unitPrice: 95 },
    { description: 'Cabo', quantity: 1.5, unit: 'M' },
  ])
  const more = withPicks(items, [pick(cable, '2'), pick({ ...black!, variantId: 3, key: '7:3' }, '1')])
  expect(more.map(({ quantity }) => quantity)).toEqual([2, 3.5, 1])
})

test.each(['', '0', '-2', '1,5', 'x', '1e999'])('a quantity of "%s" pieces adds nothing', quantity => {
  expect(() => withPicks([], [pick(cable, '1'), pick(black!, quantity)])).toThrow('Confira as quantidades.')
})
