/*
 * Shows when stock limits an order. A product that starts at 0 and was never counted can be
 * promised and sold below zero, while one whose stock was typed, taken in or replenished binds
 * orders and till alike. Every test begins with a fresh depot and a pizza at 0, which the helpers
 * below order, look up in the books and search among the offered products.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { receiveProduct } from '../../../../main/catalog/price-and-stock/received'
import { stockProduct, stockVariant } from '../../../../main/sale/sale-fixtures'
import { reader } from '../../../../main/sales-history/cancel/cancel-fixtures'
import { julianaPin, ritaPin, type Shop } from '../../../../tests/shop'
import { type Depot, openDepot, sell } from '../delivery-fixtures'
import type { OrderProduct } from '../orders/products'

let shop: Shop
let depot: Depot
let pizza: number

beforeEach(async () => {
  depot = await openDepot()
  shop = depot.shop
  pizza = stockProduct({ name: 'Pizza Calabresa', price: 40, stock: 0, unit: 'UN' })
})
afterEach(() => shop.close())

const atDoor = (quantity: number) => depot.atDoor([{ id: pizza, quantity }], 40 * quantity)
const stock = () => reader(shop).value(`SELECT stock FROM products WHERE id = ${pizza}`)
const offered = async () => (await depot.ask<OrderProduct[]>('products', { search: 'pizza' }))[0]!.available

test('what nobody ever counted is delivered as the till sells it, and holds nothing back there', async () => {
  await sell(shop, pizza, 1, 40)
  const made = await atDoor(2)
  await sell(shop, pizza, 3, 40)
  expect(await offered()).toBeNull()
  const items = [{ productId: pizza, quantity: 3 }]
  const edited = await depot.ask('save', {
    ...made,
    requestId: 'edit',
    customer: { id: depot.ana, ...made.customer },
    methodCode: 'cash',
    items,
  })
  await depot.order(items)
  await depot.leave(edited)
  expect(await depot.bring(edited)).toMatchObject({ status: 'delivered', total_cents: 12_000 })
  // The till sold 1 and 3, and the edited order brought 3, which makes -7. The other order of 3
  // still waits unpaid and has taken nothing from the books.
  expect(stock()).toBe(-7)
})

test('a size, and what a combo is made of, are as free', async () => {
  const small = stockVariant({ product_id: pizza, name: 'Broto', price: 30, stock: 0 })
  const flour = stockProduct({ name: 'Massa', stock: 0, unit: 'UN' })
  const recipe_items_json = [{ componentProductId: flour, quantity: 1, unit: 'UN' }]
  shop.login(ritaPin)
  const { id: combo } = await shop.invoke('products:save', {
    data: { name: 'Combo', price: 50, recipe_enabled: 1, recipe_items_json },
  })
  shop.login(julianaPin)
  const items = [
    { id: pizza, variant_id: small, quantity: 1 },
    { id: combo, quantity: 1 },
  ]
  // One small pizza and one combo cost 30 + 50 = 80, though the size and the combo's flour both
  // stand at 0. The second order and the sale after it would fail if what the first one holds
  // counted against either.
  await depot.atDoor(items, 80)
  await depot.atDoor(items, 80)
  await sell(shop, combo, 1, 50)
})

/**
 * Each of these starts at -1, after one sale. Adding 2 gives 1, the same as typing 1; only the
 * count of none ends at 0.
 */
const counts: [string, () => unknown][] = [
  ['typed a stock', () => shop.invoke('products:save', { id: pizza, data: { stock: 1 } })],
  ['counted none', () => shop.invoke('products:save', { id: pizza, data: { stock: 0 } })],
  ['taken in a delivery', () => shop.invoke('stock:bulk-add', { entries: [{ productId: pizza, quantity: 2 }] })],
  [
    'put some there by hand',
    () => {
      shop.invoke('stock-alerts:list', undefined)
      const id = reader(shop).value(`SELECT id FROM stock_alerts WHERE product_id = ${pizza}`) as number
      return shop.invoke('stock-alerts:replenish', { id, quantity: 2 })
    },
  ],
]

test.each(counts)('whoever has %s promises no more than that', async (_, count) => {
  await sell(shop, pizza, 1, 40)
  shop.login(ritaPin)
  await count()
  shop.login(julianaPin)
  // An unpaid order leaves the books at 1 but holds that one, so the next order is refused and the
  // till as well. At 0 the first order is refused already.
  if (stock() === 1) await atDoor(1)
  await expect(atDoor(1)).rejects.toThrow('Pizza Calabresa')
  if (stock() === 1) await expect(sell(shop, pizza, 1, 40)).rejects.toThrow('reservado para entregas')
})

test.each<[string, (bread: number) => unknown]>([
  [
    'combos',
    async bread => {
      const recipe_items_json = JSON.stringify([{ componentProductId: bread, quantity: 1, unit: 'UN' }])
      // Two combos with one bread each bring the stock from 2 to 0.
      await sell(shop, stockProduct({ name: 'Lanche', price: 20, recipe_enabled: 1, recipe_items_json }), 2, 20)
    },
  ],
  ['another till', bread => receiveProduct(bread, { stock: 0 })],
])('what stood on a shelf is promised from the books, also once %s emptied it', async (_, empty) => {
  const bread = stockProduct({ name: 'Pão', price: 1, stock: 2, unit: 'UN' })
  await empty(bread)
  // Unlike the pizza, the bread began with a stock, so its 0 means that none is left and not that
  // nobody counts it.
  await expect(depot.atDoor([{ id: bread, quantity: 1 }], 1)).rejects.toThrow('Pão está sem estoque suficiente')
})

test('a shop that never sells below zero delivers nothing below it either', async () => {
  // With this setting at 0 even the pizza that nobody ever counted is bound by its stock of 0.
  shop.db.exec("INSERT OR REPLACE INTO settings (key, value) VALUES ('stock_allow_negative_sale', '0')")
  await expect(atDoor(1)).rejects.toThrow('Pizza Calabresa está sem estoque suficiente')
  // The two ways of making an order refuse in different words, so each is tried.
  await expect(depot.order([{ productId: pizza, quantity: 1 }])).rejects.toThrow('insuficiente para Pizza Calabresa')
})
