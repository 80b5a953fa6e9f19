/*
 * Plays the phone's commands against one product and reads the list after them. The steps build on
 * each other: the row is created, ordered, taken off and finally reopened, so their order matters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { obey } from '../../../tests/commands'
import { openShop, type Shop } from '../../../tests/shop'
import { stockProduct } from '../../sale/sale-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true })
})
afterEach(() => shop.close())

test('the purchase list is planned on the phone', async () => {
  const key = 'ab'.repeat(32)
  const coffee = stockProduct({ name: 'Café', cloud_sync_key: key, price: 10, cost: 4, stock: 7 })
  const items = () => shop.db.prepare('SELECT * FROM purchase_list_items ORDER BY id').all()
  expect(await obey(shop, 'purchase_list.update', { productId: coffee, quantity: 5 })).toEqual({ listId: 1 })
  expect(items()).toMatchObject([{ product_id: coffee, requested_quantity: 5, unit_cost: 4, source: 'remote' }])
  // A cost of 0 counts as not given, so the 4 taken from the product stays.
  await obey(shop, 'purchase_list.update', { listId: 1, status: 'ordered', note: 'Urgente', unitCost: 0 })
  expect(items()).toMatchObject([{ requested_quantity: 5, unit_cost: 4, note: 'Urgente', status: 'ordered' }])
  expect(await obey(shop, 'purchase_list.remove', { catalogKey: key })).toEqual({ listId: 1, removed: true })
  // By product, just rows still to be bought are found; by `listId` the removed row is found too,
  // so repeating that removal succeeds.
  expect(await obey(shop, 'purchase_list.remove', { catalogKey: key })).toMatch('já removido')
  expect(await obey(shop, 'purchase_list.remove', { listId: 1 })).toEqual({ listId: 1, removed: true })
  // Planning a quantity for a removed row puts it back on the list.
  await obey(shop, 'purchase_list.update', { listId: 1, quantity: 2 })
  expect(items()).toMatchObject([{ requested_quantity: 2, status: 'open' }])
})
