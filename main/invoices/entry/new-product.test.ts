import { afterEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { enterInvoice } from './entry-fixtures'

let shop: Shop
afterEach(() => shop.close())

test('what a supplier sells under a former code is another product when somebody says so', async () => {
  shop = await openShop({ login: ritaPin })
  await enterInvoice(shop, { number: '1', lines: [{ code: 'A1', name: 'COPO AZUL', quantity: 5, price: 2 }] })
  const july = { number: '2', lines: [{ code: 'A1', name: 'COPO VERDE', quantity: 3, price: 2 }] }
  await enterInvoice(shop, july, { itemOverrides: [{ index: 0, newProduct: true }] })
  expect(shop.db.prepare('SELECT name, stock FROM products ORDER BY id').all()).toEqual([
    { name: 'COPO AZUL', stock: 5 },
    { name: 'COPO VERDE', stock: 3 },
  ])
})
