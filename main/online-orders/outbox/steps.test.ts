/*
 * Runs the way of an order between this computer and a simulated cloud, through the same calls
 * that the screens make. A test places orders in the cloud, fetches them with a poll, takes steps
 * here and then compares three things: the stored order, the cloud's own order and the notices
 * that were pushed. Faults are set on the cloud by path, and passes of the outbox are run by hand
 * to see what is retried, held back or given up.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Fields } from '../../../common/fields'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { refreshStorefrontProvisioning } from '../../storefront/provisioning'
import { checkDeliveryOnlineOrders } from '../arriving/poll'
import { onlineDetail } from '../detail'
import { onlineRows } from '../list'
import { flushSeenAcks, flushViewAcks } from './acknowledgements'
import { hasArrived } from './has-arrived'
import { flushOrderActions, reviveOrderActions } from './send-actions'

let shop: Shop
/**
 * Looked up at each call, because every test gets a new shop.
 */
const company = () => shop.cloud.state.companies[0]!
const place = (order?: Parameters<Shop['cloud']['orderOnline']>[1]) => shop.cloud.orderOnline(company(), order).id
/**
 * This is the cloud's own object and not a copy, so a test can change it to play the customer or
 * another till.
 */
const there = (id: number) => company().store!.orders.find(order => order.id === id)!

beforeEach(async () => {
  shop = await openShop({ login: ritaPin, cloud: true })
  // The store has to be open in the cloud before the shop asks for its provisioning.
  shop.cloud.openStore(company())
  await refreshStorefrontProvisioning()
})
afterEach(() => shop.close())

/**
 * One step begins only when the former one is through, so their ids in the outbox follow the order
 * of the arguments. A step that fails keeps the later ones from being tried.
 */
const take = (id: number, ...actions: string[]) =>
  actions.reduce<Promise<unknown>>(
    (before, action) => before.then(() => shop.invoke('storefront:order-action', { id, action })),
    Promise.resolve(),
  )
/**
 * Steps marked as sending count too, or one in the middle of its request would look done.
 */
const waiting = () =>
  statement<number>(state.db, "SELECT count(*) FROM online_order_outbox WHERE status IN ('pending', 'sending')")
    .pluck()
    .get()!
/** Whatever is on its way arrives, or doesn't. */
const sent = () => vi.waitFor(async () => expect(await flushOrderActions()).not.toHaveProperty('busy'), { interval: 5 })
const told = () =>
  shop.pushes
    .filter(({ channel }) => channel === 'notification:center')
    .map(({ payload }) => `${(payload as Fields).title} ${(payload as Fields).body}`)

test('without a network an order goes on here; the cloud then hears each step once, in order, also after a crash', async () => {
  const [one, other] = [place(), place()]
  await checkDeliveryOnlineOrders()
  // The fault lasts until the returned function is called, unless it was set for one time only.
  const cut = shop.cloud.when('*', { as: 'cut' })
  await take(one, 'approve', 'prepare', 'ready')
  await take(other, 'approve')
  await sent()
  // Three steps of the first order and one of the other wait. The order already stands at “ready”
  // here while the cloud still has it as “created”.
  expect([onlineDetail(one).sale.status, there(one).status, waiting()]).toEqual(['ready', 'created', 4])

  // The program ended in the middle of a request.
  shop.db.exec("UPDATE online_order_outbox SET status = 'sending' WHERE id = 1")
  // Only pending steps are picked for sending. Left at “sending”, the first step would be passed
  // over and the second would go before it.
  reviveOrderActions(shop.db)
  cut()
  // The answer to the second step is lost, and the third waits for it.
  shop.cloud.when(`/api/storefront/orders/${one}/action`, { as: 'lost', once: true })
  // A lost answer ends the first pass for all orders. In the second pass the step has been tried
  // before, so the order is read first, and a step found there isn't sent again. That is why no
  // name appears twice in the cloud's list of steps.
  await sent()
  await sent()
  expect([there(one), there(other)]).toMatchObject([
    { status: 'ready', steps: ['approve', 'prepare', 'ready'] },
    { status: 'confirmed', steps: ['approve'] },
  ])
  expect([waiting(), told().filter(text => text.includes('não'))]).toEqual([0, []])
})

test('what the cloud can’t take yet holds up its own order alone', async () => {
  const [one, other] = [place(), place()]
  await checkDeliveryOnlineOrders()
  // A 500 is still an answer, unlike a cut line, so the pass leaves this order and goes on to the
  // next. The two steps that wait at the end are both of the first order.
  const busy = shop.cloud.when(`/api/storefront/orders/${one}/action`, { status: 500 })
  await take(one, 'approve', 'prepare')
  await take(other, 'approve')
  await sent()
  expect([there(one).status, there(other).status, waiting()]).toEqual(['created', 'confirmed', 2])
  // A status that goes straight to the cloud would overtake them.
  const direct = { id: one, status: 'cancellation_requested', message: '' }
  await expect(shop.invoke('storefront:order-status', direct)).rejects.toThrow('ainda não recebeu')
  busy()
  // With the fault gone, the same call first delivers the two waiting steps and then its own
  // status.
  await shop.invoke('storefront:order-status', direct)
  expect(there(one)).toMatchObject({ status: 'cancellation_requested', steps: ['approve', 'prepare'] })
  expect(onlineDetail(one).sale.status).toBe('cancellation_requested')
})

test('an order that the cloud does not show before a second try gets its step all the same', async () => {
  const id = place()
  await checkDeliveryOnlineOrders()
  const busy = shop.cloud.when(`/api/storefront/orders/${id}/action`, { status: 500 })
  await take(id, 'approve')
  await sent()
  busy()
  // Only reading the order fails here, not the action. A refusal of that reading counts as knowing
  // nothing, and the step is sent anyway; taken as the step's own refusal, it would end the step
  // and tell the staff.
  shop.cloud.when(`/api/storefront/orders/${id}`, { status: 404, body: { error: 'Não encontrado.' } })
  await sent()
  expect([there(id).status, waiting(), told().filter(text => text.includes('não'))]).toEqual(['confirmed', 0, []])
})

test('the customer had cancelled: the steps taken here come off, and somebody is told', async () => {
  const id = place()
  await checkDeliveryOnlineOrders()
  const cut = shop.cloud.when('*', { as: 'cut' })
  await take(id, 'approve', 'prepare')
  await sent()
  // Changed in the cloud alone: this computer still has the order as approved and in preparation.
  Object.assign(there(id), { status: 'cancelled', preparation_status: 'cancelled' })
  cut()
  await sent()
  // The approval is back at “pending”, so the fields that the steps had laid over the order were
  // taken off and not merely overwritten by the new status.
  expect(onlineDetail(id).sale).toMatchObject({
    ...{ status: 'cancelled', approval_status: 'pending', preparation_status: 'cancelled' },
  })
  expect(waiting()).toBe(0)
  expect(told().at(-1)).toMatch(/^Pedido WEB-1001 foi cancelado .*O cliente cancelou este pedido/)
})

test.each([
  ['an unknown action', 'dance', 'Ação do pedido inválida.'],
  ['one that is not written as it is', ' approve', 'Ação do pedido inválida.'],
  ['an order that nobody knows here', 'approve', 'Pedido não encontrado no cache local.'],
  ['no order', 'approve', 'Pedido inválido.'],
])('%s changes nothing', async (what, action, message) => {
  // The first word decides before “nobody” does: “no order” becomes 0, the order that nobody knows
  // becomes 77, and the others get a real one, so that only the action can be at fault.
  const id = what.startsWith('no') ? 0 : what.includes('nobody') ? 77 : place()
  await checkDeliveryOnlineOrders()
  await expect(take(id, action)).rejects.toThrow(message)
  expect(waiting()).toBe(0)
})

// The columns are the action, the status before it, the order in the cloud and the answer.
// Approving leads to “confirmed”, place 0 on the usual way. From “created”, which has no place and
// counts as -1, an order at “ready”, place 2, has gone past it: true. From “ready” the step leads
// back, so finding “ready” there proves nothing: false.
test.each([
  ['approve', 'created', { status: 'created' }, false],
  ['approve', 'created', { status: 'ready' }, true],
  ['approve', 'created', { status: 'cancelled' }, false],
  ['approve', 'ready', { status: 'ready' }, false],
  ['approve', 'ready', { status: 'confirmed' }, true],
  ['cancel', 'ready', { status: 'cancelled' }, true],
  ['mark_paid', 'ready', { status: 'ready', collection_status: 'pending' }, false],
  ['mark_paid', 'created', { status: 'preparing', collection_status: 'paid' }, true],
  ['mark_pending', 'ready', { status: 'awaiting_payment', collection_status: 'pending' }, true],
])('the cloud has heard of %s after %s when the order is %j there: %s', (action, from, order, heard) =>
  expect(hasArrived(action, from, order)).toBe(heard),
)

test('an order that waits is called again after a while, until somebody begins it at any till', async () => {
  shop.clock.set('2026-07-31T15:00:00Z')
  const ids = [place(), place(), place(), place()]
  const poll = async (seconds: number) => {
    shop.clock.advance(seconds * 1000)
    // Emptied before each poll, so that a result holds only the notices of that poll.
    shop.pushes.length = 0
    await checkDeliveryOnlineOrders()
    return told().map(text => /(Novo pedido|Pedido) WEB-\d+( aguardando)?/.exec(text)?.[0])
  }
  expect(await poll(0)).toHaveLength(4)
  expect(await poll(30)).toEqual([])
  Object.assign(there(ids[3]!), { status: 'preparing', updated_at: '9999' })
  await shop.invoke('online-orders:mark-seen', { id: ids[2] })
  // Fifty seconds after the first call, two of the four are called again: the third was opened
  // here and the fourth is being prepared. Ten seconds later the two are quiet again.
  expect(await poll(20)).toEqual(['Pedido WEB-1002 aguardando', 'Pedido WEB-1001 aguardando'])
  expect(await poll(10)).toEqual([])
})

test('the cloud hears once that an order came, and each time that somebody opens it; an idle shop writes nothing', async () => {
  const id = place()
  await checkDeliveryOnlineOrders()
  // The history is fetched in the background; its writes would otherwise fall into the count
  // below.
  await vi.waitFor(() => expect(getSetting('online_orders_history_synced_at')).not.toBe(''))
  expect(await flushSeenAcks()).toMatchObject({ sent: 1, pending: 0 })
  shop.cloud.when('/api/storefront/orders/seen', { status: 500, once: true })
  await shop.invoke('online-orders:mark-seen', { id })
  expect(await flushViewAcks()).toMatchObject({ ok: false, failed: 1, pending: 1 })
  // The order counts as seen here at once, although the cloud has yet to hear of it.
  expect(await shop.invoke('online-orders:queue-status')).toMatchObject({ localCached: 1, unseen: 0, pendingViews: 1 })
  await flushViewAcks()
  await checkDeliveryOnlineOrders()
  // SQLite's total_changes() counts the rows changed over this connection since it was opened, so
  // even a write that stores the same value again would show.
  const writes = () => [shop.db.prepare('SELECT total_changes()').pluck().get(), shop.pushes.length]
  const before = writes()
  await Promise.all([flushSeenAcks(), flushViewAcks(), flushOrderActions(), checkDeliveryOnlineOrders()])
  expect(writes()).toEqual(before)
  expect(there(id).seen_by).toBe('Dona Rita')
})

test('at the counter only the customer’s own code gives out the order', async () => {
  const id = place({ fulfillment: 'pickup', paid: true })
  await checkDeliveryOnlineOrders()
  const verify = (code: string) => shop.invoke('online-orders:pickup-verify', { id, code })
  await expect(verify('00-10')).rejects.toThrow('Digite os 6 números')
  await expect(verify('123456')).rejects.toThrow('Código de retirada incorreto.')
  // The status is 200, but “ok: false” in the body has to count as a failure all the same.
  const failed = { status: 200, body: { ok: false, error: 'Código vencido.' }, once: true }
  shop.cloud.when(`/api/storefront/orders/${id}/pickup-verify`, failed)
  await expect(verify('001001')).rejects.toThrow('Código vencido.')
  // Without its hyphens the input is 00100199. Its first six digits, 001001, are the code, and the
  // two after them don't matter.
  expect(await verify('00-10-0199')).toMatchObject({ status: 'completed', requiresPayment: false })
  expect(onlineRows().rows[0]).toMatchObject({ status: 'completed' })
})

test('the store’s list, its messages and its pages', async () => {
  const id = place()
  // The first answer comes from what is stored here, which is nothing yet, while the orders are
  // still being fetched.
  expect(await shop.invoke('storefront:orders', { limit: 30 })).toMatchObject({
    rows: [],
    pageSize: 30,
    refreshing: true,
  })
  await vi.waitFor(() => expect(onlineRows().total).toBe(1))
  await shop.invoke('storefront:send-order-message', { id, message: 'Já sai!' })
  expect(await shop.invoke('storefront:order-messages', { id })).toMatchObject({ rows: [{ message: 'Já sai!' }] })
  await expect(shop.invoke('storefront:order-messages', {})).rejects.toThrow('Pedido inválido.')
  const { url } = await shop.invoke('storefront:open-order', { token: 'a b&c' })
  // Unescaped, the “&” would end the token and begin another parameter.
  expect(url).toBe(`${shop.cloud.url}/empresa/pedido.php?token=a%20b%26c`)
  // The first call may answer before the number is known, so its result is left aside and the call
  // is repeated until the number is there.
  await shop.invoke('storefront:store-number')
  await vi.waitFor(async () =>
    expect(await shop.invoke('storefront:store-number')).toMatchObject({ number: company().code, offline: false }),
  )
})
