/*
 * Plays out what a till does with online orders that are called off before, while or after they
 * are paid. Each test gets a new shop with an open store at a simulated cloud, places orders there
 * and lets the till poll for them. A test changes an order by writing to the cloud's own object
 * and polling again. Afterwards it reads the notices that were pushed, the errors, the stock or
 * that same object. What the till itself does to an order gets there with flushActionsOf.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SaleAgreement } from '../../common/selling/agreement'
import type { SalePayload, SaleResult } from '../../common/selling/sale'
import { julianaPin, type Shop } from '../../tests/shop'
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

/**
 * The given fields are spread last and win over the defaults. The poll brings the order into the
 * till's inbox before the test goes on.
 */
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
/**
 * \s also matches a no-break space, as currency formatting puts one after R$, so the texts compare
 * with those typed here.
 */
const told = () =>
  shop.pushes
    .filter(({ channel }) => channel === 'notification:center')
    .map(({ payload }) => (payload as { body: string }).body.replace(/\s/g, ' '))
const toldToGiveBack = () => told().filter(body => body.startsWith('Devolva'))

const onlyOwner = 'Somente o administrador pode executar esta ação.'
const giveBack = 'Devolva R$ 75,00 por Mercado Pago: o programa não devolve.'

test('whoever calls off an order that was paid on the site reads what to give back', async () => {
  await cancel(await ordered({ collection_status: 'pending' }))
  expect(toldToGiveBack()).toEqual([])
  // The notices add up over the test: the unpaid order left none, so the one found now belongs to
  // this one.
  await cancel(await ordered({ collection_status: 'paid' }))
  expect(toldToGiveBack()).toEqual([giveBack])
})

test('so does the shop when the customer pays after that, once', async () => {
  const order = await ordered({ collection_status: 'pending' })
  await cancel(order)
  // The cancelling must be at the cloud before the payment comes in.
  await flushActionsOf(order.id)
  // Both stamps sort as text after a date of this era. The second copy tells of the same payment
  // again and must add no second notice.
  for (const updated_at of ['9998', '9999']) {
    Object.assign(order, { collection_status: 'paid', updated_at })
    await checkDeliveryOnlineOrders()
  }
  expect(toldToGiveBack()).toEqual([giveBack])
})

test('who may not cancel at a marketplace does not do it here; own orders are called off by whoever sells', async () => {
  shop.login(julianaPin)
  const theirs = await ordered({ order_source: 'ifood' })
  // The capitals check that the spelling of an action does not get round the rule.
  for (const action of ['cancel', 'REFUND', 'reject'])
    await expect(shop.invoke('storefront:order-action', { id: theirs.id, action })).rejects.toThrow(onlyOwner)
  // The status channel leads to the same end as the action, so it has to refuse too.
  const status = { id: theirs.id, status: 'cancelled' }
  await expect(shop.invoke('storefront:order-status', status)).rejects.toThrow(onlyOwner)
  // Accepting a marketplace order stays open to the same operator, who was just refused its
  // cancelling.
  await shop.invoke('storefront:order-action', { id: theirs.id, action: 'approve' })
  const own = await ordered({})
  await cancel(own)
  for (const { id } of [theirs, own]) await flushActionsOf(id)
  expect([theirs.status, own.status]).toEqual(['confirmed', 'cancelled'])
})

test('an order that was cancelled while it was in the cart is not charged', async () => {
  const id = stockProduct({ name: 'Cola', price: 75 })
  const order = await ordered({ collection_status: 'pending' })
  Object.assign(order, { status: 'cancelled', updated_at: '9999' })
  await checkDeliveryOnlineOrders()
  const sale = { items: [{ id, quantity: 1 }], payments: [cash(75)], onlineOrderId: String(order.id) }
  await expect(shop.invoke('sales:create', sale)).rejects.toThrow('Este pedido foi cancelado e não pode ser cobrado.')
  // The refused sale took nothing: the stock is still the 100 that the product began with.
  expect(shop.db.prepare('SELECT stock FROM products').pluck().get()).toBe(100)
})

// In the first run the till knows of the cancelling before it charges; in the second it has not
// polled since.
test.each([
  ['here', checkDeliveryOnlineOrders],
  ['only afterwards', async () => {}],
])('a PIX for an order that was cancelled meanwhile, as is heard %s, is to be given back', async (_, hear) => {
  const id = stockProduct({ name: 'Cola', price: 75 })
  const order = await ordered({ collection_status: 'pending' })
  const pix = { methodCode: 'pix_manual', amount: 75 }
  const asked = {
    ...{ items: [{ id, quantity: 1, online_order_item_id: 1 }], payments: [pix] },
    ...{ onlineOrderId: String(order.id), requestId: 'slow' },
  } as SalePayload
  // The sale is agreed on while the order still stands. With that seal it goes through later,
  // where the test above, without one, is refused.
  const { seal } = (await shop.invoke('sales:agree', asked)) as SaleAgreement
  Object.assign(order, { status: 'cancelled', updated_at: '9999' })
  await hear()
  const payments = [{ ...pix, externalPaymentId: 'e2e' }]
  const { number } = (await shop.invoke('sales:create', { ...asked, payments, agreement: seal })) as SaleResult
  await flushActionsOf(order.id)
  expect(told().filter(body => body.includes('cancel'))).toEqual([
    `O pedido WEB-1001 foi cancelado. A venda ${number} recebeu o pagamento: cancele-a e devolva o dinheiro.`,
  ])
  // The money stays with the sale: the cloud's order is neither revived nor marked as paid.
  expect(order).toMatchObject({ status: 'cancelled', collection_status: 'pending' })
})
