/*
 * Checks how unpaid goods and containers on the road get along with a new count: what stock:away
 * reports, what other orders may still promise, and where the books stand once an order is paid or
 * sent back. Each test opens a depot of its own and closes it when it finishes.
 */
import { expect, onTestFinished, test } from 'vitest'
import { stockProduct } from '../../../../main/sale/sale-fixtures'
import { julianaPin, ritaPin } from '../../../../tests/shop'
import { openDepot } from '../delivery-fixtures'

test('whoever types a stock hears what a driver has with him, also after a count', async () => {
  const { shop, gas, order, leave, bring } = await openDepot()
  onTestFinished(() => shop.close())
  const away = () => shop.invoke('stock:away', { productId: gas })
  const made = await order([{ productId: gas, quantity: 4 }])
  expect(await away()).toEqual([])
  await leave(made)
  expect(await away()).toEqual([{ where: 'na rua', quantity: 4 }])
  shop.login(ritaPin)
  await shop.invoke('products:save', { id: gas, data: { stock: 6 } })
  // The count adds a row of -4 beside the order's own 4. Only positive rows are summed, so the
  // answer stays 4 instead of falling to 0.
  expect(await away()).toEqual([{ where: 'na rua', quantity: 4 }])
  shop.login(julianaPin)
  await bring(made)
  expect(await away()).toEqual([])
})

test('containers that were away when they were counted are out of the books once', async () => {
  const { shop, order, atDoor, leave, bring, ask } = await openDepot()
  onTestFinished(() => shop.close())
  const container = stockProduct({ name: 'Vasilhame', price: 25, stock: 50, unit: 'UN' })
  const inContainer = { returnable_enabled: 1, return_product_id: container, unit: 'UN' }
  const water = stockProduct({ name: 'Água', price: 10, stock: 30, ...inContainer })
  // The first order pays for its containers, 2 x 10 + 2 x 25 = 70; the other two do not.
  const [charged, lent, sentBack] = [
    await atDoor([{ id: water, quantity: 2 }], 70),
    await order([{ productId: water, quantity: 3 }]),
    await order([{ productId: water, quantity: 1 }]),
  ]
  // Somebody buys empty ones, which wait for their driver.
  await order([{ productId: container, quantity: 4 }])
  const { orders } = await leave(charged, lent, sentBack)
  expect(await shop.invoke('stock:away', { productId: container })).toEqual([{ where: 'na rua', quantity: 6 }])
  shop.login(ritaPin)
  // The second count has to replace the notes of the first, or the containers would be put back
  // twice.
  for (const stock of [45, 44]) await shop.invoke('products:save', { id: container, data: { stock } })
  shop.login(julianaPin)
  // Of 44 counted, 4 wait for a driver, so 40 can be promised. The 6 noted for the road must not
  // add to them.
  await expect(order([{ productId: container, quantity: 41 }])).rejects.toThrow('insuficiente para Vasilhame')
  for (const one of [charged, lent]) await bring(one)
  const books = () => shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(container)
  // The two sales take 2 and 3 containers, and the settled notes put the same 2 and 3 back.
  expect(books()).toBe(44)
  const back = { id: sentBack.id, version: orders.find(({ id }) => id === sentBack.id)!.version, returned: true }
  await ask('cancel', { ...back, reason: 'Ninguém em casa', pin: ritaPin })
  // The last container returns without a sale, so only its note of 1 is put back: 44 + 1 = 45.
  expect(books()).toBe(45)
})
