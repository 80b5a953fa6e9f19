/*
 * Runs the delivery channels against a shop with a cloud whose answers can be refused, delayed,
 * cut or lost. Most of it follows one edit: kept here, waiting, sent, then replaced by the cloud's
 * copy or dropped after a refusal. The rest covers phone orders and marketplace commands, where a
 * lost answer must not pass for a refusal, and what reports and the dashboard show without a line.
 * Each test starts from a new shop with Rita logged in.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../common/fields'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { getSetting, setSetting } from '../frame/settings'
import { stockProduct } from '../sale/sale-fixtures'
import { flushStorefrontPending } from '../storefront/pending'
import { cachedStorefrontProvisioning, refreshStorefrontProvisioning } from '../storefront/provisioning'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
})
afterEach(() => shop.close())

const company = () => shop.cloud.state.companies[0]!
/**
 * The store is created in the cloud alone; the shop learns of it through the refresh, so both
 * steps are needed.
 */
async function openStore() {
  shop.cloud.openStore(company())
  await refreshStorefrontProvisioning()
}
/**
 * Undefined means that the cloud never got the list, which is something else than an empty one.
 */
const inCloud = (list: string) => company().store?.lists[list]?.map(({ name }) => name)
const notices = () =>
  shop.pushes.filter(({ channel }) => channel === 'notification:center').map(({ payload }) => (payload as Fields).body)
const ana = { name: 'Ana', phone: '18 99999-0001' }
const rui = { name: 'Rui', phone: '18 99999-0002' }

test('what was saved before there was a store goes as soon as there is one, whoever created it', async () => {
  // The same phone and a name that differs only in capitals and spaces make one driver, and the
  // first spelling stays.
  expect(await shop.invoke('delivery:drivers:save', { rows: [ana, { ...ana, name: ' ANA ' }] })).toMatchObject({
    ...{ rows: [ana], queued: true, pendingCreation: true },
  })
  await shop.invoke('delivery:settings:save', { enabled: false, ownDeliveryBaseFeeCents: 500 })
  await shop.invoke('delivery:waiters:save', { rows: [{ name: 'Léo' }] })
  // Waiters are for a shop without a store, too.
  expect([inCloud('waiters'), inCloud('delivery-drivers')]).toEqual([['Léo'], undefined])

  shop.cloud.openStore(company())
  // Nobody created the store from this shop: the flush itself finds out that there is one and
  // sends what waited.
  expect(await flushStorefrontPending()).toMatchObject({ ok: true, created: true })
  expect(inCloud('delivery-drivers')).toEqual(['Ana'])
  expect(await shop.invoke('delivery:settings')).toMatchObject({
    ...{ ownDeliveryEnabled: false, ownDeliveryBaseFeeCents: 500, offline: false },
  })
  expect(cachedStorefrontProvisioning()).toMatchObject({ created: true, slug: 'mercearia-da-rita' })

  const { calls } = shop.cloud
  // With nothing left to send, a second flush must neither call the cloud nor change a row.
  // SQLite's `total_changes()` counts the rows changed since the connection was opened, so an
  // equal number means no writing.
  const [asked, written] = [calls.length, shop.db.prepare('SELECT total_changes()').pluck().get()]
  await flushStorefrontPending()
  expect([calls.length, shop.db.prepare('SELECT total_changes()').pluck().get()]).toEqual([asked, written])
})

type Behaviour = Parameters<Shop['cloud']['when']>[1]

// `waits` tells whether the edit stays for another try, `notice` whether the operator hears of it.
// Only the refusal of the content itself, 422, is final; login, server and line may recover, so
// those edits wait silently.
test.each<[string, Behaviour, { waits: boolean; notice: boolean }]>([
  ['is refused', { status: 422, body: { error: 'Placa inválida.' } }, { waits: false, notice: true }],
  ['meets an expired login', { status: 401, body: { error: 'Entre novamente.' } }, { waits: true, notice: false }],
  ['meets a broken server', { status: 500, body: { error: 'Falha.' } }, { waits: true, notice: false }],
  ['gets half an answer', { as: 'half' }, { waits: true, notice: false }],
])('a change that %s', async (_, behaviour, { waits, notice }) => {
  await openStore()
  // `when` gives back a function that ends the behaviour, called further down to let the cloud
  // recover.
  const settle = shop.cloud.when('/api/storefront/delivery-zones', behaviour)
  const zones = shop.invoke('storefront:save-delivery-zones', { rows: [{ name: 'Centro' }] })
  // A refusal reaches the caller in the cloud's own words. In the other cases the saving succeeds
  // with the rows as they are kept here.
  if (notice) await expect(zones).rejects.toThrow('Placa inválida.')
  else expect(await zones).toEqual([{ name: 'Centro' }])
  expect(getSetting('storefront_pending_delivery_zones') !== '').toBe(waits)
  expect(notices()).toEqual(notice ? ['Áreas de entrega por CEP: Placa inválida.'] : [])

  // It holds up nothing behind it, unless there is no line.
  const drivers = await shop.invoke('delivery:drivers:save', { rows: [ana] })
  // The trouble is set for the zones route alone. After half an answer the drivers stay queued all
  // the same; after 422, 401 or 500 they go through.
  expect(drivers.queued).toBe(behaviour.as === 'half')
  settle()
  await flushStorefrontPending()
  // The refused areas were dropped, so they never arrive, even with the cloud well again.
  expect([inCloud('delivery-zones'), inCloud('delivery-drivers')]).toEqual([waits ? ['Centro'] : undefined, ['Ana']])
})

test('an edit made while the one before is under way stays, here and in the cloud', async () => {
  await openStore()
  shop.cloud.when('/api/storefront/delivery-drivers', { late: 100, once: true })
  const first = shop.invoke('delivery:drivers:save', { rows: [ana] })
  // After 30 of the 100 milliseconds the first request is still open when the second edit is made.
  await wait(30)
  const second = shop.invoke('delivery:drivers:save', { rows: [ana, rui] })
  await Promise.all([first, second])
  // Were the first answer to clear the waiting edit or to overwrite the cache, Rui would be
  // missing in one of the two places.
  expect(inCloud('delivery-drivers')).toEqual(['Ana', 'Rui'])
  expect((await shop.invoke('delivery:drivers:list')).rows).toMatchObject([ana, rui])
})

test('neither an older list nor an answer without one takes the place of what lies here', async () => {
  await openStore()
  await shop.invoke('delivery:drivers:save', { rows: [ana] })
  // The first reading starts a refresh, the pause lets its answer land, and the second reading
  // shows what the cache holds after it.
  const shown = async () => {
    await shop.invoke('delivery:drivers:list')
    await wait(60)
    shop.clock.advance(400_000)
    return (await shop.invoke('delivery:drivers:list')).rows.map(({ name }) => name)
  }
  // A success without `rows` says nothing about the drivers and must not empty the list.
  const cut = shop.cloud.when('/api/storefront/delivery-drivers', { status: 200, body: {} })
  expect(await shown()).toEqual(['Ana'])
  cut()
  // The last reading began a refresh too. It gets time to end, as it could otherwise use up the
  // single 503 set next.
  await wait(60)

  // Saved without a line: the cloud still has the list of before.
  const gone = shop.cloud.when('/api/storefront/delivery-drivers', { status: 503, once: true })
  expect(await shop.invoke('delivery:drivers:save', { rows: [ana, rui] })).toMatchObject({
    queued: true,
    offline: true,
  })
  gone()
  // The cloud answers again, but with Ana alone. As long as the edit waits, that older list must
  // not replace it.
  expect(await shown()).toEqual(['Ana', 'Rui'])

  company().store!.lists['delivery-drivers'] = [{ id: 9, name: 'Zé' }]
  // Emptying the setting takes the waiting edit away, and from then on the cloud's list counts,
  // even though it names somebody else.
  setSetting('storefront_pending_delivery_drivers', '')
  expect(await shown()).toEqual(['Zé'])
})

test('points and profile: what waits goes before the cloud is asked', async () => {
  await openStore()
  // Of 25 points 20 are kept, here and in the cloud, and the last of them is the twentieth that
  // was given.
  const many = Array.from({ length: 25 }, (_, index) => ({ name: `Ponto ${index + 1}` }))
  const gone = shop.cloud.when('/api/storefront/delivery-points', { status: 503 })
  expect(await shop.invoke('delivery:points:save', { rows: many })).toMatchObject({ queued: true, offline: true })
  // Reading still works while the cloud is out of order, with a warning beside the rows.
  expect(await shop.invoke('delivery:points:list')).toMatchObject({ offline: true, warning: expect.any(String) })
  gone()
  // This reading sends the waiting points before it asks, so the cloud's answer already holds
  // them. `localFirst: false` marks an answer that did not come from the cache.
  const { rows, ...points } = await shop.invoke('delivery:points:list')
  expect([rows.length, rows[19]?.name, points.localFirst, inCloud('delivery-points')?.length]).toEqual([
    ...[20, 'Ponto 20', false, 20],
  ])

  // The kitchen switch and the mode are brought into line: `delivery_tables` with a kitchen
  // becomes `delivery_tables_kitchen`.
  const asked = { mode: 'delivery_tables', kitchenEnabled: true, reviewsEnabled: false }
  const saved = { mode: 'delivery_tables_kitchen', reviewsEnabled: false, ordersByWhatsappEnabled: true }
  expect(await shop.invoke('delivery:operation-profile:save', asked)).toMatchObject({ ...saved, queued: false })
  expect(await shop.invoke('delivery:operation-profile')).toMatchObject(saved)
  // Here the mode wins over the switch: a shop that only ships has no tables, whatever was asked.
  expect(
    await shop.invoke('delivery:operation-profile:save', { mode: 'retail_shipping', tablesEnabled: 1 }),
  ).toMatchObject({ ...{ mode: 'retail_shipping', tablesEnabled: false, businessVertical: 'retail' } })
})

test('the till changes only what it was told to; whoever sends no areas leaves them', async () => {
  await openStore()
  const zones = [{ name: 'Centro' }]
  await shop.invoke('delivery:coverage:save', { settings: { ownDeliveryPerKmCents: 150 }, zones })
  // Only bands are sent this time. The price of 150 per km and the areas stay from the saving
  // before, and the reach becomes 12 km, where the new band ends.
  const saved = await shop.invoke('delivery:coverage:save', { settings: { radiusBands: [{ max_km: 12 }] } })
  expect(saved).toMatchObject({
    queued: false,
    rows: zones,
    settings: { ownDeliveryPerKmCents: 150, ownDeliveryMaxKm: 12 },
  })
  // The store's own form is always whole.
  expect(await shop.invoke('storefront:save-delivery-settings', { radiusBands: [{ max_km: 3 }] })).toMatchObject({
    ...{ enabled: false, ownDeliveryPerKmCents: 0 },
  })
})

test('a phone order: a refusal is one, and a lost answer is none', async () => {
  // The item below refers to this product by id 1.
  stockProduct({ name: 'Pizza', price: 49.9 })
  const order = {
    fulfillment: 'delivery',
    customer: ana,
    items: [{ id: 1, name: 'Pizza', price: 49.9, quantity: 1 }],
  }
  const send = () => shop.invoke('delivery:phone-order:create', order)
  // Unlike an edit of a list, an order is not kept for later: without a store the call fails and
  // tells the operator what to do.
  await expect(send()).rejects.toThrow('Sem internet, registre este pedido')
  await openStore()
  // Each wrong value replaces one field of an otherwise good item, and numbers written as text are
  // checked like numbers.
  for (const wrong of [{ price: '-1' }, { quantity: -1 }, { quantity: '1e9' }])
    await expect(
      shop.invoke('delivery:phone-order:create', { ...order, items: [{ ...order.items[0], ...wrong }] }),
    ).rejects.toThrow('Confira')
  // 49.9 reais become 4990 cents.
  expect(await send()).toMatchObject({ order: { order_number: 'TEL-1001', total_cents: 4990 } })

  shop.cloud.when('/api/storefront/phone-order', {
    status: 422,
    body: { error: 'Endereço fora da área de entrega.' },
    once: true,
  })
  await expect(send()).rejects.toThrow('Endereço fora da área')
  // In these cases nobody here can tell whether the order was taken, so the call reports
  // `unanswered` instead of failing, which would invite a second order. With TEL-1001, the lost
  // and the half one make the three counted below.
  for (const as of ['lost', 'half', 'rubbish'] as const) {
    shop.cloud.when('/api/storefront/phone-order', { as, once: true })
    expect(await send()).toMatchObject({ order: null, unanswered: true })
  }
  // Each was asked for once, and the last one did nothing.
  expect(company().store?.orders).toHaveLength(3)

  // Nobody was there to take it.
  setSetting('api_url', 'http://127.0.0.1:9')
  // Where no connection came about, the order cannot have arrived, so this is a plain error and
  // not an `unanswered`.
  await expect(send()).rejects.toThrow('Não foi possível alcançar')
})

test('who may ask the marketplaces for what', async () => {
  await openStore()
  const order = shop.cloud.orderOnline(company(), { source: 'ifood' })
  // `as never` lets the test pass routes that the types forbid, such as a list or an unknown name.
  const ask = (route: unknown, data?: Fields) => shop.invoke('delivery:channel430', { route, data } as never)
  expect(await ask('finance', { provider: 'ifood', kind: 'sales' })).toMatchObject({ result: { sales: [{}] } })
  expect(await shop.invoke('delivery:overview428', { report: true })).toMatchObject({
    total: 1,
    channels: [{}, {}, {}, {}],
  })

  shop.cloud.when('/api/storefront/channels428', { status: 200, body: { ok: true }, once: true })
  // A success without the list of orders is an error; showing it as an empty overview would read
  // as "no orders".
  await expect(shop.invoke('delivery:overview428')).rejects.toThrow('sem a lista')

  shop.login(julianaPin)
  // Juliana may see and accept orders, so the refusals below come from the single route or action
  // and not from the channel's own guard.
  expect(await ask('orders', { provider: 'ifood', page: 1 })).toMatchObject({ rows: [{ id: order.id }] })
  await ask('command', { id: order.id, action: 'accept', requestKey: 'a' })
  expect(order.status).toBe('confirmed')
  // The same report that gave Rita four channels leaves the field out for her altogether.
  expect(await shop.invoke('delivery:overview428', { report: true })).not.toHaveProperty('channels')
  // A list reads like a text, and capitals may mean the same to the cloud.
  for (const spelt of [(text: string) => text, (text: string) => [text]]) {
    await expect(ask(spelt('finance'))).rejects.toThrow('Sem permissão para consultar o financeiro.')
    // Cancelling is tried in small letters, in capitals and, on the second round, as a list, so a
    // check that compares exact text alone would let one through.
    for (const action of ['cancel', 'CANCEL', 'request_driver', 'refund', spelt('cancel')])
      await expect(ask(spelt('command'), { id: order.id, action })).rejects.toThrow('Somente o administrador pode')
    for (const route of ['requests', 'request-response'])
      await expect(ask(spelt(route))).rejects.toThrow('Somente o administrador pode revisar')
  }
  // The route must be one of the known names; a path that leads elsewhere is turned down before it
  // is used.
  await expect(ask('../sync/push')).rejects.toThrow('Consulta inválida.')
  await expect(shop.invoke('delivery:settings:save', { enabled: false })).rejects.toThrow('não tem permissão')
})

test('a command to a marketplace: a refusal is one, a lost answer is none, and its key is carried out once', async () => {
  await openStore()
  const order = shop.cloud.orderOnline(company(), { source: 'ifood' })
  const data = { id: order.id, action: 'accept', requestKey: 'a' }
  const accept = (requestKey: string) =>
    shop.invoke('delivery:channel430', { route: 'command', data: { ...data, requestKey } })
  // The command is carried out and only its answer is lost, which is why the order is confirmed
  // below although the caller saw nothing.
  shop.cloud.when('/api/delivery430/command', { as: 'lost', once: true })
  expect(await accept('a')).toMatchObject({ unanswered: true })
  expect(order.status).toBe('confirmed')
  // The repeated key stands for the same command, so it succeeds without accepting the order
  // twice.
  expect(await accept('a')).toMatchObject({ ok: true })
  // A new key is a new command, and an order that is already confirmed cannot be accepted again.
  await expect(accept('b')).rejects.toThrow('O canal recusou')
})

test('reports: the last answer without a line, and no more of them than anybody asks for', async () => {
  await openStore()
  shop.cloud.orderOnline(company())
  const today = { from: '2020-01-01', to: '', channel: null }
  const { summary } = await shop.invoke('delivery:driver-report', today)
  expect(summary).toMatchObject({ orders_count: 1 })
  // Days 10 to 49 give 40 different filters. Some are no real dates, which does not matter: each
  // only has to make a key of its own.
  for (let day = 10; day < 50; day++) await shop.invoke('delivery:driver-report', { from: `2020-02-${day}` })
  const kept = "SELECT count(*) FROM settings WHERE key LIKE 'fast_remote_driver_report%'"
  // With the report before the loop, 41 were asked for, yet the settings under this head stop at
  // 60 rows.
  expect(shop.db.prepare(kept).pluck().get()).toBe(60)

  shop.cloud.when('*', { as: 'cut' })
  // The latest filters are among those still kept, so their rows appear without a line.
  expect(await shop.invoke('delivery:driver-report', { from: '2020-02-49' })).toMatchObject({
    offline: true,
    rows: [{}],
  })
  // These filters were never asked for, so there is nothing to show: an empty list marked offline,
  // and no error.
  expect(await shop.invoke('delivery:driver-report', { from: '1999' })).toMatchObject({ offline: true, rows: [] })
})

test('the dashboard shows the orders that this computer knows until the cloud answers', async () => {
  const add = shop.db.prepare(
    "INSERT INTO online_order_inbox (remote_id, fulfillment, status, total, cached_at) VALUES (?, ?, ?, 10, '')",
  )
  add.run(1, 'delivery', 'created')
  add.run(2, 'delivery', 'completed')
  add.run(3, 'pickup', 'created')
  // The pickup order is left out, the higher id comes first, and of the two deliveries only the
  // one that is not completed is pending. No store was opened, hence `offline`.
  expect(await shop.invoke('delivery:dashboard', {})).toMatchObject({
    ...{ rows: [{ id: 2, source: 'local-cache' }, { id: 1 }], stats: { pending: 1 }, offline: true },
  })
})
