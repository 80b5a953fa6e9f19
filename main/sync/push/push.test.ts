/*
 * Runs whole tills against a simulated cloud and checks that stock ends up the same everywhere
 * when answers are lost, requests arrive twice, products are refused or sales change on their way.
 * Most tests break one exchange on purpose, look at what still waits, mend the connection and let
 * everything settle. The figures are the proof: a movement counted twice or dropped would shift
 * the final stock. Each test opens its own company, which is closed after it.
 */
import { afterEach, expect, test } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../../sale/sale-fixtures')),
  ...(await import('../../stock/movement')),
  ...(await import('../../catalog/price-and-stock/stock')),
  ...(await import('./local-data')),
  ...(await import('./pending')),
  ...(await import('./sales/acknowledge')),
  ...(await import('../../catalog/keys/keys')),
  ...(await import('../../changes/schedule')),
})
type Shops = Company<Awaited<ReturnType<typeof modules>>>
let company: Shops
afterEach(() => company.close())

type Till = Shops['computers'][number]

const open = async (computers: number) => {
  company = await openCompany({ computers, modules })
  // The Host's people first.
  for (const till of company.computers) await till.exchange()
  // Each works at one till.
  for (const [at, till] of company.computers.entries()) {
    // The first computer gets Rita, the others Juliana. The login comes before the opening of the
    // cash, which every sale below builds on.
    till.login(at ? julianaPin : ritaPin)
    await till.invoke('cash:open', { openingAmount: 100 })
  }
  return company.computers
}

const stockIn = ({ db }: Till, name: string) =>
  db.prepare('SELECT stock FROM products WHERE name = ?').pluck().get(name)
/**
 * Looked up at the till that acts, since local ids need not agree between computers.
 */
const idIn = ({ db }: Till, name: string) =>
  db.prepare('SELECT id FROM products WHERE name = ?').pluck().get(name) as number
/**
 * Gives one entry for each cloud product of that name, so a product that was created twice makes
 * the comparison fail as well.
 */
const inCloud = (name: string) =>
  [...company.account.catalog.values()]
    .filter(({ product }) => product.name === name)
    .map(({ product }) => product.stock)

const sell = (till: Till, name: string, quantity = 1, price = 10) =>
  till.invoke('sales:create', {
    items: [{ id: idIn(till, name), quantity }],
    payments: [till.modules.cash(price * quantity)],
  })
const receive = (till: Till, name: string, quantity: number) =>
  till.modules.moveGoods(idIn(till, name), quantity, {
    reason: 'Entrada de mercadoria',
    stamp: new Date().toISOString(),
  })
/**
 * Sets an absolute figure, where receive adds to what is there. The tests mix both because a count
 * must not be altered by movements from before it.
 */
const count = (till: Till, name: string, stock: number) =>
  till.modules.setStock(
    till.db
      .prepare<[string], { id: number; name: string; stock: number }>('SELECT * FROM products WHERE name = ?')
      .get(name)!,
    stock,
    new Date().toISOString(),
  )

/** Until nothing waits, and once more. */
const settle = async (...tills: Till[]) => {
  for (let round = 0; round < 3; round++) for (const till of tills) await till.exchange()
  // Looked at only after all the rounds, as one till's exchange can give another something to do.
  for (const till of tills) expect(till.modules.pendingCounts()).toEqual({ sales: 0, returns: 0, stockMovements: 0 })
}

test('every change of stock counts once, whatever became of the answers', async () => {
  const [host, till] = (await open(2)) as [Till, Till]
  const agree = (stock: number) =>
    expect([stockIn(host, 'Arroz'), stockIn(till, 'Arroz'), ...inCloud('Arroz')]).toEqual([stock, stock, stock])
  // The request reaches the cloud and takes effect, but its answer never comes back. Bound to one
  // till's fingerprint, so the other goes on undisturbed; calling the result ends the disturbance.
  const lose = (from: Till) =>
    company.cloud.when('/api/sync/push', {
      as: 'lost',
      from: from.db.prepare("SELECT value FROM settings WHERE key = 'device_fingerprint'").pluck().get() as string,
    })

  // Received and sold before the cloud knows the product.
  host.modules.stockProduct({ name: 'Arroz', price: 10, stock: 20 })
  receive(host, 'Arroz', 5)
  await sell(host, 'Arroz', 2)
  await settle(host, till)
  // 20 + 5 - 2 = 23.
  agree(23)

  let found = lose(till)
  await sell(till, 'Arroz', 3)
  receive(till, 'Arroz', 1)
  // Called directly rather than through exchange, so that the rejection itself can be checked.
  await expect(till.modules.syncLocalData()).rejects.toThrow()
  expect(till.modules.pendingCounts()).toMatchObject({ sales: 1, stockMovements: 1 })
  // The cloud already has 23 - 3 + 1 = 21 while the till still counts both as unsent. Sending them
  // again must leave 21.
  expect(inCloud('Arroz')).toEqual([21])
  found()
  await settle(host, till)
  agree(21)

  // Counted while the cloud has a sale of which nobody here knows whether it arrived; then more comes in.
  found = lose(host)
  await sell(host, 'Arroz', 1)
  await expect(host.modules.syncLocalData()).rejects.toThrow()
  // The lost sale belongs to the time before the count, so it must not be taken off the 50; only
  // the 4 that come in later are added, which makes 54.
  count(host, 'Arroz', 50)
  receive(host, 'Arroz', 4)
  found()
  await settle(host, till)
  agree(54)

  // The next catalog push is delivered twice. The count of 10 must hold all the same, so that one
  // sale afterwards leaves 9.
  company.cloud.when('/api/sync/catalog/push', { twice: true, once: true })
  count(host, 'Arroz', 10)
  await settle(host, till)
  await sell(till, 'Arroz', 1)
  await settle(till, host)
  agree(9)

  // A known sale gets other goods; what came back stands in a count before the cloud hears of that.
  host.modules.stockProduct({ name: 'Feijão', price: 10, stock: 20 })
  await sell(host, 'Arroz', 3)
  await settle(host)
  // The three Arroz come back locally, 6 + 3 = 9, before the count sets 30. If the cloud added
  // them once more after the count, it would show 33.
  await host.invoke('sales:update-items', {
    saleId: host.db.prepare('SELECT max(id) FROM sales').pluck().get() as number,
    items: [{ productId: idIn(host, 'Feijão'), quantity: 3 }],
    pin: ritaPin,
    reason: 'Produto errado',
  })
  count(host, 'Arroz', 30)
  await settle(host, till)
  agree(30)
})

test('a line without a product and a refused product hold up no other sale', async () => {
  const [host] = (await open(1)) as [Till]
  for (const name of ['Arroz', 'Feijão']) host.modules.stockProduct({ name, price: 10, stock: 20 })
  await settle(host)
  const salt = host.modules.stockProduct({ name: 'Sal', price: 10, stock: 20 })
  // Made to look like the cloud's answer to Sal alone: nothing accepted, one conflict under the
  // key of that product.
  const refusal = {
    catalogKey: host.modules.sharedCatalogKeyForProduct({ id: salt }),
    error: 'Código de outro produto.',
  }
  const body = { ok: true, accepted: [], acceptedCount: 0, conflicts: [refusal], conflictCount: 1, activeCount: 2 }
  const corrected = company.cloud.when('/api/sync/catalog/push', { status: 200, body })
  await sell(host, 'Sal')
  await sell(host, 'Arroz')
  // A quote's freight is a line of no product.
  host.db.exec(`INSERT INTO sale_items (sale_id, description, quantity, unit_price, cost, total)
    SELECT max(id), 'Acréscimo / frete do orçamento', 1, 5, 0, 5 FROM sales`)
  await sell(host, 'Feijão')
  receive(host, 'Feijão', 5)
  for (let round = 0; round < 2; round++) await host.exchange()
  // Only the sale of Sal still waits. Arroz has gone down to 19, and Feijão stands at 20 - 1 + 5 =
  // 24.
  expect(host.modules.pendingCounts().sales).toBe(1)
  expect([inCloud('Arroz'), inCloud('Feijão')]).toEqual([[19], [24]])
  // Nor does it make every later sale read the catalog from here on.
  const setting = (key: string) => host.db.prepare('SELECT value FROM settings WHERE key = ?').pluck().get(key)
  expect(setting('stock_read_from_revision')).toBe(setting('catalog_cloud_revision'))

  corrected()
  await settle(host)
  // Once the refusal is lifted, the sale held back goes out and takes its one piece.
  expect(inCloud('Sal')).toEqual([19])
})

test('a shop that keeps its history to itself still has one stock, and a return that is told later moves nothing', async () => {
  const [host, till] = (await open(2)) as [Till, Till]
  host.modules.stockProduct({ name: 'Arroz', price: 10, stock: 20 })
  host.db.exec("INSERT INTO customers (name, created_at, updated_at) VALUES ('Ana', '', '')")
  await settle(host, till)
  // Changes the Host's setting alone, straight in the database.
  const shareHistory = (on: 0 | 1) =>
    host.db.exec(`UPDATE settings SET value = '${on}' WHERE key = 'operational_sync_enabled'`)
  shareHistory(0)
  await sell(host, 'Arroz', 3)
  await host.invoke('returns:create', {
    ...{ returnType: 'customer', customerId: 1, reasonCode: 'defective', pin: ritaPin },
    items: [{ productId: idIn(host, 'Arroz'), quantity: 2, destination: 'restock' }],
  })
  const seen = async () => {
    for (const computer of [host, till, host]) await computer.exchange()
    return [stockIn(host, 'Arroz'), stockIn(till, 'Arroz'), ...inCloud('Arroz')]
  }
  // 20 - 3 + 2 = 19: the stock travels although the history does not.
  expect(await seen()).toEqual([19, 19, 19])
  // No sale in the cloud may carry a number, which would mean that its record was sent.
  expect([...company.account.sales.values()].filter(({ record }) => record.number)).toEqual([])
  // Nor does the return, which waits for ever, keep a count from arriving.
  await host.invoke('products:component-stock-set', { id: idIn(host, 'Arroz'), stock: 12 })
  expect(await seen()).toEqual([12, 12, 12])
  shareHistory(1)
  // The return is told now, but its two pieces were in the stock long before the count; 14 would
  // mean that they were added again.
  expect(await seen()).toEqual([12, 12, 12])
  expect(host.modules.pendingCounts().returns).toBe(0)
})

test('a return counts once, though its first answer was lost and the second broke off after confirming it', async () => {
  const [host] = (await open(1)) as [Till]
  host.modules.stockProduct({ name: 'Arroz', price: 10, stock: 20 })
  host.db.exec("INSERT INTO customers (name, created_at, updated_at) VALUES ('Ana', '', '')")
  await settle(host)
  await sell(host, 'Arroz', 3)
  await settle(host)
  // The first exchange delivers the returns and loses the answer, so they stay pending here.
  const found = company.cloud.when('/api/returns/sync', { as: 'lost' })
  for (let piece = 0; piece < 2; piece++)
    await host.invoke('returns:create', {
      ...{ returnType: 'customer', customerId: 1, reasonCode: 'defective', pin: ritaPin },
      items: [{ productId: idIn(host, 'Arroz'), quantity: 1, destination: 'restock' }],
    })
  await host.exchange()
  found()
  // With one return to a page and a failing snapshot, the second exchange breaks off after part of
  // the work is confirmed.
  company.cloud.sharedReturns(company.account).pageSize = 1
  const mended = company.cloud.when('/api/returns/snapshot', { status: 500 })
  await host.exchange()
  mended()
  await settle(host)
  // 20 - 3 + 1 + 1 = 19.
  expect([stockIn(host, 'Arroz'), ...inCloud('Arroz')]).toEqual([19, 19])
})

test('a sale that changes while it is sent goes again, though no millisecond has passed', async () => {
  const [host] = (await open(1)) as [Till]
  host.modules.stockProduct({ name: 'Arroz', price: 10, stock: 20 })
  await settle(host)
  await sell(host, 'Arroz')
  const sale = () =>
    host.db.prepare<[], { sync_uuid: string; updated_at: string; status: string }>('SELECT * FROM sales').get()!
  const sent = sale()
  // updated_at deliberately keeps its old value, so a comparison of that field alone would take
  // the changed sale for the one that was sent.
  host.db.prepare('UPDATE sales SET customer_name = ?, synced_at = NULL, updated_at = ?').run('Ana', sent.updated_at)
  // The outdated row confirms nothing; the row as it stands now does.
  expect(host.modules.acknowledgeSales(host.db, [sent], 'now')).toEqual([])
  expect(host.modules.acknowledgeSales(host.db, [sale()], 'now')).toEqual([sent.sync_uuid])
})

test('whoever asks while a push runs gets its result, and one more follows', async () => {
  const [host] = (await open(1)) as [Till]
  const asked: string[] = []
  host.modules.attendChanges({
    // push answers with the new length, so this notes the reason and returns true each time.
    background: reason => asked.push(reason) > 0,
    priority: () => {},
    push: async () => {},
  })
  const first = host.modules.syncLocalData()
  expect(host.modules.syncLocalData({ forceFullSnapshot: true })).toBe(first)
  expect(host.modules.syncLocalData()).toBe(first)
  expect((await first).ok).toBe(true)
  // The wish for a full push survives the later call that did not ask for one, and both calls lead
  // to a single follow-up.
  expect(asked.filter(reason => reason.startsWith('coalesced'))).toEqual(['coalesced-bulk-sync'])
})
