import { afterEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { books, methodId, onCredit, sell, storedSale } from './correction-fixtures'

let shop: Shop
afterEach(() => shop.close())

test('a sale on credit is corrected to cash, then its goods, then it is taken back: in the end nothing was sold', async () => {
  shop = await openTill()
  const rice = stockProduct({ name: 'Arroz', price: 20, stock: 12 })
  const beans = stockProduct({ name: 'Feijão', price: 8, stock: 5 })
  await sell(shop, [{ id: beans, quantity: 1 }], { payments: [cash(8)], saveCustomer: true, customerName: 'Ana' })
  const quote = await shop.invoke('quotes:save', {
    customerName: 'Ana',
    items: [{ productId: rice, description: 'Arroz', quantity: 5, unitPrice: 20 }],
  })
  const before = books(shop)
  const quoted = () => shop.db.prepare('SELECT status, total FROM service_quotes').get()

  const sale = await sell(shop, [{ id: rice, quantity: 5 }], {
    ...onCredit(80, [cash(20)]),
    saveCustomer: false,
    customerId: 1,
    quoteId: quote.id,
  })
  expect(books(shop)).toMatchObject({ drawer: 28, products: [{ stock: 7 }, {}], owed: [{ credit_balance: 80 }] })
  expect(quoted()).toEqual({ status: 'pending_payment', total: 100 })

  const corrected = { saleId: sale.id, pin: ritaPin, reason: 'Pagou tudo na hora' }
  await shop.invoke('sales:change-payment-method', { ...corrected, methodId: methodId(shop, 'cash') })
  expect(books(shop)).toMatchObject({ drawer: 108, products: [{ stock: 7 }, {}], owed: [{ credit_balance: 0 }] })
  expect(quoted()).toEqual({ status: 'paid', total: 100 })

  const items = [{ productId: rice, quantity: 3, unitPrice: 20 }]
  await shop.invoke('sales:update-items', { ...corrected, items })
  expect(books(shop)).toMatchObject({ drawer: 68, products: [{ stock: 9 }, {}], owed: [{ credit_balance: 0 }] })
  expect(quoted()).toEqual({ status: 'paid', total: 60 })

  await shop.invoke('sales:cancel', { ...corrected, reason: 'Devolveu tudo' })
  expect(storedSale(shop, sale.id).status).toBe('cancelled')
  expect(books(shop)).toEqual(before)
  await expect(shop.invoke('sales:update-items', { ...corrected, items })).rejects.toThrow('Venda cancelada')
})
