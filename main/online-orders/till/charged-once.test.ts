/*
 * Checks that one order's money is not taken twice, and that a sale which did take it twice is
 * told of and leaves the other payment alone when it goes. A simulated cloud stands between the
 * tills: the tests write the other payment straight into its order, and this computer learns of it
 * by polling, by selling or by sending its own actions. Cutting the network before or after that
 * write decides who knew what. Shop, order and goods are made anew for each test.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import type { SaleAgreement } from '../../../common/selling/agreement'
import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import type { Shop } from '../../../tests/shop'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { cancel } from '../../sales-history/cancel/cancel-fixtures'
import { refreshStorefrontProvisioning } from '../../storefront/provisioning'
import { checkDeliveryOnlineOrders } from '../arriving/poll'
import { onlineDetail } from '../detail'
import { flushActionsOf } from '../outbox/send-actions'

let shop: Shop
let id: number
let items: SalePayload['items']

/** An order of 30 that waits for its money, with two tills that may take it. This one is Juliana's. */
beforeEach(async () => {
  shop = await openTill({ cloud: true })
  const cola = stockProduct({ name: 'Cola', price: 30 })
  shop.cloud.openStore(company())
  // The store has to be known here before the poll below, which asks for nothing without one.
  await refreshStorefrontProvisioning()
  id = shop.cloud.orderOnline(company(), { items: [{ name: 'Cola', price: 30 }] }).id
  // Brings the order into this computer's inbox, still unpaid. Later changes in the cloud stay
  // unknown here until something asks again.
  await checkDeliveryOnlineOrders()
  items = [{ id: cola, price: 30, quantity: 1, online_order_item_id: 1 }]
})
afterEach(() => shop.close())

const company = () => shop.cloud.state.companies[0]!
/**
 * Hands out the cloud's own object, not a copy: assigning to it changes what the cloud answers
 * next.
 */
const there = () => company().store!.orders.find(order => order.id === id)!
const sell = (payload: Partial<SalePayload> = {}) =>
  shop.invoke('sales:create', {
    items,
    payments: [cash(30)],
    onlineOrderId: String(id),
    ...payload,
  } as SalePayload) as Promise<SaleResult>
/**
 * Only warnings about a second payment count here, so an empty list means that nobody was told to
 * give money back.
 */
const told = () =>
  shop.pushes
    .filter(({ channel }) => channel === 'notification:center')
    .map(({ payload }) => String((payload as Fields).body))
    .filter(text => text.includes('também recebeu'))

/**
 * The channel caixa makes this a payment at another till. It names no sale, so the collector's
 * name is all there is to tell of it.
 */
const otherTill = {
  ...{ status: 'paid', collection_status: 'paid' },
  ...{ payment_collected_channel: 'caixa', payment_collected_by: 'Marcos' },
}
/**
 * Without channel and collector the payment counts as the site's own, which holds the order and
 * reads "pela internet".
 */
const onSite = { status: 'paid', collection_status: 'paid', payment_method: 'mercadopago' }

/** Cash in two parts: the first was counted before the second one, and still lies on the counter. */
const inParts = [0, 1].map(part => ({ ...cash(15), externalPaymentId: `cash-confirmed-1-${part}` }))

test.each([
  ['at another till', otherTill, 'Este pedido online já foi lançado.', [cash(30)]],
  ['on the site', onSite, 'já estava pago pela internet. Não cobre outra vez.', inParts],
])('an order that was paid %s a moment ago is refused before anybody pays', async (_, paid, message, payments) => {
  // No poll follows, so the inbox still has the order as unpaid: the refusal has to come from
  // asking the cloud during the sale.
  Object.assign(there(), paid)
  await expect(sell({ payments })).rejects.toThrow(message)
  const pix = { items, payments: [{ methodCode: 'pix_manual', amount: 30 }], requestId: 'r', onlineOrderId: String(id) }
  // A PIX is refused when it is agreed on, which is before the customer sends any money.
  await expect(shop.invoke('sales:agree', pix as SalePayload)).rejects.toThrow(message)
})

test('a cloud that says nothing holds up no customer for more than two seconds', async () => {
  shop.cloud.when(`/api/storefront/orders/${id}`, { late: 20_000 })
  const began = performance.now()
  expect((await sell()).total).toBe(30)
  // The limit leaves the sale some time of its own beyond the two seconds, yet lies far below the
  // 20 seconds after which the cloud would answer.
  expect(performance.now() - began).toBeLessThan(4000)
})

test.each([
  ['another till', otherTill, 'no caixa (recebido por Marcos)'],
  ['the site', onSite, 'pela internet'],
])(
  'charged without a network while %s took the money: it is told, and the order stays paid when this sale goes',
  async (_, paid, how) => {
    // The returned function ends the cut. The sale is made before it is called, so this till
    // cannot know of the other payment.
    const cut = shop.cloud.when('*', { as: 'cut' })
    const sale = await sell()
    Object.assign(there(), paid)
    cut()
    await flushActionsOf(id)
    expect(told()).toEqual([
      `O pedido WEB-1001 já estava pago ${how}. A venda ${sale.number} também recebeu: cancele-a e devolva o dinheiro.`,
    ])
    await cancel(shop, sale.id)
    await flushActionsOf(id)
    expect(there()).toMatchObject(paid)
    expect(onlineDetail(id).sale.payment_status).toBe('paid')
    // The cloud notes here the actions it took from the tills. None means that neither this sale
    // nor its cancellation has touched the order.
    expect(there().steps ?? []).toEqual([])
  },
)

test('sold and taken back without a network, a sale leaves what another till has charged', async () => {
  const cut = shop.cloud.when('*', { as: 'cut' })
  await cancel(shop, (await sell()).id)
  // The other till charges while this one is still cut off, after its sale has come and gone. No
  // second payment stands any more, so nobody is told.
  Object.assign(there(), otherTill)
  cut()
  await flushActionsOf(id)
  expect([there().collection_status, there().steps ?? [], told()]).toEqual(['paid', [], []])
})

test('the own payment, heard before or twice, is no second one', async () => {
  // Only the first request is lost; the flushes below give the payment its chance to be sent
  // again.
  shop.cloud.when(`/api/storefront/orders/${id}/action`, { as: 'lost', once: true })
  const first = await sell()
  await flushActionsOf(id)
  await flushActionsOf(id)
  // Taken back and charged again before the cloud hears of either.
  const cut = shop.cloud.when('*', { as: 'cut' })
  await cancel(shop, first.id)
  await sell()
  cut()
  await flushActionsOf(id)
  // Two payments and no mark_pending between them: the sale that was taken back does not open the
  // order again, and the new one is not mistaken for a second payment.
  expect([there().steps, there().collection_status, told()]).toEqual([['mark_paid', 'mark_paid'], 'paid', []])
})

test('paid on the site while its PIX was on the way, an order stays paid there', async () => {
  const pix = { methodCode: 'pix_manual', amount: 30 }
  const asked = { items, payments: [pix], requestId: 'slow', onlineOrderId: String(id) } as SalePayload
  const { seal } = (await shop.invoke('sales:agree', asked)) as SaleAgreement
  // As text, 9999 sorts after any ordinary date, so the poll takes this state as the newest.
  Object.assign(there(), onSite, { updated_at: '9999' })
  await checkDeliveryOnlineOrders()
  // The poll has already brought the other payment, but this customer's money is on its way under
  // the agreement. The sale is therefore stored and told of, not refused.
  const late = await sell({ ...asked, payments: [{ ...pix, externalPaymentId: 'e2e' }], agreement: seal })
  expect(told()).toEqual([expect.stringContaining(`pago pela internet. A venda ${late.number} também recebeu`)])
  await cancel(shop, late.id)
  await flushActionsOf(id)
  expect(there()).toMatchObject(onSite)
})

/**
 * A named collector outside the tills holds no order unless it is a marketplace's, so this payment
 * may be undone.
 */
const atDoor = {
  ...{ status: 'delivered', collection_status: 'paid' },
  ...{ payment_collected_channel: 'entrega', payment_collected_by: 'Beto' },
}
/**
 * The empty sale number is what counts: it says that no sale stands behind the payment. In
 * otherTill the number is missing altogether, and that payment holds.
 */
const markedHere = { ...otherTill, payment_collected_sale_id: '' }

test.each([
  ['paid on the site', onSite, 'O pedido WEB-1001 já estava pago pela internet. Não cobre outra vez.'],
  ['charged at another till', otherTill, 'O pedido WEB-1001 já estava pago no caixa (recebido por Marcos).'],
  ['charged here', null, 'já estava pago pela venda'],
  ['marked as received by a driver', atDoor, ''],
  ['marked as received without a sale', markedHere, ''],
  ['not paid', {}, ''],
])('an order that was %s waits for its money again only where no payment holds it', async (_, paid, refusal) => {
  if (!paid) await sell()
  // Where paid is null, Object.assign passes over it and only the date changes.
  Object.assign(there(), paid, { updated_at: '9999' })
  await checkDeliveryOnlineOrders()
  const before = onlineDetail(id).sale
  // What the page is shown and what the action below permits have to agree.
  expect(before.payment_held).toBe(refusal !== '')
  const asked = shop.invoke('storefront:order-action', { id, action: 'mark_pending' })
  if (refusal) await expect(asked).rejects.toThrow(refusal)
  else await asked
  expect(onlineDetail(id).sale.collection_status).toBe(refusal ? 'paid' : 'pending')
})
