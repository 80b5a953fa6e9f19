/*
 * Plays phones, the panel and the platform by hand against a running cloud with two computers,
 * then checks what each computer gets to hear. Each test starts with a new cloud in which the Host
 * has pushed one product, so stocks and revisions are counted from there. Actions go in through
 * the cloud's own addresses or a computer's requests; results are read from the computers' answers
 * and sometimes from the company's state directly.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { twoComputers } from '../computer'
import type { Json } from '../state'

const rice = 'a'.repeat(64)
/**
 * Empty only until beforeEach fills it; nothing may read these before a test runs.
 */
let { cloud, company, host, till }: Awaited<ReturnType<typeof twoComputers>> = {} as never
// Ten in stock at 7 each, and the catalog's first revision: the tests below reckon with these
// numbers.
beforeEach(async () => {
  ;({ cloud, company, host, till } = await twoComputers({ https: false }))
  const product = { name: 'Arroz', barcode: '789', price: 7, cost: 5, stock: 10, variants: [] }
  await host.post('/api/sync/catalog/push', { products: [{ catalogKey: rice, product }] })
})
afterEach(() => cloud.close())

/**
 * Gives the status along with the body, as fetch doesn't reject on a 422 and some tests expect
 * one.
 */
const byHand = async (path: string) => {
  const response = await fetch(cloud.url + path, { method: 'POST' })
  return [response.status, await response.json()] as [number, Json[]]
}
const commands = async (of: typeof till) => (await of.get('/api/sync/commands')).rows as Json[]

test('a phone sells half on credit: the goods leave the ledger, and the Host alone hears of the sale', async () => {
  // Three at 7 make 21, split into 10.5 in cash and 10.5 on credit.
  expect(await byHand('/phone/half/789/3')).toMatchObject([200, [{ status: 'pending' }]])
  expect(company.catalog.get(rice)!.product.stock).toBe(7)
  const [sale] = await commands(host)
  const payments = [
    { kind: 'cash', amount: 10.5 },
    { kind: 'fiado', amount: 10.5 },
  ]
  expect(sale).toMatchObject({ commandType: 'mobile.sale.import', payload: { total: 21, payments } })
  // The whole 21 is pending, not just the half on credit, because the sale has one status.
  expect(await host.get('/api/sync/company-sales')).toMatchObject({ total: 1, summary: { pending: 21 } })
  expect(await commands(till)).toEqual([])

  await byHand('/waiter/7')
  await byHand('/waiter/again')
  // Leaves out the first command, which is the sale from above.
  const orders = (await commands(host)).slice(1).map(({ payload }) => payload as Json)
  expect(orders).toHaveLength(2)
  // Equal payloads include the remoteOrderId, so the repeated order is the same one and not a
  // second.
  expect(orders[1]).toEqual(orders[0])
})

test('a waiter’s phone charges the bill that it has open, whatever the till does meanwhile', async () => {
  // The Host tells its tables anew, with a single bill at table 3 that has 700 cents open for each
  // piece.
  const tell = (quantity: number) => {
    const items = [{ catalogKey: rice, quantity, unit_price: 7 }]
    const restaurantTables = [{ sourceMasterId: '1', code: '3', items, remainingCents: quantity * 700 }]
    return host.post('/api/sync/master', { mode: 'full', snapshot: { restaurantTables } })
  }
  // The Host has told no tables yet, so there is no bill to open.
  expect(await byHand('/bills/3')).toMatchObject([422, {}])
  await tell(2)
  await byHand('/bills/3')
  // The till adds a third piece after the phone has opened the bill; the phone must still charge
  // two, which is 1400 cents or 14.
  await tell(3)
  await byHand('/bills/3/pix')
  expect(await commands(host)).toMatchObject([{ payload: { tableCode: '3', total: 14, items: [{ quantity: 2 }] } }])
})

test('the panel gives two products one code, and the platform another computer the company', async () => {
  await byHand('/panel/789/twin')
  // Asking for what came after revision 1 leaves out the rice itself and shows just the twin,
  // which takes its price from the first product but starts without stock.
  const { rows } = await till.get('/api/sync/catalog/pull', { since: '1' })
  expect(rows).toMatchObject([{ product: { name: 'Arroz (outro)', barcode: '789', stock: 0, price: 7 } }])
  // The first one keeps its code, whoever has it too.
  const item = { catalogKey: rice, baseRevision: 1, product: { ...company.catalog.get(rice)!.product, price: 8 } }
  // Revision 1 is still the rice's own, since making the twin didn't touch its row; otherwise this
  // push would rest on an outdated base.
  expect(await host.post('/api/sync/catalog/push', { products: [item] })).toMatchObject({ acceptedCount: 1 })

  await byHand(`/computers/${company.devices[1]!.id}/host`)
  expect(await till.get('/api/sync/device-role')).toMatchObject({
    deviceRole: { isHost: true, bootstrapRequired: true },
  })
  // The role has moved and not been doubled: the former Host is now a terminal.
  expect(await host.get('/api/sync/device-role')).toMatchObject({ deviceRole: { role: 'terminal' } })
  expect(await byHand('/computers/nobody/host')).toMatchObject([422, {}])
})

test('the Host has a sale cancelled where it was made, and reads why it was not', async () => {
  const sale = { syncUuid: 's', status: 'completed', total: 7, items: [] }
  // Pushed by the till, so the till is the computer that has to cancel it.
  await till.post('/api/sync/push', { sales: [sale] })
  const ask = { syncUuid: 's', action: 'cancel', reason: 'Engano no caixa', adminName: 'Rita' }
  // The answer to the first request is lost.
  for (let time = 0; time < 2; time++) await host.post('/api/sync/host-operations/sale-action', ask)
  // Two requests leave one command, so a Host that asks again after a lost answer doesn't have the
  // sale cancelled twice.
  const [command, ...others] = await commands(till)
  expect(others).toEqual([])
  const payload = { saleSyncUuid: 's', reason: 'Engano no caixa', adminName: 'Rita' }
  expect(command).toMatchObject({ commandType: 'sale.cancel', payload })
  // The till reports that it failed, and the Host finds the reason in the sale's detail.
  await till.post(`/api/sync/commands/${command!.id}/ack`, { status: 'failed', error: 'A nota não foi cancelada.' })
  expect(await host.get('/api/sync/company-sale-detail', { uuid: 's' })).toMatchObject({
    last_action: { type: 'sale.cancel', status: 'failed', error: 'A nota não foi cancelada.' },
  })
  // The till made the sale, yet only the Host may ask for this.
  await expect(till.post('/api/sync/host-operations/sale-action', ask)).rejects.toMatchObject({ status: 403 })
})

test('one computer alone loses its network, or is heard twice', async () => {
  // Holds for every route, but just for the till, until the returned function is called.
  const mended = cloud.when('*', { as: 'cut', from: 'till' })
  await expect(till.get('/api/branding')).rejects.toThrow()
  expect(await host.get('/api/branding')).toMatchObject({ ok: true })
  mended()
  // The cloud handles this one request twice, so a single post brings the company's data to
  // revision 2.
  cloud.when('/api/sync/master', { twice: true, once: true, from: company.hostDeviceId })
  expect(await host.post('/api/sync/master', { mode: 'full', snapshot: {} })).toMatchObject({ master: { revision: 2 } })

  // The company's data come along only where they are new.
  const behind = await till.post('/api/sync/push', { masterSync: { revision: 1 } })
  // The till says which revision it has: with 1 it gets the newer data, with 2 the answer leaves
  // them out.
  expect(behind).toMatchObject({ master: { revision: 2, snapshot: {} } })
  expect(await till.post('/api/sync/push', { masterSync: { revision: 2 } })).not.toHaveProperty('master')
  expect(await till.get('/api/sync/device-role', { revision: '2' })).not.toHaveProperty('master.snapshot')
})

test('the Host copies sales in the order in which they arrive, however old they are', async () => {
  const send = (syncUuid: string, updatedAt: string) =>
    till.post('/api/sync/push', { sales: [{ syncUuid, updatedAt, total: 1 }] })
  const read = async (afterId: unknown) => {
    // The same "after" goes along each time, so it is the id that tells where the last page ended.
    const page = await host.get('/api/sync/company-history544', { after: 'x', afterId: String(afterId) })
    return { uuids: (page.rows as Json[]).map(row => row.local_uuid), id: (page.cursor as Json).id }
  }
  await send('new', '2026-03-02')
  const first = await read(0)
  await send('old', '2026-03-01')
  // Sent again unchanged, this sale must not turn up a second time.
  await send('new', '2026-03-02')
  // The second page holds just the sale that arrived later, though it is dated a day earlier;
  // going by date would have missed it.
  expect([first.uuids, (await read(first.id)).uuids]).toEqual([['new'], ['old']])
})
