/*
 * Runs the repair of an open shop's products from start to end and looks at it from two sides.
 * Rows that were stored otherwise must be corrected and announced, while rows that came through
 * the product form must not be written at all.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { repairProductsLater } from './repair'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

/**
 * A generator does nothing until it is asked for values; spreading it runs every batch to the end.
 */
const repair = () => [...repairProductsLater(shop.db)]
/**
 * SQLite counts each row an UPDATE touches, even where the value stays the same, so an equal count
 * proves that nothing was written.
 */
const changes = () => shop.db.prepare('SELECT total_changes()').pluck().get()

test('what another computer sent while the shop was open is put right, and the screens hear of it', () => {
  // Ids 1 and 250 fall into the first and third batch of a hundred. The batch between them changes
  // nothing and so sends no push.
  shop.db.exec(`INSERT INTO products (id, name, unit, stock_in_use, created_at, updated_at)
    VALUES (1, 'Queijo', 'kg', 0, '', ''), (250, 'Farinha', 'UN', 3, '', '')`)
  repair()
  expect(shop.db.prepare('SELECT unit, product_type, stock_in_use FROM products ORDER BY id').all()).toEqual([
    { unit: 'KG', product_type: 'weight', stock_in_use: 0 },
    { unit: 'UN', product_type: 'product', stock_in_use: 0 },
  ])
  expect(shop.pushes.filter(({ channel }) => channel === 'catalog:updated')).toMatchObject([
    { payload: { productIds: [1] } },
    { payload: { productIds: [250] } },
  ])
})

test('what the product form stores needs no repair', async () => {
  const save = (data: Record<string, unknown>) => shop.invoke('products:save', { data })
  const { id } = await save({ name: 'Pão', price: 1, stock: 10 })
  await save({ name: 'Queijo', price: 50, unit: 'KG' })
  await save({ name: 'Fita', price: 2, unit: 'M' })
  await save({ name: 'Corte', price: 30, product_type: 'service' })
  await save({ name: 'Lata', price: 3, unit: 'G' })
  // Sold closed and loose, by the kilo, metre or gram.
  for (const [package_unit, sale_package_unit] of [
    ['KG', 'SC'],
    ['M', 'RL'],
    ['G', 'PCT'],
  ])
    await save({
      ...{ name: `Ração ${package_unit}`, price: 8, stock: 50, package_quantity: 25 },
      ...{ fraction_sale_enabled: 1, package_unit, sale_package_unit, sale_package_price: 180 },
    })
  await save({
    name: 'Cesta',
    price: 5,
    recipe_enabled: 1,
    recipe_items_json: JSON.stringify([{ componentProductId: id, quantity: 2, unit: 'UN' }]),
  })
  const before = changes()
  repair()
  expect(changes()).toBe(before)
})
