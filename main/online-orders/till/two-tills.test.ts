/*
 * Plays out one online order being paid at two of a company's three computers, and checks who is
 * warned and what the cloud's copy of the order says afterwards. bothCharge creates the double
 * payment while one till is offline, everybody passes sales and orders round, and told reads the
 * remaining warnings. The tests then take the sales back in different orders. The order has to
 * stay paid while one sale still holds it, and become pending after the last one is gone.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SaleAgreement } from '../../../common/selling/agreement'
import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import { openCompany } from '../../../tests/company'
import { ritaPin } from '../../../tests/shop'
import { hearSales, modules, openStore, type StoreCompany, type StoreComputer } from '../store-fixtures'

let company: StoreCompany
let host: StoreComputer
let one: StoreComputer
let other: StoreComputer
let id: number

/** Dona Rita is at all three, so that a name proves nothing. An order of 30 waits for its money. */
beforeEach(async () => {
  company = await openCompany({ computers: 3, modules })
  ;[host, one, other] = company.computers as [StoreComputer, StoreComputer, StoreComputer]
  await openStore(company, 30)
  id = company.cloud.orderOnline(company.account, { items: [{ name: 'Cola', price: 30 }] }).id
  // The id must be set by now, because hearOrders sends the waiting actions of exactly this order.
  await hearOrders()
})
afterEach(() => company.close())

const there = () => company.account.store!.orders.find(order => order.id === id)!

/**
 * Each computer first reads the orders and then sends its own actions, one computer after the
 * other. What a later one sends is therefore unknown to the earlier ones until the next round.
 */
async function hearOrders(): Promise<void> {
  for (const computer of company.computers) {
    await computer.modules.checkDeliveryOnlineOrders()
    await computer.modules.flushActionsOf(id)
  }
}

/**
 * The tills exchange before the Host, so that their sales are there when it listens. The orders go
 * round twice: what the last computer sends in the first round reaches the first computer only in
 * the second.
 */
async function everybody(): Promise<void> {
  for (const computer of [one, other, host]) await computer.exchange()
  await hearSales(host)
  await hearOrders()
  await hearOrders()
}

const asked = (more: object = {}) =>
  ({
    ...{ onlineOrderId: String(id), printAfterSale: false, payments: [{ methodCode: 'cash', amount: 30 }] },
    items: [{ id: 1, quantity: 1, price: 30, online_order_item_id: 1 }],
    ...more,
  }) as unknown as SalePayload
const charge = async (computer: StoreComputer, more?: object) =>
  (await computer.invoke('sales:create', asked(more))) as SaleResult
const cancel = (computer: StoreComputer, { id: saleId }: SaleResult) =>
  computer.invoke('sales:cancel', { saleId, reason: 'Pago duas vezes', pin: ritaPin })

/**
 * Parts in brackets are cut from each message, so the expectations need only the sale numbers and
 * the fixed wording.
 */
const told = async (computer: StoreComputer) =>
  (await computer.invoke('notifications:important')).rows
    .filter(({ id }) => id.startsWith('paid-twice'))
    .map(({ message }) => message.replace(/ \(.+?\)/g, ''))

/** Both take the money, the second one without a network. */
async function bothCharge(first: StoreComputer, second: StoreComputer): Promise<[SaleResult, SaleResult]> {
  // The second till goes offline before either sale, so it cannot hear of the first payment and
  // accepts the money too. It stays offline on return; each test decides when it comes back.
  second.offline(true)
  const sales: [SaleResult, SaleResult] = [await charge(first), await charge(second)]
  await first.modules.flushActionsOf(id)
  return sales
}

const clouds = ['one that tells which sale has paid', 'an older one'] as const

// Two kinds of cloud times two orders of cancelling make four cases.
test.each(clouds.flatMap(cloud => ['first', 'second'].map(gone => [cloud, gone] as const)))(
  'one owner charges an order at two tills; with %s for a cloud, somebody is told until the %s sale is taken back',
  async (cloud, gone) => {
    const [first, second] = await bothCharge(one, other)
    // The older cloud is imitated by wiping the paying sale from the stored order. This happens
    // before the second till is back online, so that till never reads the id.
    if (cloud === 'an older one') there().payment_collected_sale_id = undefined
    other.offline(false)
    await everybody()
    expect(await told(host)).toEqual([
      `O pedido WEB-1001 foi pago pelas vendas ${first.number} e ${second.number}. Cancele uma delas e devolva o dinheiro.`,
    ])
    if (cloud !== 'an older one') expect(await told(other)).toEqual([expect.stringContaining('também recebeu')])

    const backAtFirst = () => cancel(one, first)
    const backAtSecond = () => cancel(other, second)
    // `gone` picks which sale is cancelled first; the other one follows later and must then
    // release the order.
    const [now, later] = gone === 'first' ? [backAtFirst, backAtSecond] : [backAtSecond, backAtFirst]
    await now()
    await everybody()
    expect([there().collection_status, await told(host), await told(other)]).toEqual(['paid', [], []])
    // After one cancellation the order is still held by the remaining sale, so a new charge is
    // refused even at the till whose own sale is gone.
    await expect(charge(one)).rejects.toThrow('já foi lançado')
    await later()
    await everybody()
    expect(there().collection_status).toBe('pending')
  },
)

test.each(['before', 'after'])(
  'the Host takes its own sale back %s it has heard of the other one: that one holds the order',
  async when => {
    const [first, second] = await bothCharge(host, other)
    other.offline(false)
    // The cloud hears of the second payment before the Host cancels. In the 'before' case the Host
    // itself has not yet exchanged anything, and the order must still end up with the other till's
    // sale.
    await other.modules.flushActionsOf(id)
    if (when === 'after') await everybody()
    await cancel(host, first)
    await host.modules.flushActionsOf(id)
    await everybody()
    // The other till has made one sale in this test, so the single value read here is the id that
    // the cloud must name as the payer.
    const holder = other.db.prepare('SELECT sync_uuid FROM sales').pluck().get()
    expect(there()).toMatchObject({ collection_status: 'paid', payment_collected_sale_id: holder })
    expect([await told(host), await told(other)]).toEqual([[], []])
    await cancel(other, second)
    await everybody()
    expect(there().collection_status).toBe('pending')
  },
)

test('one till takes its sale back, and somebody opens the order at the other before that hears of it: it stays paid', async () => {
  const [first] = await bothCharge(one, other)
  other.offline(false)
  await everybody()
  await cancel(one, first)
  await one.modules.flushActionsOf(id)
  expect(there().collection_status).toBe('pending')
  // The cloud says pending at this moment, but the till's own sale still blocks a second charge.
  // Once the orders are heard again, the cloud returns to paid.
  await expect(charge(other)).rejects.toThrow('já foi lançado')
  await hearOrders()
  expect(there().collection_status).toBe('paid')
})

test.each(clouds)(
  'both take their sale back, as each was told; with %s for a cloud, the order can be paid again',
  async cloud => {
    const isOld = cloud === 'an older one'
    // Called again after the Host's cancellation has been sent, so that the imitated older cloud
    // still names no paying sale when everybody listens.
    const forget = () => isOld && Object.assign(there(), { payment_collected_sale_id: undefined })
    const [first, second] = await bothCharge(host, other)
    forget()
    other.offline(false)
    await everybody()
    await cancel(host, first)
    await cancel(other, second)
    await host.modules.flushActionsOf(id)
    forget()
    await everybody()
    // With the older cloud the order is set back to pending by hand; with the newer one the two
    // cancellations have to be enough.
    if (isOld) await other.invoke('storefront:order-action', { id, action: 'mark_pending' })
    await everybody()
    expect(there().collection_status).toBe('pending')
    expect((await charge(one)).total).toBe(30)
  },
)

test('the Host gives its own payment back as a return: nobody is to give back the other one, too', async () => {
  const [first] = await bothCharge(host, other)
  other.offline(false)
  await everybody()
  expect(await told(host)).toHaveLength(1)
  const customer = await host.invoke('checkout:customer-save', { name: 'Ana Prado', phone: '18999990001' })
  const items = [{ saleItemId: 1, quantity: 1 }]
  const refund = { pin: ritaPin, refundAdminPin: ritaPin, refundConfirmed: true, creditDisposition: 'cash' } as const
  const asked = { saleId: first.id, customerId: customer.id, items, ...refund }
  // The return is created from the same request that was quoted, together with the hash of that
  // quote.
  const { quoteHash } = await host.invoke('returns:financial-quote', asked)
  await host.invoke('returns:create', { ...asked, financialReturn: true, quoteHash })
  expect(await told(host)).toEqual([])
})

test('a PIX that came in after another till had charged the order holds it once that sale is taken back', async () => {
  const pix = { methodCode: 'pix_manual', amount: 30 }
  const slow = { requestId: 'slow', payments: [pix] }
  // The agreement is made while the order is still unpaid. The later sale carries the same request
  // id and this seal, which is how it goes through although another till has charged the order by
  // then.
  const { seal } = (await other.invoke('sales:agree', asked(slow))) as SaleAgreement
  const first = await charge(one)
  await one.modules.flushActionsOf(id)
  await hearOrders()
  const paid = [{ ...pix, externalPaymentId: 'e2e' }]
  const late = await charge(other, { ...slow, payments: paid, agreement: seal })
  expect(await told(other)).toEqual([expect.stringContaining(`A venda ${late.number} também recebeu`)])

  await cancel(one, first)
  await everybody()
  expect([there().collection_status, await told(host), await told(other)]).toEqual(['paid', [], []])
  await cancel(other, late)
  await everybody()
  expect(there().collection_status).toBe('pending')
})
