/*
 * Runs a company's Host and a till against a real cloud over HTTP and checks what each is told. A
 * new cloud starts before every test, so revisions, stock and queues begin anew. Most steps go
 * through the routes, as a register would; some read or change the company's state directly, where
 * no route would show or allow it. Within a test the order of requests matters, since each builds
 * on the state that the earlier ones left.
 */
import { createHash } from 'node:crypto'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { twoComputers } from './computer'
import type { Json } from './state'

/**
 * The empty object only satisfies the destructuring; beforeEach fills all four before a test reads
 * them.
 */
let { cloud, company, host, till }: Awaited<ReturnType<typeof twoComputers>> = {} as never
beforeEach(async () => {
  ;({ cloud, company, host, till } = await twoComputers())
})
afterEach(() => cloud.close())

/**
 * A catalog key must be 64 lowercase hex digits or the push is refused, so the repeated letters
 * have to lie between a and f.
 */
const rice = 'a'.repeat(64)
const combo = 'b'.repeat(64)
/**
 * With "replace" the stock sent here counts as the new stock; with "preserve" the cloud keeps its
 * own for a product that it already has.
 */
const product = (catalogKey: string, fields: Json = {}, stockMode = 'replace') => ({
  catalogKey,
  stockMode,
  product: { name: 'Arroz', stock: 10, active: 1, variants: [], ...fields },
})
const pushCatalog = (...products: Json[]) => host.post('/api/sync/catalog/push', { products })
/**
 * Reads the cloud's own state, not an answer, and gives undefined for an unknown product.
 */
const stockOf = (key: string) => company.catalog.get(key)?.product.stock

test('the first computer is the Host; the others follow its master data change by change', async () => {
  const roles = await Promise.all([host, till].map(one => one.get('/api/sync/device-role')))
  expect(roles.map(({ deviceRole }) => (deviceRole as Json).role)).toEqual(['host', 'terminal'])

  const ana = { sourceMasterId: '1', name: 'Ana' }
  const rui = { sourceMasterId: '2', name: 'Rui' }
  // A delta that builds on nothing asks for the whole.
  expect(await host.post('/api/sync/master', { mode: 'delta', delta: {} })).toMatchObject({ master: { ready: false } })
  // This becomes revision 1 and the delta below revision 2, the numbers that the till asks by.
  await host.post('/api/sync/master', { mode: 'full', snapshot: { operators: [ana, rui], customers: [ana] } })
  // Ana is matched by her sourceMasterId and renamed, Rui is removed by his. Customers are not
  // named in the delta, so the customer Ana keeps her old name in the whole snapshot below.
  const delta = { operators: [{ ...ana, name: 'Ana Lima' }], removed: { operators: ['2'] }, productCount: 3 }
  await host.post('/api/sync/master', { mode: 'delta', delta })

  // From revision 1 the till gets the one change that it lacks; from 0 it has nothing to build on
  // and gets the whole snapshot.
  expect(await till.get('/api/sync/master', { since: '1' })).toMatchObject({
    changes: { changes: [{ revision: 2, payload: { mode: 'delta', delta } }], hasMore: false, productCount: 3 },
  })
  const whole = { ready: true, revision: 2, snapshot: { operators: [{ name: 'Ana Lima' }], customers: [ana] } }
  expect(await till.get('/api/sync/master', { since: '0' })).toMatchObject({ changes: { full: true, master: whole } })
  expect(await till.get('/api/sync/master/operators')).toMatchObject({
    operatorState: { ready: true, revision: 2, operators: [{ name: 'Ana Lima' }] },
  })
  // A terminal may read the master data but not write it.
  await expect(till.post('/api/sync/master', { mode: 'full', snapshot: {} })).rejects.toMatchObject({ status: 403 })
})

test('a sale takes its stock once, waits for an unknown product, and gives it back when cancelled', async () => {
  await pushCatalog(product(rice))
  const movement = (catalogKey: string) => ({ movementKey: `m-${catalogKey}`, catalogKey, measure: 'stock', delta: -2 })
  const sale = { syncUuid: 's1', status: 'completed', items: [], stockMovements: [movement(rice)] }
  // Replaces just the first letter, which gives a well-formed key that no product has. The sale
  // must then wait and not be refused.
  const waiting = { syncUuid: 's2', status: 'completed', items: [], stockMovements: [movement(rice.replace('a', 'f'))] }
  const counted = { movementKey: 'count', catalogKey: rice, delta: 5 }

  // The answer to the first push is lost, so that the register sends it again.
  cloud.when('/api/sync/push', { as: 'lost', once: true })
  const push = { inventorySales: [sale, waiting], stockMovements: [counted] }
  // The work is done before the connection ends, so the till sees a failure although its stock has
  // been taken.
  await expect(till.post('/api/sync/push', push)).rejects.toThrow()
  // The repeated push names the sale and the movement as accepted again, so the till can settle
  // them, but applies nothing.
  expect(await till.post('/api/sync/push', push)).toMatchObject({
    catalogStock: { acceptedSales: ['s1'], pendingSaleIds: ['s2'], acceptedMovementKeys: ['count'], applied: 0 },
  })
  // 10 in stock, less 2 sold, plus 5 counted in, is 13. Had the repeat been applied, it would be
  // 16.
  expect(stockOf(rice)).toBe(13)

  // Cancelling is sent twice as well: the 2 come back once, 13 to 15, not 17.
  for (let time = 0; time < 2; time++) {
    await till.post('/api/sync/push', { inventorySales: [{ ...sale, status: 'cancelled' }] })
  }
  expect(stockOf(rice)).toBe(15)
})

test('a sale without movements takes its stock by the catalog, from an opened package too', async () => {
  // One combo uses half a kilogram of rice, and the sale below carries no movements, so the cloud
  // must work this out from the recipe.
  const recipe = JSON.stringify([{ componentCatalogKey: rice, quantity: 0.5, unit: 'KG' }])
  await pushCatalog(
    product(rice, { stock: 3, stock_in_use: 200, package_quantity: 1, package_unit: 'KG' }),
    product(combo, { recipe_enabled: 1, recipe_items_json: recipe }),
  )
  const items = [{ itemKey: 'i1', catalogKey: combo, quantity: 1 }]
  await till.post('/api/sync/push', { inventorySales: [{ syncUuid: 's1', items, stockMovements: [] }] })
  // stock_in_use grows by what was used: 200 g and 500 g make 700 g. That is less than the 1 kg
  // package, so the 3 in stock stay.
  expect(company.catalog.get(rice)?.product).toMatchObject({ stock: 3, stock_in_use: 700 })
})

test('the catalog comes page by page; an edited product keeps the stock that sales left', async () => {
  await pushCatalog(product(rice), product(combo))
  await till.post('/api/sync/push', { stockMovements: [{ movementKey: 'm', catalogKey: rice, delta: -1 }] })
  // The 10 sent here is out of date, as a sale has left 9. In "preserve" mode the new name is
  // taken and the 9 stays.
  await pushCatalog({ ...product(rice, { name: 'Arroz 5 kg', stock: 10 }, 'preserve'), baseRevision: 1 })

  const first = await till.get('/api/sync/catalog/pull', { since: '0', limit: '1' })
  // Rows come by revision. The edit gave rice a newer one than combo, so combo is first although
  // it was pushed second.
  expect(first).toMatchObject({ rows: [{ catalogKey: combo }], hasMore: true, activeCount: 2 })
  const second = await till.get('/api/sync/catalog/pull', { since: String(first.nextSince), limit: '1' })
  expect(second).toMatchObject({ rows: [{ product: { name: 'Arroz 5 kg', stock: 9 } }], hasMore: false })

  // What the Host no longer sells is switched off, never deleted behind its back.
  expect(await host.post('/api/sync/catalog/host-finalize', { activeKeys: [rice] })).toMatchObject({ activeCount: 1 })
  expect(company.catalog.get(combo)).toMatchObject({ deleted: false, product: { active: 0 } })
})

test('a photo comes back over HTTPS, and a damaged one is refused', async () => {
  const bytes = Buffer.from('RIFF....WEBP, as far as the cloud is concerned')
  // The hash is taken of the raw bytes, not of their base64 text, as the cloud decodes the photo
  // before it compares.
  const imageSha256 = createHash('sha256').update(bytes).digest('hex')
  const photo = { imageBase64: bytes.toString('base64'), imageMime: 'image/webp', imageSha256 }
  const imageUrl = `${cloud.secureUrl}/files/${imageSha256}`
  expect(await pushCatalog({ ...product(rice), ...photo })).toMatchObject({ accepted: [{ imageUrl, imageSha256 }] })
  // Keeps the path but goes over the plain address, so this checks the stored bytes and not the
  // secure connection.
  const served = await fetch(imageUrl.replace(cloud.secureUrl, cloud.url))
  expect(Buffer.from(await served.arrayBuffer())).toEqual(bytes)
  // The rice key looks like a SHA-256 but is not the photo's, so the product comes back as a
  // conflict.
  expect(await pushCatalog({ ...product(rice), ...photo, imageSha256: rice })).toMatchObject({ conflictCount: 1 })
})

test('the Host closes and reviews the cash of another register through its command queue', async () => {
  const cash = { localId: '7', status: 'open', openedAt: new Date().toISOString(), expected: 50, totalSales: 30 }
  await till.post('/api/sync/push', { cashSessions: [cash], presence: { cashOpen: true, cashSessionId: '7' } })
  // The till registered second, so it is devices[1]; twoComputers must keep that order.
  const session = { targetDeviceId: company.devices[1]!.id, cashSessionId: '7' }
  const shown = async () => {
    const { dashboard } = await host.get('/api/sync/host-operations', { review: 'all' })
    return (dashboard as { cashSessions: Json[] }).cashSessions[0]
  }
  await host.post('/api/sync/host-operations/cash-close', session)
  // The register hasn't heard of it, and goes on telling what it knows.
  await till.post('/api/sync/push', { cashSessions: [cash] })
  // The Host's closing outweighs the till's report of an open cash, and stays marked as pending
  // until the till confirms it. The 50 expected is shown as 5000 cents.
  expect(await shown()).toMatchObject({ cash_status: 'closed', close_pending_device_ack: true, expected_cents: 5000 })

  const { rows } = (await till.get('/api/sync/commands')) as { rows: { id: number }[] }
  // The session id was sent as the text "7" and reaches the register as a number.
  expect(rows).toMatchObject([{ commandType: 'cash.force_close', payload: { cashSessionId: 7 } }])
  await till.post(`/api/sync/commands/${rows[0]!.id}/ack`, { status: 'applied', result: {} })
  expect((await till.get('/api/sync/commands')).rows).toEqual([])

  // A closing forced from afar is told without figures.
  const cashSummary = { status: 'closed', reviewStatus: 'pending_review', expected: 0, counted: null }
  // The 0 and the null here must not overwrite the figures known before: the dashboard goes on
  // showing 5000 cents.
  const presence = { recentCashClosures: [{ sessionId: 7, localId: '7', cashSummary }] }
  expect(await till.post('/api/sync/presence', { presence })).toMatchObject({ cashClosureAckIds: [7] })
  expect(await shown()).toMatchObject({
    cash_status: 'closed',
    close_device_ack_status: 'applied',
    expected_cents: 5000,
  })

  await host.post('/api/sync/host-operations/cash-review', { ...session, reviewStatus: 'reviewed' })
  // The till still says pending_review. The Host's review stands, and "waiting" shows that the
  // till has not confirmed it.
  await till.post('/api/sync/push', { cashSessions: [{ ...cash, status: 'closed', reviewStatus: 'pending_review' }] })
  expect(await shown()).toMatchObject({ review_status: 'reviewed', review_device_ack_status: 'waiting' })
  await expect(till.get('/api/sync/host-operations')).rejects.toMatchObject({ status: 403 })

  // What a register sold on the day when it was last heard of isn't today's.
  await till.post('/api/sync/presence', { presence: { todaySalesTotal: 30 } })
  const soldToday = async () => ((await host.get('/api/sync/host-operations')).dashboard as Json).todayGrossCents
  expect(await soldToday()).toBe(3000)
  // Set directly, because another presence report from the till would move seenAt back to now.
  company.devices[1]!.seenAt = new Date(Date.now() - 2 * 86_400_000).toISOString()
  expect(await soldToday()).toBe(0)
})

test('missing money asks for the Host until it is looked into, however long ago it was', async () => {
  const openedAt = new Date(Date.now() - 50 * 86_400_000).toISOString()
  // 40 counted against 50 expected is a shortage of 10, or 1000 cents, opened well outside the 30
  // days asked for below.
  const closing = { status: 'closed', reviewStatus: 'pending_review', openedAt, expected: 50, counted: 40 }
  await till.post('/api/sync/push', { cashSessions: [{ ...closing, localId: '7', difference: -10 }] })
  const ask = async (query: Record<string, string>) => {
    const { dashboard } = await host.get('/api/sync/host-operations', query)
    const { cashSessions, cashOverview, pendingReviewCount } = dashboard as Json
    return { sessions: (cashSessions as Json[]).map(one => one.difference_cents), cashOverview, pendingReviewCount }
  }
  const today = new Date().toISOString().slice(0, 10)
  const missing = { cashOverview: { shortages: 1, shortageCents: 1000 }, pendingReviewCount: 1 }
  // The dates narrow the list of sessions alone; the shortage and the pending review are still
  // counted.
  expect(await ask({ days: '30', dateFrom: today, dateTo: today })).toEqual({ ...missing, sessions: [] })
  expect(await ask({ days: '30', dateFrom: '', dateTo: '' })).toEqual({ ...missing, sessions: [-1000] })

  const session = { targetDeviceId: company.devices[1]!.id, cashSessionId: '7' }
  // The corrected 45 leaves 5 missing, so the session shows -500 cents. Once reviewed, it no
  // longer counts as a shortage or as pending, even as "divergent".
  const review = { ...session, reviewStatus: 'divergent', correctedCashAmount: 45 }
  await host.post('/api/sync/host-operations/cash-review', review)
  expect(await ask({ dateFrom: '' })).toEqual({
    cashOverview: { shortages: 0, shortageCents: 0 },
    pendingReviewCount: 0,
    sessions: [-500],
  })
})

test('an operator moves to another computer, unless the cash is still open on the first', async () => {
  // The nonce tells one claim from another: after the Host's claim succeeds, the till's check with
  // its old nonce finds itself replaced.
  const ana = (nonce: string) => ({ operatorKey: 'ana', nonce })
  await till.post('/api/sync/operator-session/claim', ana('1'))
  await till.post('/api/sync/presence', { presence: { cashOpen: true } })
  expect(await host.post('/api/sync/operator-session/claim', ana('2'))).toMatchObject({ blocked: true })
  await till.post('/api/sync/presence', { presence: { cashOpen: false } })
  expect(await host.post('/api/sync/operator-session/claim', ana('2'))).toMatchObject({ blocked: false })
  expect(await till.post('/api/sync/operator-session/check', ana('1'))).toMatchObject({
    active: false,
    reason: 'replaced_by_other_device',
  })
})

test('a PIX charge is made once for its reference, is paid from outside, and cannot be cancelled then', async () => {
  const request = { amountCents: 1999, externalReference: 'PDV-1' }
  const { paymentId } = await till.post('/api/pix', request)
  // The same reference returns the first charge, so a register that asks again does not charge the
  // customer twice.
  expect(await till.post('/api/pix', request)).toMatchObject({ paymentId, amountCents: 1999, status: 'pending' })
  await fetch(`${cloud.url}/charges/${paymentId}/approved`, { method: 'POST' })
  expect(await till.post('/api/pix/status', { paymentId })).toMatchObject({ status: 'approved' })
  // Cancelling a paid charge is an ordinary answer with ok false, not an error status, so post
  // does not throw.
  expect(await till.post('/api/pix/cancel', { paymentId })).toMatchObject({ ok: false, status: 'approved' })

  const { orderId } = await till.post('/api/point/order', { amount: 5 })
  cloud.setCharge(String(orderId), 'rejected')
  expect(await till.post('/api/point/status', { orderId })).toMatchObject({ approved: false, status: 'rejected' })
})

test('a sale gets one fiscal document', async () => {
  const sale = { environment: 'production', sale: { id: 's1' }, company: { document: '11.222.333/0001-81' } }
  const document = await till.post('/api/fiscal/issue', sale)
  expect(document).toMatchObject({
    cStat: '100',
    environment: 'production',
    protocol: expect.stringMatching(/^\d{15}$/),
  })
  // An access key has 44 digits; digits 21 and 22 hold the document model, 65 for a consumer
  // receipt.
  expect(document.accessKey).toMatch(/^\d{20}65\d{22}$/)
  // Equality covers the whole answer, so a repeat must return the stored key and protocol and not
  // draw new ones.
  expect(await till.post('/api/fiscal/issue', sale)).toEqual(document)
})
