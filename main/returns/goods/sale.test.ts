import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { openTill, stockProduct } from '../../sale/sale-fixtures'
import { knownCustomer, sell } from '../money/money-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openTill()
})
afterEach(() => shop.close())

test('a sale says of each line whether it can come back, before anybody asks for it', async () => {
  const items = [
    { productId: stockProduct({ name: 'Arroz', price: 30 }), quantity: 1 },
    { productId: stockProduct({ name: 'Entrega', price: 6, product_type: 'service' }), quantity: 1 },
  ]
  const customerId = knownCustomer('Ana')
  const { id: saleId } = await sell(shop, { items, customerId }, 36)
  const detail = await shop.invoke('returns:sale-detail', { saleId, pin: ritaPin })
  const [rice, delivery] = detail.items
  expect([rice!.refusal, delivery!.refusal]).toEqual(['', expect.stringContaining('Este item é um serviço.')])
  const asked = [{ saleItemId: delivery!.id!, quantity: 1 }]
  await expect(
    shop.invoke('returns:financial-quote', { saleId, customerId, items: asked, pin: ritaPin }),
  ).rejects.toThrow(delivery!.refusal)
})
