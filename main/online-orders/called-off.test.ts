import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Shop } from '../../tests/shop'
import { cash, openTill, stockProduct } from '../sale/sale-fixtures'
import { refreshStorefrontProvisioning } from '../storefront/provisioning'
import { checkDeliveryOnlineOrders } from './arriving/poll'
import { flushActionsOf } from './outbox/send-actions'

type StoreOrder = ReturnType<Shop['cloud']['orderOnline']>

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ cloud: true })
  shop.cloud.openStore(shop.cloud.state.companies[0]!)
  await refreshStorefrontProvisioning()
})
afterEach(() => shop.close())

async function ordered(fields: object): Promise<StoreOrder> {
  const order = shop.cloud.orderOnline(shop.cloud.state.companies[0]!, {
    items: [{ name: 'Cola', price: 75 }],
    fields: { total_cents: 7500, payment_method: 'mercadopago', ...fields },
  })
  await checkDeliveryOnlineOrders()
  return order
}
const cancel = ({ id }: StoreOrder) =>
  shop.invoke('storefront:order-action', { id, action: 'cancel', reason: 'Acabou' })
const toldToGiveBack = () =>
  shop.pushes
    .filter(({ channel }) => channel === 'notification:center')
    .map(({ payload }) => (payload as { body: string }).body.replace(/\s/g, ' '))
    .filter(body => body.startsWith('Devolva'))

const giveBack = 'Devolva R$ 75,00 por Mercado Pago: o programa não devolve.'

test('whoever calls off an order that was paid on the site reads what to give back', async () => {
  await cancel(await ordered({ collection_status: 'pending' }))
  expect(toldToGiveBack()).toEqual([])
  await cancel(await ordered({ collection_status: 'paid' }))
  expect(toldToGiveBack()).toEqual([giveBack])
})

test('so does the shop when the customer pays after that, once', async () => {
  const order = await ordered({ collection_status: 'pending' })
  await cancel(order)
  await flushActionsOf(order.id)
  for (const updated_at of ['9998', '9999']) {
    Object.assign(order, { collection_status: 'paid', updated_at })
    await checkDeliveryOnlineOrders()
  }
  expect(toldToGiveBack()).toEqual([giveBack])
})

test('an order that was cancelled while it was in the cart is not charged', async () => {
  const id = stockProduct({ name: 'Cola', price: 75 })
  const order = await ordered({ collection_status: 'pending' })
  Object.assign(order, { status: 'cancelled', updated_at: '9999' })
  await checkDeliveryOnlineOrders()
  const sale = { items: [{ id, quantity: 1 }], payments: [cash(75)], onlineOrderId: String(order.id) }
  await expect(shop.invoke('sales:create', sale)).rejects.toThrow('Este pedido foi cancelado e não pode ser cobrado.')
  expect(shop.db.prepare('SELECT stock FROM products').pluck().get()).toBe(100)
})
