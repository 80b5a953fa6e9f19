/*
 * Plays publishing through from saved products to what a simulated cloud store ends up with. Each
 * test gets a fresh shop with an open store, changes products through the shop's channels or
 * straight in the database, publishes, and then compares what the store offers and which requests
 * reached it. The requests pile up in one list that sent() empties, so where it is called decides
 * what the next look counts.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { JsonRecord as Json } from '../../../common/json'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { cleanupEverything } from '../../cleanup/scopes'
import { cacheStorefrontProvisioning } from '../provisioning'
import { publishChanges } from './background'
import { attendPublishing } from './product-queue'
import { type PublishRequest, syncStorefront } from './publish'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
  shop.cloud.openStore(company())
  cacheStorefrontProvisioning({ created: true, slug: 'loja' })
})
// The publisher is detached before the shop closes, so that no queued publish runs into a closed
// one.
afterEach(() => {
  attendPublishing(null)
  return shop.close()
})

const company = () => shop.cloud.state.companies[0]!
/**
 * Saves through the same channel as the program, published unless the data says otherwise, and
 * returns the id for later edits.
 */
const save = async (data: Json, id?: number) => {
  const saved = await shop.invoke('products:save', {
    id,
    data: { unit: 'UN', storefront_published: 1, ...data },
  } as never)
  return Number((saved as Json).id)
}
const run = (sql: string) => shop.db.exec(sql)

/** What customers can order, and for how much. */
const offered = () =>
  Object.values(company().store!.published!.items)
    .filter(({ published }) => published)
    .map(({ name, price, stock }) => `${name} ${price} ${stock}`)

/** How many products each request had since the last look. */
function sent(): number[] {
  // Counts only the requests that carry products, but clears the whole list, those to other routes
  // included.
  const items = shop.cloud.calls.filter(({ route }) => route === '/api/storefront/items/sync')
  const sizes = items.map(({ body }) => (body.items as Json[]).length)
  shop.cloud.calls.length = 0
  return sizes
}
const publish = async (request?: PublishRequest) => {
  const { ok, count, queued } = await syncStorefront(request)
  return { ok, count, queued }
}

test('the store follows the shop, and is told nothing twice', async () => {
  const rice = await save({ name: 'Arroz', price: 10, stock: 5 })
  const beans = await save({ name: 'Feijão', price: 8, stock: 5 })
  await save({ name: 'Sal', price: 2, stock: 5 })
  await syncStorefront()
  expect(offered()).toEqual(['Arroz 10 5', 'Feijão 8 5', 'Sal 2 5'])
  sent()

  // SQLite counts every row changed on this connection. An equal number before and after shows
  // that an idle publish writes nothing, not even a note of its own.
  const writes = () => shop.db.prepare('SELECT total_changes()').pluck().get()
  const before = writes()
  expect(await publish()).toEqual({ ok: true, count: 0, queued: false })
  expect([writes(), shop.cloud.calls.length]).toEqual([before, 0])

  await save({ price: 12 }, rice)
  await shop.invoke('products:delete', { id: beans, pin: ritaPin })
  // Not everything that sells stamps the product.
  run("UPDATE products SET stock = 4 WHERE name = 'Sal'")
  await syncStorefront()
  // One request with three products: the new price, the deleted one as withdrawn, and the stock
  // that was changed without a new updated_at.
  expect([offered(), sent()]).toEqual([['Arroz 12 5', 'Sal 2 4'], [3]])

  await syncStorefront({ everything: true })
  // Even when everything is sent, the deleted product isn't: the store has already been told of
  // it.
  expect(sent()).toEqual([2])

  cleanupEverything()
  await syncStorefront()
  expect([offered(), company().store!.published!.categories]).toEqual([[], {}])
  expect(await publish()).toMatchObject({ count: 0 })
})

test('500 products at a time; after a lost answer the rest goes, and what was lost', async () => {
  await save({ name: 'Arroz', price: 10, stock: 5 })
  const columns = 'unit, price, storefront_published, created_at, updated_at'
  // The first product serves as the pattern for 1199 more, which makes 1200.
  run(`INSERT INTO products (name, ${columns}) WITH numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers LIMIT 1199)
    SELECT 'Produto ' || n, ${columns} FROM numbers JOIN products ON products.id = 1`)
  const stop = shop.cloud.when('/api/storefront/items/sync', { as: 'lost' })
  shop.cloud.when('/api/storefront/items/sync', { late: 0, once: true })
  expect(await publish()).toEqual({ ok: false, count: 0, queued: true })
  stop()
  sent()
  // Nothing had been confirmed before, so all 1200 are still due and go as 500, 500 and 200.
  expect(await publish()).toEqual({ ok: true, count: 1200, queued: false })
  expect(sent()).toEqual([500, 500, 200])
})

test('a product that the store refuses keeps no other one out, and is told once', async () => {
  for (const name of ['Arroz', 'Feijão', 'Sal', 'Açúcar']) await save({ name, price: 2, stock: 1 })
  // SQL reads the old values on the right side, so updated_at gets the former name and not the
  // empty one.
  run("UPDATE products SET name = '', updated_at = name WHERE name = 'Feijão'")
  // The first request is turned down as too large, so the three good products have to arrive by
  // later ones.
  shop.cloud.when('/api/storefront/items/sync', { status: 413, body: { error: 'Envio grande demais.' }, once: true })
  expect(await publish()).toMatchObject({ ok: true, count: 3 })
  expect(offered()).toHaveLength(3)
  expect(shop.pushes.filter(({ channel }) => channel === 'notification:center')).toHaveLength(1)
  // The refused product isn't tried again while it stays unchanged, so there is nothing left to
  // send.
  expect(await publish()).toMatchObject({ ok: true, count: 0 })
  // With nothing that it takes, the store itself may be closed to everybody.
  run("UPDATE products SET name = '', updated_at = name WHERE name = 'Sal'")
  // Sal alone has changed, so this time nothing at all is accepted. That counts as a failure and
  // stays queued.
  expect(await publish()).toMatchObject({ ok: false, queued: true })
})

test('sizes have their own stock and colour, the product’s price where they have none, and end with a word', async () => {
  const sizes = (rows: Json[]) => ({ name: 'Camiseta', price: 50, variants: rows })
  const size = (name: string, more: Json) => ({ name, attributes: { size: name, color: 'Azul' }, stock: 3, ...more })
  const id = await save(sizes([size('P', {}), size('M', { price: 60 })]))
  // A price of 0 means none to sizeOf, so P has to come out at the product's 50.
  run("UPDATE product_variants SET price = 0 WHERE name = 'P'")
  await syncStorefront()
  const known = () =>
    Object.values(company().store!.published!.variations).map(({ name, price, stock, active, attributes }) => [
      ...[name, price, stock, active],
      (attributes as Json).color,
    ])
  expect(known()).toEqual([
    ['P', 50, 3, true, 'Azul'],
    ['M', 60, 3, true, 'Azul'],
  ])
  run("UPDATE product_variants SET active = 0 WHERE name = 'M'")
  shop.cloud.when('/api/storefront/variations/sync', { as: 'lost', once: true })
  // The product itself got through, hence ok and a count of 1, but its sizes stay queued until the
  // next publish.
  expect(await publish()).toEqual({ ok: true, count: 1, queued: true })
  expect(await publish()).toEqual({ ok: true, count: 1, queued: false })
  // The ended size remains known to the store with stock 0 and inactive, while the product's own
  // list below names P alone.
  expect(known()[1]).toEqual(['M', 60, 0, false, 'Azul'])
  expect(company().store!.published!.items[id]).toMatchObject({ variations: [{ name: 'P' }] })
})

test('photos follow behind, each once, also after the line was cut', async () => {
  // Any text will do as content, since a WebP data address of modest length is passed on without
  // being decoded.
  const photo = (text: string) => `data:image/webp;base64,${Buffer.from(text).toString('base64')}`
  await save({ name: 'Arroz', price: 10, image_path: photo('arroz') })
  run(`UPDATE products SET image_path = '${photo('arroz')}'`)
  const kept = () => shop.cloud.state.files.size
  // They let go first whoever is being served.
  const patient = { timeout: 10_000 }
  // Counts requests that carried a photo, whether or not the store accepted them; kept() counts
  // the files it really holds.
  const photos = () =>
    shop.cloud.calls.filter(({ body }) => (body.items as Json[] | undefined)?.some(({ imageData }) => imageData)).length
  // The goods go ahead, so that the 503 below meets the request with the photo.
  await syncStorefront()

  shop.cloud.when('/api/storefront/items/sync', { status: 503, once: true })
  await syncStorefront({ includeImages: true })
  await vi.waitFor(() => expect(photos()).toBe(1), patient)
  // Leaves time for a file to turn up wrongly before none is expected.
  await pause(50)
  expect(kept()).toBe(0)
  // No images are asked for here, yet the photo goes: it was still due.
  await syncStorefront()
  await vi.waitFor(() => expect(kept()).toBe(1), patient)
  await syncStorefront({ includeImages: true, everything: true })
  await pause(50)
  // One failed and one successful request. Asking for everything again adds none, because the
  // photo's signature is unchanged.
  expect(photos()).toBe(2)
})

test('goods whose order another till has charged are told again: the store holds them back no longer', async () => {
  await save({ name: 'Arroz', price: 10, stock: 5 })
  await save({ name: 'Sal', price: 2, stock: 5 })
  const order = shop.cloud.orderOnline(company(), { items: [{ name: 'Arroz', price: 10 }] })
  // Ties the ordered item to product 1, Arroz.
  Object.assign(order.items[0]!, { product_local_id: 1 })
  await shop.invoke('online-orders:sync')
  await syncStorefront()
  sent()
  // Its stock had come before.
  run(
    `INSERT INTO sales (number, online_order_id, subtotal, total, payment_method, created_at)
    VALUES ('1', '${order.id}', 10, 10, 'cash', '2026-01-02')`,
  )
  await syncStorefront()
  const { items, stockOrderIds } = shop.cloud.calls.find(({ route }) => route.endsWith('/items/sync'))!.body
  // Arroz is told again although its row hasn't changed, and the order's id goes along as text.
  // Sal stays out.
  expect([(items as Json[]).map(({ name }) => name), stockOrderIds]).toEqual([['Arroz'], [String(order.id)]])
})

test('an order of goods that the store doesn’t know goes again once it does; a lost answer is none to repeat', async () => {
  await save({ name: 'Arroz', price: 10, stock: 5 })
  const order = () => shop.invoke('delivery:phone-order:create', { items: [{ id: 1, name: 'Arroz', price: 10 }] })
  // The words of the refusal matter: withCurrentCatalog publishes and repeats only for a message
  // that speaks of the catalogue or of synchronizing.
  const refuse = () =>
    shop.cloud.when('/api/storefront/phone-order', {
      status: 422,
      body: { error: 'Cardápio não sincronizado.' },
      once: true,
    })
  // The second time it lacks what it has confirmed.
  for (const _ of [1, 2]) {
    refuse()
    expect(await order()).toMatchObject({ order: { total_cents: 1000 } })
    // The first round sends the product because it is new. In the second nothing is due, so the
    // count is 0 and everything is sent once more.
    expect(sent()).toEqual([1])
  }
  shop.cloud.when('/api/storefront/phone-order', { as: 'lost', once: true })
  expect(await order()).toMatchObject({ order: null })
  // No publish and no second attempt follow a lost answer. The order did arrive, which makes three
  // with the two before.
  expect([sent(), company().store!.orders.length]).toEqual([[], 3])
})

test('many quick edits are one publish; a terminal leaves it to the Host', async () => {
  publishChanges()
  for (const name of ['Arroz', 'Feijão', 'Sal']) await save({ name, price: 2, stock: 1 })
  // The queue waits 900 ms after the first save, so the limit has to be well above that.
  await vi.waitFor(() => expect(offered()).toHaveLength(3), 3000)
  // The later saves joined the timer that was already running.
  expect(sent()).toEqual([3])

  run("INSERT OR REPLACE INTO settings (key, value) VALUES ('device_role', 'terminal')")
  run('UPDATE products SET price = 9')
  expect(await shop.invoke('storefront:sync')).toMatchObject({ ok: true, skipped: true })
  // The price change remains unsent, although the answer was ok.
  expect(sent()).toEqual([])
})
