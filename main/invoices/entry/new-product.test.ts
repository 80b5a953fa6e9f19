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

test('a new product on two lines of an invoice is one, and what has barcodes of its own is not', async () => {
  shop = await openShop({ login: ritaPin })
  const goods = { code: '881', name: 'LINGUICA TOSCANA', price: 9 }
  const lines = [
    { ...goods, quantity: 10 },
    { ...goods, quantity: 2 },
    { ...goods, name: 'LINGUICA FINA', ean: '7891000100103', quantity: 1 },
    { ...goods, name: 'LINGUICA GROSSA', ean: '7891000053508', quantity: 1 },
  ]
  const itemOverrides = lines.map((_, index) => ({ index, newProduct: true }))
  await enterInvoice(shop, { number: '1', lines }, { itemOverrides })
  expect(shop.db.prepare('SELECT name, stock FROM products ORDER BY id').all()).toEqual([
    { name: 'LINGUICA TOSCANA', stock: 12 },
    { name: 'LINGUICA FINA', stock: 1 },
    { name: 'LINGUICA GROSSA', stock: 1 },
  ])
})
