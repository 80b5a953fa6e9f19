/*
 * Runs the path of an online order from end to end: a simulated cloud receives it, a polling round
 * or a call to the shop brings it in, and then pushes, kitchen tickets and the stored rows are
 * compared. Each test gets a new shop from `beforeEach`, and the variable `shop` is read by the
 * helpers at the moment they are called. Printing is replaced by a mock whose calls are counted as
 * tickets. Orders placed in the cloud are numbered from 1001 upwards, so literal ids in a test
 * depend on the order of its `place` calls.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type CleanupAction, cleanupPhrases } from '../../common/company/cleanup'
import type { Fields } from '../../common/fields'
import { openShop, ritaPin, type Shop } from '../../tests/shop'
import { getSetting, setSetting, setSettings } from '../frame/settings'
import { printHtmlDocument } from '../printing/pipeline/print'
import type { PrintResult } from '../printing/types'
import { refreshStorefrontProvisioning } from '../storefront/provisioning'
import { takingOrder } from './arriving/arrival'
import { checkDeliveryOnlineOrders } from './arriving/poll'
import { onlineDetail } from './detail'
import { cacheOnlineOrders, markSeenLocal } from './inbox'
import { onlineRows } from './list'
import { normalizeOrder } from './order'

// The rest of the module stays real. The default answer is an empty result that resolves at once,
// so a ticket succeeds unless a test queues another behaviour for the next call.
vi.mock(import('../printing/pipeline/print'), async original => ({
  ...(await original()),
  printHtmlDocument: vi.fn(async () => ({}) as PrintResult),
}))
const print = vi.mocked(printHtmlDocument)

let shop: Shop
const company = () => shop.cloud.state.companies[0]!
const place = (order?: Parameters<Shop['cloud']['orderOnline']>[1]) => shop.cloud.orderOnline(company(), order)
/**
 * As text, a stamp starting with 9999 sorts after that of an order left alone, and the random tail
 * tells two changes of one order apart. An id that the store does not hold makes this throw.
 */
const change = (id: number, fields: Fields) =>
  Object.assign(company().store!.orders.find(order => order.id === id)!, fields, {
    updated_at: `9999 ${Math.random()}`,
  })

beforeEach(async () => {
  // Clears the recorded calls but keeps the implementation, so tickets are counted from zero in
  // each test.
  print.mockClear()
  shop = await openShop({
    login: ritaPin,
    cloud: true,
    settings: { kitchen_printer_1: 'Fogão', kitchen_auto_print_online: '1' },
  })
  // The store must exist in the cloud before the shop asks about it on the next line.
  shop.cloud.openStore(company())
  await refreshStorefrontProvisioning()
})
afterEach(() => shop.close())

/**
 * Titles in the order in which they were pushed. Comparing the whole list therefore also proves
 * that nothing else was told and nothing was told twice.
 */
const told = () =>
  shop.pushes.filter(({ channel }) => channel === 'notification:center').map(({ payload }) => (payload as Fields).title)
/**
 * The number is read out of the printed HTML; a ticket without a WEB number would show up as
 * undefined.
 */
const tickets = () => print.mock.calls.map(([html]) => /WEB-\d+/.exec(html)?.[0])

/** The first round of a computer, with the history that it fetches behind it. */
async function firstRound() {
  // The round resolves before the history is complete, so the stamp that the history leaves behind
  // is awaited. Otherwise it could still be storing orders while a test places its own.
  await checkDeliveryOnlineOrders()
  await vi.waitFor(() => expect(getSetting('online_orders_history_synced_at')).not.toBe(''))
}

test('each order is told and cooked once, whichever way it comes, and none waits for the paper of another', async () => {
  await firstRound()
  // The first ticket never finishes. If telling or printing the others waited for it, the
  // expectations below would not be reached.
  print.mockImplementationOnce(() => new Promise(() => {}))
  for (const fulfillment of ['delivery', 'pickup', 'delivery'] as const) place({ fulfillment })
  // Somebody opens one before the next round hears of it.
  expect(await shop.invoke('storefront:order-detail', { id: 1002 })).toMatchObject({ items: [], refreshing: true })
  // Opening answers at once and fetches the order behind the caller's back, so its notice has to
  // be waited for.
  await vi.waitFor(() => expect(told()).toEqual(['Novo pedido WEB-1002']))
  // The cloud returns three orders, but 1002 came in and was marked as seen when it was opened.
  // That leaves 1001 and 1003 as new and unseen.
  expect(await checkDeliveryOnlineOrders()).toMatchObject({ ok: true, count: 3, newOrders: 2, unseenCount: 2 })
  await checkDeliveryOnlineOrders()
  expect(told()).toEqual(['Novo pedido WEB-1002', 'Novo pedido WEB-1001', 'Novo pedido WEB-1003'])
  expect(tickets().sort()).toEqual(['WEB-1001', 'WEB-1002', 'WEB-1003'])
  // A third way in, by direct call, has to recognise what the round has already handled.
  expect(await shop.invoke('delivery:order:arrived', { order: { id: 1001 } })).toEqual({ ok: true, duplicate: true })
  const detail = shop.pushes.find(({ channel }) => channel === 'storefront:order-detail-updated')
  expect(detail?.payload).toMatchObject({ id: 1002, detail: { seen_by: 'Dona Rita', items: [{ quantity: 1 }] } })
})

test('a new computer cooks what nobody has accepted yet, and nothing of last week', async () => {
  place()
  // The inner `place` runs first and supplies the id. The four orders are 1001 untouched, 1002 in
  // preparation, 1003 unpaid since 2020 and 1004 delivered; all are listed, yet just 1001 is told.
  change(place().id, { status: 'preparing' })
  change(place().id, { status: 'awaiting_payment', created_at: '2020-03-04 12:00:00' })
  place({ fields: { status: 'delivered' } })
  await firstRound()
  expect(told()).toEqual(['Novo pedido WEB-1001'])
  expect(onlineRows().total).toBe(4)

  // Afterwards one that another till has accepted is news, too.
  place({ fields: { status: 'confirmed' } })
  await checkDeliveryOnlineOrders()
  expect(told()).toEqual(['Novo pedido WEB-1001', 'Novo pedido WEB-1005'])
})

test('what was stored when the program ended, or came with the history, is still told', async () => {
  await firstRound()
  const order = place()
  // The history stores the order without telling it: one row, no notice. The next round must still
  // notice that it was never announced.
  await shop.invoke('sales:sync-online-history', { force: true })
  expect([onlineRows().total, told()]).toEqual([1, []])
  expect(await shop.invoke('sales:sync-online-history')).toEqual({ ok: true, cached: true })
  await checkDeliveryOnlineOrders()
  expect(told()).toEqual([`Novo pedido ${order.order_number}`])

  // SQLite counts each row written on this connection, even when the values stay the same. An
  // equal count thus proves that a repeated round and a forced history write nothing.
  const changes = () => shop.db.prepare('SELECT total_changes()').pluck().get()
  const before = [changes(), shop.pushes.length]
  await checkDeliveryOnlineOrders()
  await shop.invoke('sales:sync-online-history', { force: true })
  expect([changes(), shop.pushes.length]).toEqual(before)
})

test('an order that this till takes by phone is no news to it, unless its answer is lost', async () => {
  await firstRound()
  const ask = () => shop.invoke('delivery:phone-order:create', { fulfillment: 'delivery', items: [], customer: {} })
  await ask()
  // The round runs while the order is still being taken, before its id 1002 is handed back. It
  // must not announce an order that this till is about to receive as its own.
  await takingOrder(
    async () => {
      place()
      await checkDeliveryOnlineOrders()
      return { id: 1002 }
    },
    order => order,
  )
  await checkDeliveryOnlineOrders()
  // Nor is anybody reminded of it a minute later.
  shop.db.exec("UPDATE online_order_inbox SET announced_at = '2020-01-01'")
  await checkDeliveryOnlineOrders()
  expect([told(), onlineRows().total]).toEqual([[], 2])
  // The cloud creates order 1003, but the till never gets the answer and so cannot know it as its
  // own. Being told by the next round is then the way to learn of it.
  shop.cloud.when('/api/storefront/phone-order', { as: 'lost', once: true })
  await ask()
  await checkDeliveryOnlineOrders()
  expect(told()).toEqual(['Novo pedido TEL-1003'])
})

test('while the store learns of goods that somebody wants by phone, other orders are told', async () => {
  await firstRound()
  await shop.invoke('products:save', { data: { name: 'Pizza', price: 35, stock: 5 } })
  const body = { error: 'Cardápio não sincronizado.' }
  // The refusal happens once: the till sends its goods to the store and asks again. The delay of
  // 800 ms on that sync keeps the phone order open long enough for a round to run in between.
  shop.cloud.when('/api/storefront/phone-order', { status: 422, body, once: true })
  shop.cloud.when('/api/storefront/items/sync', { late: 800, once: true })
  const taken = shop.invoke('delivery:phone-order:create', { items: [{ id: 1, name: 'Pizza', price: 35 }] })
  // Without this wait the other order might be placed before the sync has begun, and the test
  // would prove nothing about the time in between.
  await vi.waitUntil(() => shop.cloud.calls.some(({ route }) => route === '/api/storefront/items/sync'))
  place()
  await checkDeliveryOnlineOrders()
  expect(told()).toEqual(['Novo pedido WEB-1001'])
  expect(await taken).toMatchObject({ order: { total_cents: 3500 } })
})

test('the kitchen without paper is told what it misses; switched off, it gets nothing', async () => {
  const arrive = (order: Fields) => shop.invoke('delivery:order:arrived', { order })
  // A failed ticket does not undo the arrival: the answer stays `ok`, carries the printer's
  // message, and a second arrival of order 7 counts as a duplicate.
  print.mockRejectedValueOnce(new Error('Sem papel.'))
  const items = [{ item_name: 'Pizza', variation_label: 'Grande', quantity: 2 }]
  const failure = 'Impressora da cozinha “Fogão”: Sem papel.'
  expect(await arrive({ id: 7, items })).toEqual({ ok: true, printed: false, printError: failure })
  const notices = shop.pushes.filter(({ channel }) => channel === 'notification:center')
  expect(notices.at(-1)?.payload).toMatchObject({ body: `PEDIDO 7: 2x Pizza • Grande. ${failure}`, route: '/delivery' })
  expect(await arrive({ id: 7 })).toEqual({ ok: true, duplicate: true })
  // Without a usable id the order normalizes to `remote_id` 0 and is ignored.
  expect(await arrive({})).toEqual({ ok: false, ignored: true })
  setSetting('kitchen_auto_print_online', '0')
  expect(await arrive({ id: 8 })).toEqual({ ok: true, printed: false, printError: '' })
  // A missing printer is treated like the switch being off: no ticket and no error either.
  setSettings({ kitchen_auto_print_online: '1', kitchen_printer_1: '' })
  expect(await arrive({ id: 9 })).toEqual({ ok: true, printed: false, printError: '' })
})

test('whoever looks at an order hears that its ticket was on its way when the program ended', async () => {
  await firstRound()
  setSetting('active_business_model', 'delivery')
  print.mockRejectedValueOnce(new Error('O programa está encerrando.'))
  place()
  await checkDeliveryOnlineOrders()
  const notice = async () =>
    (await shop.invoke('notifications:important')).rows.find(({ remoteId }) => remoteId === 1001)
  const message = 'Ana Prado • Entrega / motoboy • Pagamento na entrega'
  expect(await notice()).toMatchObject({ message, route: '/delivery?order=1001' })
  // Marks the ticket as belonging to another run of the program, as after a restart. The hint to
  // check the kitchen then appears, but the ticket is not printed a second time.
  shop.db.exec("UPDATE online_order_inbox SET ticket_run = 'the one before' WHERE ticket_run IS NOT NULL")
  expect(await notice()).toMatchObject({ message: `Confira se a cozinha recebeu • ${message}` })
  expect(print).toHaveBeenCalledTimes(1)
})

test('the list answers where the live question fails, and half an answer moves no cursor', async () => {
  await firstRound()
  place()
  // The answer succeeds and names the latest id, but brings no orders. Had the cursor moved to
  // 1001, the following round would not find that order any more.
  shop.cloud.when('/api/storefront/orders/live', { status: 200, body: { latestId: 1001 }, once: true })
  expect(await checkDeliveryOnlineOrders()).toMatchObject({ count: 0 })
  shop.cloud.when('/api/storefront/orders/live', { status: 500, once: true })
  expect(await checkDeliveryOnlineOrders()).toMatchObject({ count: 1, newOrders: 1 })
  expect(told()).toHaveLength(1)
  setSetting('auth_token', '')
  expect(await checkDeliveryOnlineOrders()).toEqual({ ok: false, disabled: true, pendingCreation: true })
})

test('an order whose number can’t be, and one from the future, hold up nothing behind them', async () => {
  await firstRound()
  // 1e30 is no safe integer, so `orderIdOf` gives 0 for it, and the two orders placed after it
  // must still come through.
  place({ fields: { id: 1e30 } })
  const [future, known] = [place(), place()]
  // If the cursor followed this stamp to 2999, neither the cancellation nor the new order below
  // would count as later.
  future.updated_at = '2999-01-01 12:00:00'
  await checkDeliveryOnlineOrders()
  expect(told()).toHaveLength(2)
  // The cloud's own clock goes on from here.
  Object.assign(known, { status: 'cancelled', updated_at: known.updated_at.replace(/$/, '1') })
  const { order_number } = place()
  await checkDeliveryOnlineOrders()
  expect([told().at(-1), onlineDetail(known.id).sale.status]).toEqual([`Novo pedido ${order_number}`, 'cancelled'])
})

// Each row pairs a raw copy with the fields it must yield. For id 9, "R$ 1.012,50" is read as
// 1012.5, and as no cents were sent they become 101250. An id of 0 falls through to `remote_id` 7,
// and any text in `paid_at`, even "ontem", means paid.
test.each([
  [
    { id: 5 },
    { order_number: 'WEB-5', customer_name: 'Cliente online', status: 'created', payment_label: 'Não informado' },
  ],
  [
    { order_id: '6', total: 12.5 },
    { remote_id: 6, total_cents: 1250 },
  ],
  [
    { id: 9, total: 'R$ 1.012,50' },
    { total: 1012.5, total_cents: 101_250 },
  ],
  [
    { id: 0, remote_id: 7, total_cents: 990, paid_at: 'ontem' },
    { remote_id: 7, total: 9.9, collection_status: 'paid' },
  ],
  [
    { payment_method: 'cash_on_delivery', payment_detail_method: 'pix' },
    { remote_id: 0, payment_label: 'Pagamento na entrega • Pix' },
  ],
  [
    { id: 8, total: 'muito', customer_name: {}, status: [] },
    { total: 0, customer_name: 'Cliente online', status: 'created' },
  ],
  ['nothing', { remote_id: 0 }],
])('the cloud says %j', (copy, order) => expect(normalizeOrder(copy)).toMatchObject(order))

test('a copy replaces what it says, and nothing else; the same one again writes nothing', () => {
  const order = {
    id: 1,
    status: 'created',
    notes: 'Sem cebola',
    items: [{ id: 3, name: 'Pizza', quantity: 3, total: 30 }],
  }
  // All five entries are counted, but the three without an id are not stored. Order 2 is stored
  // yet not fresh, because it is already delivered.
  expect(cacheOnlineOrders([order, {}, 'x', null, { id: 2, status: 'delivered' }])).toMatchObject({
    ...{ count: 5, changed: 2, fresh: [{ remote_id: 1 }] },
  })
  expect(markSeenLocal(1, 'Ana')).toMatchObject({ seen_by: 'Ana' })
  const { seen_at } = markSeenLocal(1, 'Léo')!
  // A waiting approval is laid over the stored copy: the cloud still says `created`, while the
  // detail below shows `confirmed` and `accepted`.
  shop.db.exec(
    `INSERT INTO online_order_outbox (remote_id, action, created_at, updated_at) VALUES (1, 'approve', '', '')`,
  )
  const changes = () => shop.db.prepare('SELECT total_changes()').pluck().get()
  // The total is new, so this counts as a change; notes and items are absent from the copy and
  // must survive. The item's price of 10 below comes from 30 for 3 pieces.
  expect(cacheOnlineOrders([{ id: 1, status: 'created', total: 30 }])).toMatchObject({ changed: 1, fresh: [] })
  const before = changes()
  expect(cacheOnlineOrders([{ id: 1, status: 'created', total: 30 }])).toMatchObject({ changed: 0 })
  markSeenLocal(1, 'Léo')
  expect(changes()).toBe(before)
  expect(onlineDetail(1)).toMatchObject({
    sale: { id: 'online:1', status: 'confirmed', approval_status: 'accepted', seen_at, seen_by: 'Léo', total: 30 },
    order: { notes: 'Sem cebola', local_pending_action: 'approve' },
    items: [{ id: 3, name: 'Pizza', price: 10, total: 30, product_id: null }],
  })
  expect(() => onlineDetail(9)).toThrow('Pedido online não encontrado no cache.')
  // Page 0 is raised to 1 and the size cut to 200. Order 2 still counts as unseen, since
  // `delivered` is not among the closed statuses.
  expect(onlineRows({ pageSize: 500, page: 0 })).toMatchObject({ page: 1, pageSize: 200, pages: 1, unseenCount: 1 })
  expect(onlineRows({ search: 'web-2', unseenOnly: true })).toMatchObject({ rows: [{ remote_id: 2, unseen: true }] })
})

test('whoever was forgotten does not come back with the history', async () => {
  change(place().id, { status: 'completed' })
  await firstRound()
  // The stored copy is searched as well as the column, because personal details could remain in
  // its JSON.
  const customers = () => onlineRows().rows.map(row => [row.customer_name, row.order_json.includes('Acácias')])
  expect(customers()).toEqual([['Ana Prado', true]])
  const clean = (action: CleanupAction) =>
    shop.invoke('data:cleanup-execute', { action, pin: ritaPin, confirmation: cleanupPhrases[action] })
  await clean('all_customers')
  // The cloud still has the customer's name, so a forced history is what could bring it back.
  await shop.invoke('sales:sync-online-history', { force: true })
  expect(customers()).toEqual([['Cliente removido', false]])
  await clean('all_data')
  await shop.invoke('sales:sync-online-history', { force: true })
  expect(customers()).toEqual([])
})
