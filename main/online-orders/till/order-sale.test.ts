/*
 * Follows an online order from the cloud through its sale at the till to its fiscal note. Most of
 * it starts from one order whose site prices differ from the catalog's, and checks that those
 * prices hold for exactly what was ordered. Stock, payment state and notes are then compared here
 * and in the simulated cloud, after selling as well as after cancelling. The cloud hears of a sale
 * only once the actions are flushed, so local results are checked before that and remote ones
 * after.
 */
import { afterEach, expect, test } from 'vitest'
import { orderedPrice } from '../../../common/selling/order-line'
import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { cash, openTill, stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { cancel } from '../../sales-history/cancel/cancel-fixtures'
import { refreshStorefrontProvisioning } from '../../storefront/provisioning'
import { checkDeliveryOnlineOrders } from '../arriving/poll'
import { onlineDetail } from '../detail'
import { cacheOnlineOrders } from '../inbox'
import { flushActionsOf } from '../outbox/send-actions'
import { chargedOrderIds, paymentsOf } from '../sale-of-order'

let shop: Shop
// There is no common setup: each test opens its own shop, directly or through ordered.
afterEach(() => shop.close())

const company = () => shop.cloud.state.companies[0]!
const there = (id: number) => company().store!.orders.find(order => order.id === id)!

/** Two blue shirts and a cola that were cheaper on the site, brought for 7. */
async function ordered(fields: object = {}) {
  // The sums fit together: two shirts at 30 and a cola at 8 make 68, and the fee of 7 brings it to
  // the 75 of total_cents. The catalog asks 50 and 9 for the same goods.
  shop = await openTill({ cloud: true })
  const shirt = stockProduct({ name: 'Camisa', price: 0 })
  const blue = stockVariant({ product_id: shirt, name: 'Azul M', price: 50, stock: 5 })
  // Nobody orders this one. It is there to be offered in place of the blue shirt, and to show that
  // its stock stays as it was.
  const green = stockVariant({ product_id: shirt, name: 'Verde', price: 90, stock: 5 })
  const cola = stockProduct({ name: 'Cola', price: 9, stock: 20 })
  shop.cloud.openStore(company())
  await refreshStorefrontProvisioning()
  const items = [
    { name: 'Camisa', size: 'Azul M', price: 30, quantity: 2 },
    { name: 'Cola', price: 8 },
  ]
  const { id } = shop.cloud.orderOnline(company(), { items, fields: { total_cents: 7500, ...fields } })
  await checkDeliveryOnlineOrders()
  // In the order of the lines above, since each line finds its product by its position.
  const goods = [shirt, cola]
  const lines: object[] = onlineDetail(id).items.map((item, at) => ({
    ...{ id: goods[at], name: item.name, variant_name: item.variant_name, quantity: item.quantity },
    ...{ price: orderedPrice(item), manual_price_override: true, online_order_item_id: item.online_order_item_id },
  }))
  const fee = { name: 'Taxa', sku: 'TAXA-ONLINE', product_type: 'fee', price: 7, quantity: 1 }
  return { id, lines, fee, green, blue }
}

const sell = (id: number, items: object[], total: number) =>
  shop.invoke('sales:create', {
    ...{ items, payments: [cash(total)], onlineOrderId: String(id) },
  } as SalePayload) as Promise<SaleResult>

/**
 * Null also where only the order itself tells of a payment, as no sale is known then.
 */
const saleOfOrder = (id: number) => paymentsOf(id)[0]?.sale ?? null
/**
 * Blue, green and cola, at first 5, 5 and 20. UNION ALL keeps both fives, which UNION would merge
 * into one.
 */
const stocks = () =>
  shop.db
    .prepare("SELECT stock FROM product_variants UNION ALL SELECT stock FROM products WHERE name = 'Cola'")
    .pluck()
    .all()

test('an order is charged once, at its own prices; it is paid for everybody, until its sale is cancelled', async () => {
  const { id, lines, fee } = await ordered()
  const sale = await sell(id, [...lines, fee], 75)
  expect(sale).toMatchObject({ total: 75, discount: 0, online_order_id: String(id) })
  // Two blue shirts and one cola have left: 5 becomes 3, 20 becomes 19, and green keeps its 5.
  expect([stocks(), saleOfOrder(id)?.number, chargedOrderIds()]).toEqual([[3, 5, 19], sale.number, [id]])
  // Another total makes no difference: one standing sale closes the order to a second.
  await expect(sell(id, lines, 68)).rejects.toThrow('Este pedido online já foi lançado.')

  await flushActionsOf(id)
  const paid = { collection_status: 'paid', payment_collected_channel: 'caixa', payment_collected_method: 'Dinheiro' }
  expect(there(id)).toMatchObject({ status: 'paid', steps: ['mark_paid'], ...paid })
  expect(onlineDetail(id).sale).toMatchObject({ status: 'paid', payment_status: 'paid' })
  // The list shows order and sale, and counts their money once.
  shop.login(ritaPin)
  const { summary } = await shop.invoke('sales:recent', {})
  // The order and its sale are counted as one each, but their money is 75 and not 150.
  expect(summary).toMatchObject({ pdv: 1, online: 1, sold: 75, received: 75, pending: 0 })
  shop.login(julianaPin)

  await cancel(shop, sale.id)
  // The goods are back and the order waits for its money here at once, before the cloud has heard
  // of it.
  expect([stocks(), saleOfOrder(id), onlineDetail(id).sale.payment_status]).toEqual([[5, 5, 20], null, 'pending'])
  await flushActionsOf(id)
  expect(there(id)).toMatchObject({ status: 'awaiting_payment', collection_status: 'pending' })
  // Possible again because a cancelled sale no longer charges the order.
  const again = await sell(id, [...lines, fee], 75)

  // The sale is left to whoever gives the money back.
  await shop.invoke('storefront:order-action', { id, action: 'cancel', reason: 'Desistiu' })
  const { payload } = shop.pushes.findLast(({ channel }) => channel === 'notification:center')!
  // Cancelling the order does not take back its sale. The notice leads to the second one, which
  // still has the customer's money.
  expect(payload).toMatchObject({ route: `/vendas?sale=${again.id}`, body: expect.stringContaining(again.number) })
})

test('beyond the order everything costs what the catalog asks', async () => {
  const { id, lines, fee, green } = await ordered()
  const [shirts, cola] = lines as [object, object]
  // Each change takes the line out of what was ordered: another variant, a third shirt, a lower
  // price, or the number of the cola's line.
  for (const other of [{ variant_id: green }, { quantity: 3 }, { price: 1 }, { online_order_item_id: 2 }])
    await expect(sell(id, [{ ...shirts, ...other }], 60)).rejects.toThrow(/preço|Alterar preço/)
  // The order has one fee of 7, so a second one is refused although the cash of 22 fits the sum.
  await expect(sell(id, [cola, fee, fee], 22)).rejects.toThrow()
  // Part of an order may be sold at its site price. It also shows that the refused attempts left
  // no sale behind, as one would have closed the order.
  expect(await sell(id, [cola], 8)).toMatchObject({ total: 8 })
})

test('an order that costs less than its goods is sold at that', async () => {
  const { id, lines } = await ordered({ total_cents: 6000 })
  // Lines of 68 against an order of 60: the difference of 8 becomes the sale's discount.
  expect(await sell(id, lines, 60)).toMatchObject({ total: 60, discount: 8 })
})

test('an order has one fiscal note: its sale’s, or its own', async () => {
  const { id, lines, fee } = await ordered()
  const issue = () => shop.invoke('storefront:order-fiscal-issue', { id })
  // Refused while Juliana is at the till. Rita takes over for the rest, so that the later refusals
  // are about the order and not about the operator.
  await expect(issue()).rejects.toThrow()
  shop.login(ritaPin)
  const turnTo = (status: string) => shop.db.prepare('UPDATE online_order_inbox SET status = ?').run(status)
  turnTo('cancelled')
  await expect(issue()).rejects.toThrow('Este pedido foi cancelado e não recebe nota.')
  turnTo('pending')
  shop.db.exec('UPDATE cash_sessions SET operator_id = 1')
  const sale = await sell(id, [...lines, fee], 75)
  // Once a sale has charged the order, a note of the order's own would cover the same goods twice,
  // so the refusal names the sale.
  await expect(issue()).rejects.toThrow(`Este pedido foi cobrado na venda ${sale.number}.`)
  shop.db
    .prepare(
      "INSERT INTO fiscal_documents (sale_id, status, document_type, number, created_at, updated_at) VALUES (?, 'authorized', 'nfce', '12', '', '')",
    )
    .run(sale.id)
  // The sale's authorized note is handed back as the order's, and no new one is made.
  expect(await issue()).toMatchObject({ reused: true, number: '12' })
})

test('goods that stand on the order’s own note are sold without another one', async () => {
  const { id, lines, fee } = await ordered()
  shop.login(ritaPin)
  shop.db.exec('UPDATE cash_sessions SET operator_id = 1')
  const issue = () => shop.invoke('storefront:order-fiscal-issue', { id })
  // The first call issues a new note, which is why nothing is reused yet.
  expect(await issue()).not.toHaveProperty('reused')
  const fiscal = { fiscalRequired: true, requestedDocumentType: 'nfce' } as const
  const items = [...lines, fee]
  const sale = await shop.invoke('sales:create', {
    ...{ ...fiscal, items, payments: [cash(75)], onlineOrderId: String(id) },
  } as SalePayload)
  // A note was asked for with the sale, but the order's own covers these goods already, so the
  // request is dropped.
  expect(sale).toMatchObject({ total: 75, fiscalRequired: false, fiscal_requested: 0 })
  expect(await issue()).toMatchObject({ reused: true })

  await cancel(shop, (sale as SaleResult).id)
  // Taking back the sale leaves the order's note standing, and somebody has to be told of that.
  expect(shop.pushes.filter(({ channel }) => channel === 'notification:center').at(-1)?.payload).toMatchObject({
    title: expect.stringMatching(/^A nota do pedido WEB-\d+ continua válida$/),
  })
})

test('the number of a product counts where it stands for what was ordered', async () => {
  shop = await openTill()
  const rice = stockProduct({ name: 'Arroz' })
  const item = { product_local_id: rice, quantity: 1, total: 5 }
  const order = {
    id: 5,
    items: [
      { ...item, name: 'Arroz' },
      { ...item, name: 'Feijão' },
      { ...item, name: 'Arroz • 5 kg' },
    ],
  }
  // Reads the order anew at each call, so it shows the effect of whatever was cached or set just
  // before.
  const products = () => onlineDetail(5).items.map(({ product_id, variant_name }) => [product_id, variant_name])
  cacheOnlineOrders([order])
  // Without a source the product number is taken as it is, even for a line with another name.
  expect(products()).toEqual([
    [rice, ''],
    [rice, ''],
    [rice, ''],
  ])
  cacheOnlineOrders([{ ...order, order_source: 'other' }])
  // From another source the name has to agree. Feijão loses the product, and what follows the name
  // of the rice becomes the variant, 5 kg.
  expect(products()).toEqual([
    [rice, ''],
    [null, ''],
    [rice, '5 kg'],
  ])
  cacheOnlineOrders([{ ...order, order_source: 'site' }])
  // On a terminal, an order of the site is held to the same comparison of names.
  setSetting('device_role', 'terminal')
  expect(products()).toEqual([
    [rice, ''],
    [null, ''],
    [rice, '5 kg'],
  ])
})
