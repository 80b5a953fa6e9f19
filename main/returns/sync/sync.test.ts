/*
 * Runs the exchange of returns between one till and a simulated cloud, both opened anew for each
 * test. The helpers at the top play the other registers, read what the cloud holds and ask the
 * till what it still owes or has not sent. Several tests delay or drop an answer and change
 * something here in between, to show that an older answer does not undo it. Expected stock and
 * quantities follow from the starting values set before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { sharedCatalogKeyForProduct } from '../../catalog/keys/keys'
import { getSetting, setSetting } from '../../frame/settings'
import { openTill, stockProduct } from '../../sale/sale-fixtures'
import { syncLocalData } from '../../sync/push/local-data'
import { returnCustomerKey } from '../keys'
import { knownCustomer, sell } from '../money/money-fixtures'
import { enqueueProductReturnOutbox } from '../outbox'

/**
 * `crate` is filled in before each test, so it must be read while a test runs and not when the
 * file loads.
 */
const keys = { beer: 'b'.repeat(64), crate: '', shirt: 'd'.repeat(64) }

let shop: Shop
let ana: number
let beer: number
let crate: number
beforeEach(async () => {
  shop = await openTill({ cloud: true })
  ana = knownCustomer('Ana Lúcia')
  // The crate is made before the beer, which refers to its id. This order also decides the order
  // of the stock figures that a test below reads by id.
  crate = stockProduct({ name: 'Engradado', price: 30, stock: 20 })
  // It gets its key with the first exchange.
  keys.crate = sharedCatalogKeyForProduct({ id: crate })
  const inCrates = { returnable_enabled: 1, return_product_id: crate }
  beer = stockProduct({ name: 'Cerveja', price: 50, cloud_sync_key: keys.beer, ...inCrates })
  const row = {
    revision: 1,
    stockRevision: 1,
    deleted: false,
    updatedAt: '',
    imageUrl: '',
    imageSha256: '',
    photos: [],
  }
  // The cloud starts with the same stock as the till, 100 beers and 20 crates, so a difference
  // later comes from what the test did.
  company().catalog.set(keys.beer, { ...row, catalogKey: keys.beer, product: { stock: 100 } })
  company().catalog.set(keys.crate, { ...row, catalogKey: keys.crate, product: { stock: 20 } })
})
afterEach(() => shop.close())

/**
 * These are functions because `shop` is replaced before each test; a value kept from one test
 * would belong to a closed shop.
 */
const company = () => shop.cloud.state.companies[0]!
const shared = () => shop.cloud.sharedReturns(company())
const inCloud = (key: string) => company().catalog.get(key)!.product.stock
const records = (kind: string) => [...shared().records.values()].filter(row => row.kind === kind).map(row => row.fields)
const outbox = async () => {
  const { pending, failed, rows } = await shop.invoke('returns:outbox-status', { pin: ritaPin })
  return { pending, failed, errors: rows.map(row => row.last_error).filter(Boolean) }
}
const sync = async () => (await syncLocalData()).summary!.returns
const owed = async () => (await shop.invoke('returns:pending', { pin: ritaPin })).map(row => row.quantity_remaining)

/**
 * It is not set back between tests, so no two events told here share a uuid.
 */
let told = 0
/** What another register of the company did. */
const elsewhere = (type: string, data: object) =>
  shop.cloud.takeReturnEvents(company(), [{ eventUuid: `other-${++told}`, type, data: { ...data } }])
/**
 * The customer key and sale uuid fit nothing at this till, so by default the customer is found by
 * name, in spite of capitals and a missing accent. What is `asked` is spread last and wins over
 * the defaults.
 */
const soldElsewhere = (obligationId: string, asked = {}) =>
  elsewhere('obligation.upsert', {
    ...{ obligationId, customerKey: 'its own', customerName: 'ANA LUCIA', saleUuid: 'there', quantityIssued: 3 },
    ...{ sourceProductCatalogKey: keys.beer, returnProductCatalogKey: keys.crate, originRegisterCode: 'CX-02' },
    ...asked,
  })

test('what happens without a network waits, and counts once though the answer is lost', async () => {
  const down = shop.cloud.when('/api/returns/sync', { status: 503, body: { error: 'Fora do ar' } })
  // The sale leaves two crates owed and the quick return brings one back, which makes two events
  // that wait.
  await sell(shop, { items: [{ id: beer, quantity: 2 }], customerId: ana, returnableDepositMode: 'unpaid' }, 100)
  await shop.invoke('returns:quick-return', { returnableId: 1, quantity: 1, pin: ritaPin })
  expect(await sync()).toMatchObject({ ok: false, pending: 2, error: 'Fora do ar' })
  expect(await outbox()).toEqual({ pending: 2, failed: 0, errors: [] })
  down()

  // This time the cloud takes the events but its answer does not arrive. The next run sends both
  // again, and the crate stock is 20 + 1 = 21, not 22.
  const lost = shop.cloud.when('/api/returns/sync', { as: 'lost' })
  expect(await sync()).toMatchObject({ ok: false, pending: 2 })
  lost()
  expect(await sync()).toMatchObject({ ok: true, sent: 2, confirmed: 2, pending: 0, totalMaterialized: 0 })
  expect(await sync()).toMatchObject({ ok: true, sent: 0 })
  expect(inCloud(keys.crate)).toBe(21)
  expect(records('obligation')).toMatchObject([{ quantityReturned: 1, status: 'partial' }])
  expect(await owed()).toEqual([1])
  expect(
    shop.db.prepare('SELECT sync_status, stock_delta FROM product_returns JOIN product_return_items').raw().get(),
  ).toEqual(['synced', 1])
})

test('a crate sold at another register comes back here, once its product is known', async () => {
  // Of these four records only `o-1` can be taken in at first. `o-2` names a product that is not
  // here yet, `o-3` a customer nobody knows, and the return hangs on `o-2`.
  soldElsewhere('o-1')
  soldElsewhere('o-2', { returnProductCatalogKey: keys.shirt })
  soldElsewhere('o-3', { customerName: 'Ninguém' })
  elsewhere('return.record', {
    returnId: 'r-1',
    items: [{ itemKey: 'i', catalogKey: keys.shirt, obligationId: 'o-2', quantity: 1 }],
  })
  // Four records at two to a page make the two pages expected below.
  shared().pageSize = 2
  expect(await sync()).toMatchObject({ ok: true, pages: 2, hasMore: false, totalMaterialized: 1 })
  expect(await owed()).toEqual([3])

  // With the product here, `o-2` and its return follow, which makes the 2. Of its three containers
  // one came back, so 2 are owed beside the 3 of `o-1`. The stock stays 5, since the return does
  // not move it.
  stockProduct({ name: 'Garrafão', stock: 5, cloud_sync_key: keys.shirt })
  expect(await sync()).toMatchObject({ ok: true, totalMaterialized: 2 })
  expect(await owed()).toEqual([2, 3])
  expect(shop.db.prepare('SELECT stock FROM products ORDER BY id').pluck().all()).toEqual([20, 100, 5])

  // Returnable 1 is `o-1`, the first to be stored. The last sync shows that a settled container is
  // not opened again by the cloud's answer.
  await shop.invoke('returns:quick-return', { returnableId: 1, quantity: 3, pin: ritaPin })
  await sync()
  expect(await outbox()).toMatchObject({ pending: 0 })
  expect(records('obligation')[0]).toMatchObject({ status: 'settled', quantityReturned: 3 })
  await sync()
  expect(await owed()).toEqual([2])
})

test('a customer of another register is found by whatever fits one alone', async () => {
  // Document and phone are stored with punctuation, while the rows below bring them without it or
  // with other spacing.
  shop.db.exec(`UPDATE customers SET document = '123.456.789-09', whatsapp = '(11) 98765-4321' WHERE id = ${ana}`)
  // Two customers with the same name: a name that fits both must choose neither.
  for (const name of ['Bia', 'Bia']) knownCustomer(name)
  const found = [
    { customerKey: returnCustomerKey({ document: '12345678909' }) },
    { customerDocument: '12345678909' },
    { customerPhone: '11 98765 4321' },
    { customerName: 'ANA LUCIA' },
  ]
  // The empty name takes away the default one, so each row has a single hint to be found by.
  for (const [index, known] of found.entries()) soldElsewhere(`o-${index}`, { customerName: '', ...known })
  soldElsewhere('o-two', { customerName: 'Bia' })
  // The four single hints are taken in and `o-two` is not, which keeps the count at 4.
  expect(await sync()).toMatchObject({ ok: true, totalMaterialized: found.length })
  expect(shop.db.prepare('SELECT DISTINCT customer_id FROM customer_returnables').pluck().all()).toEqual([ana])
})

test('crates of two lines of the same product belong to a line each', async () => {
  const juice = stockProduct({ name: 'Suco', price: 5, cloud_sync_key: keys.shirt })
  const line = { id: juice, quantity: 1 }
  // The note keeps the second juice on a line of its own, so the sale has two lines of one
  // product.
  await sell(shop, { items: [line, { ...line, note: 'Gelado' }], customerId: ana }, 10)
  const saleUuid = shop.db.prepare('SELECT sync_uuid FROM sales').pluck().get()
  // There are three obligations for two lines. The first two take a line each in order of id, and
  // the third finds none free and is stored with null.
  for (const id of ['o-1', 'o-2', 'o-3']) soldElsewhere(id, { saleUuid, sourceProductCatalogKey: keys.shirt })
  expect(await sync()).toMatchObject({ ok: true, totalMaterialized: 3 })
  const lines = shop.db.prepare('SELECT sale_item_id FROM customer_returnables ORDER BY id').pluck().all()
  expect(lines).toEqual([...shop.db.prepare('SELECT id FROM sale_items ORDER BY id').pluck().all(), null])
  expect(lines).toHaveLength(3)
})

test('a return that was settled at another register can only be cancelled there', async () => {
  const items = [{ itemKey: 'i', catalogKey: keys.beer, quantity: 1, disposition: 'restock', stockDelta: 1 }]
  // A completed refund from another register is what makes the cancellation below fail at this
  // one.
  elsewhere('return.record', { returnId: 'r-1', refundStatus: 'completed', originRegisterCode: 'CX-02', items })
  await sync()
  const cancel = () => shop.invoke('returns:cancel', { returnId: 1, reason: 'Engano', pin: ritaPin })
  await expect(cancel()).rejects.toThrow('Esta devolução foi acertada no caixa CX-02. Cancele-a nesse caixa.')
  // Once the other register has cancelled it and this one has heard of it, asking again is no
  // error and changes nothing.
  elsewhere('return.cancel', { returnId: 'r-1', reason: 'Engano' })
  await sync()
  expect(await cancel()).toMatchObject({ idempotent: true })
  // Neither the return, whose item carries a stock delta of 1, nor its cancellation leaves a trace
  // in the stock.
  expect(shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(beer)).toBe(100)
})

test('what is cancelled while the answer is on its way stays cancelled', async () => {
  const { detail } = await shop.invoke('returns:create', {
    ...{ returnType: 'customer', customerId: ana, reasonCode: 'defective', pin: ritaPin },
    items: [{ productId: beer, quantity: 1, destination: 'restock' }],
  })
  await sync()
  expect(await outbox()).toMatchObject({ pending: 0 })
  // A higher revision makes the cloud send this return again, still as active, in the next answer.
  shared().records.get(`return:${detail.sync_uuid}`)!.revision = ++shared().revision
  shop.cloud.when('/api/returns/sync', { late: 300, once: true })
  const running = sync()
  // The first call belongs to the sync above and the second to the one now running. Cancelling
  // before the second call is out would send the cancellation along with it and miss the case.
  await vi.waitFor(
    () => expect(shop.cloud.calls.filter(call => call.route === '/api/returns/sync').length).toBe(2),
    5000,
  )
  await shop.invoke('returns:cancel', { returnId: detail.id!, reason: 'Engano', pin: ritaPin })
  await running
  // The late answer says active, but the cancellation waits in the outbox, so the row is passed
  // over and the return is still `pending`.
  expect(shop.db.prepare('SELECT status, sync_status FROM product_returns').raw().get()).toEqual([
    'cancelled',
    'pending',
  ])
  await sync()
  expect(shop.db.prepare('SELECT status, sync_status FROM product_returns').raw().get()).toEqual([
    'cancelled',
    'synced',
  ])
  // One beer came back to stock and the cancellation took it out again, so the cloud is at 100
  // once more.
  expect(inCloud(keys.beer)).toBe(100)
})

test('crates that come back while the answer is on its way are not owed again', async () => {
  await sell(shop, { items: [{ id: beer, quantity: 2 }], customerId: ana, returnableDepositMode: 'unpaid' }, 100)
  await sync()
  const [crates] = shared().records.values()
  crates!.revision = ++shared().revision
  // Calls are counted from here, so that the request of the first sync does not end the wait below
  // too early.
  const before = shop.cloud.calls.length
  shop.cloud.when('/api/returns/sync', { late: 300, once: true })
  const running = sync()
  await vi.waitFor(() => expect(shop.cloud.calls.slice(before).map(call => call.route)).toContain('/api/returns/sync'))
  await shop.invoke('returns:quick-return', { returnableId: 1, quantity: 1, pin: ritaPin })
  // The events were gathered before the crate came back, so none was sent. The late answer still
  // speaks of two crates owed, yet 2 - 1 = 1 stays.
  expect(await running).toMatchObject({ ok: true, sent: 0 })
  expect(await owed()).toEqual([1])
  await sync()
  expect([await owed(), records('obligation')[0]!.quantityReturned]).toEqual([[1], 1])
})

test('an answer for the company that was left is not written into the next one', async () => {
  soldElsewhere('o-1')
  // This event is there to show that the answer does not confirm it either: it must still be
  // pending at the end.
  enqueueProductReturnOutbox({ action: 'obligation.discard', returnSyncUuid: 'x' })
  shop.cloud.when('/api/returns/sync', { late: 200, once: true })
  const running = syncLocalData()
  await vi.waitFor(() => expect(shop.cloud.calls.some(call => call.route === '/api/returns/sync')).toBe(true))
  // Another token stands for another company. It is set only after the request has left, so the
  // answer belongs to the former one.
  setSetting('auth_token', 'another')
  await expect(running).rejects.toThrow('A empresa foi trocada')
  // Nothing of the answer is kept, and no error is noted, because the note would land in the
  // settings of the next company.
  expect([await outbox(), await owed(), getSetting('returns_last_sync_error')]).toEqual([
    { pending: 1, failed: 0, errors: [] },
    [],
    '',
  ])
})

test('an event that nobody can read, or that the cloud refuses, holds up no other', async () => {
  enqueueProductReturnOutbox({ action: 'return.cancel', returnSyncUuid: 'x' })
  // The update has no condition and must run while this event is the only one in the outbox. A
  // lone brace is not valid JSON, so the event cannot be read.
  shop.db.exec("UPDATE product_return_outbox SET payload_json = '{', event_uuid = 'broken'")
  enqueueProductReturnOutbox({ action: 'obligation.cancel', returnSyncUuid: 'refused' })
  enqueueProductReturnOutbox({ action: 'obligation.discard', returnSyncUuid: 'fine' })
  shared().refuses['obligation.cancel'] = 'Pendência desconhecida.'
  // The unreadable event is not sent, which leaves two: one confirmed, one refused. `pending` is 2
  // here because it counts failed events too, while `outbox` below tells the two states apart.
  expect(await sync()).toMatchObject({ ok: true, sent: 2, confirmed: 1, rejected: 1, pending: 2 })
  expect(await outbox()).toEqual({
    pending: 0,
    failed: 2,
    errors: ['Pendência desconhecida.', 'O evento broken possui dados inválidos.'],
  })
  // A cloud that does not know the route is no failure of the events. The run is skipped, and both
  // failed ones go on waiting.
  shop.cloud.when('/api/returns/sync', { status: 404 })
  expect(await sync()).toEqual({ ok: false, skipped: true, reason: 'cloud_update_required', pending: 2 })
})
