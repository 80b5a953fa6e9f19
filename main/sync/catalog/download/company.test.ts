/*
 * Passes catalog changes between a shop's computers and its cloud, and checks that their databases
 * end up with the same products. Each test opens a company of two computers, changes products on
 * one of them or in the cloud's panel, and lets the computers exchange in a chosen order. The
 * order matters: one computer has to send a change before another can receive it, so some take a
 * second turn. The hook closes the company that the test left in the shared variable.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, expect, test, vi } from 'vitest'
import { type Company, openCompany } from '../../../../tests/company'
import { ritaPin } from '../../../../tests/shop'

const modules = async () => ({
  ...(await import('./pull')),
  ...(await import('../upload/sync')),
  ...(await import('../../../sale/sale-fixtures')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
afterEach(async () => {
  await company.close()
  // One test replaces the clock. Restored here, it comes back even when that test fails halfway.
  vi.useRealTimers()
})

type Computer = (typeof company)['computers'][number]
/**
 * Leaves out the id, which may differ between computers, so that two catalogs can be compared
 * directly.
 */
const catalogOf = ({ db }: Computer) =>
  db
    .prepare("SELECT name, barcode, stock FROM products WHERE COALESCE(deleted_at, '') = '' ORDER BY natural_sort_key")
    .all()

test('a till that dies in the middle of its first copy has whole products alone, and then all of them', async () => {
  company = await openCompany({ computers: 2, modules })
  const [host, till] = company.computers as [Computer, Computer]
  for (let at = 0; at < 200; at++) {
    const id = host.modules.stockProduct({ name: `Camisa ${at}`, stock: 10 })
    for (const size of ['P', 'M']) host.modules.stockVariant({ product_id: id, name: size, stock: 5 })
  }
  // Products are counted, not their sizes: 200, although 400 sizes go along.
  expect(await host.modules.syncSharedCatalog()).toMatchObject({ ok: true, pushed: 200 })

  const count = (from: string) => till.db.prepare(`SELECT count(*) FROM ${from}`).pluck().get() as number
  // Not awaited, for the till has to die while this runs. The catch keeps the broken pull from
  // ending as an unhandled rejection.
  till.modules.pullSharedCatalogChanges({ forceFull: true }).catch(() => {})
  // Goes on once 80 of the 200 products are stored, which leaves the copy well short of its end.
  while (count('products') < 80) await wait(5)
  await till.kill()
  expect(count('products')).toBeGreaterThanOrEqual(80)
  // With two sizes to a product, 80 products need exactly 160 sizes. A product stored apart from
  // its sizes would upset this.
  expect(count('product_variants')).toBe(2 * count('products'))

  // Without forceFull: an ordinary pull has to complete what the broken one began.
  expect(await till.modules.pullSharedCatalogChanges()).toMatchObject({ complete: true, currentRevision: 200 })
  expect(catalogOf(till)).toEqual(catalogOf(host))
  expect(await till.modules.pullSharedCatalogChanges()).toMatchObject({ applied: 0 })
})

test('a code that the panel gave twice keeps one product waiting, on every computer, until it is corrected', async () => {
  company = await openCompany({ computers: 2, modules })
  const { cloud, account, computers } = company
  const [host, till] = computers as [Computer, Computer]
  for (const { login } of computers) login(ritaPin)
  host.modules.stockProduct({ name: 'Arroz', barcode: '789', stock: 10 })
  await host.exchange()
  const { catalogKey } = cloud.changeInPanel(account, { name: 'Feijão', barcode: '789', price: 8, stock: 3 })
  // Comes after the product that has to wait and has a free code, which shows that the waiting one
  // holds up nobody behind it.
  cloud.changeInPanel(account, { name: 'Café', barcode: '790', price: 9, stock: 4 })
  const exchange = async () => {
    for (const computer of [host, till, host]) await computer.exchange()
  }
  const notices = async ({ invoke }: Computer) =>
    (await invoke('notifications:important')).rows.filter(
      ({ title }) => title === 'Produto aguardando conferência de código',
    )

  await exchange()
  for (const computer of computers) {
    expect(catalogOf(computer)).toMatchObject([{ name: 'Arroz' }, { name: 'Café', barcode: '790', stock: 4 }])
    // The notice leads to the product that holds the code, by the number it has on this very
    // computer.
    const { id } = computer.db.prepare("SELECT id FROM products WHERE name = 'Arroz'").get() as { id: number }
    expect(await notices(computer)).toMatchObject([
      { route: `/produtos?edit=${id}`, message: expect.stringContaining('789') },
    ])
  }
  // With its key given, this corrects the waiting product; without one, the calls above made new
  // products.
  cloud.changeInPanel(account, { catalogKey, barcode: '791' })
  await exchange()
  for (const computer of computers) {
    expect(catalogOf(computer)).toContainEqual({ name: 'Feijão', barcode: '791', stock: 3 })
    expect(await notices(computer)).toEqual([])
  }
})

test('two products that exchange their codes in the panel, one after the other, exchange them on every computer', async () => {
  company = await openCompany({ computers: 2, modules })
  const { cloud, account, computers } = company
  const [host, till] = computers as [Computer, Computer]
  host.modules.stockProduct({ name: 'Arroz', barcode: '789', sku: 'A', stock: 10 })
  host.modules.stockProduct({ name: 'Feijão', barcode: '790', sku: 'F', stock: 20 })
  // Date alone is replaced. Real timers go on running, so whatever an exchange awaits still comes.
  const clock = vi.useFakeTimers({ toFake: ['Date'] })
  const exchange = async () => {
    for (const { exchange } of [host, till]) await exchange()
    // The replaced clock moves only here. A waiting product is tried again after 30 seconds, so
    // one round of 20 is too short and two are enough.
    clock.setSystemTime(Date.now() + 20_000)
  }
  await exchange()
  // Relies on the cloud having received Arroz first, as a Map keeps the order of insertion.
  const [rice, beans] = [...account.catalog.values()]
  // Feijão still has both codes at this point, so Arroz can't take them yet.
  cloud.changeInPanel(account, { catalogKey: rice!.catalogKey, barcode: '790', sku: 'F' })
  await exchange()
  cloud.changeInPanel(account, { catalogKey: beans!.catalogKey, barcode: '789', sku: 'A' })
  for (let round = 0; round < 3; round++) await exchange()
  for (const computer of computers) {
    // Stock is read along with the codes: 10 has to stay with Arroz and 20 with Feijão, whatever
    // codes they carry.
    const codes = computer.db.prepare('SELECT name, barcode, sku, stock FROM products ORDER BY name').all()
    expect(codes).toEqual([
      { name: 'Arroz', barcode: '790', sku: 'F', stock: 10 },
      { name: 'Feijão', barcode: '789', sku: 'A', stock: 20 },
    ])
    const error = "SELECT value FROM settings WHERE key = 'catalog_last_error'"
    expect(computer.db.prepare(error).pluck().get()).toBe('')
  }
})

test('a new product that the tills sold already is not counted anew because the answer to its upload got lost', async () => {
  company = await openCompany({ computers: 2, modules })
  const [host, till] = company.computers as [Computer, Computer]
  host.login(ritaPin)
  await host.exchange()
  host.modules.stockProduct({ name: 'Arroz', stock: 20, cloud_stock_force: 1 })
  // The upload arrives and only its answer is lost: the till finds the product below, while the
  // host doesn't know that it was stored.
  const undo = company.cloud.when('/api/sync/catalog/push', { as: 'lost' })
  await host.modules.syncSharedCatalog()
  undo()
  await till.exchange()
  till.login(ritaPin)
  await till.invoke('cash:open', { openingAmount: 100 })
  const id = till.db.prepare('SELECT id FROM products').pluck().get() as number
  await till.invoke('sales:create', { items: [{ id, quantity: 3 }], payments: [till.modules.cash(30)] })
  // The till sends its sale, the host then sends what it believes unsent, and the till reads the
  // outcome.
  for (const computer of [till, host, till]) await computer.exchange()
  // 20 less the 3 sold. If the repeated upload counted as a new stock, 20 would come back.
  expect([host, till].map(catalogOf)).toMatchObject([[{ stock: 17 }], [{ stock: 17 }]])
})

test('a number by which a product goes is its code on every computer, also where the panel gives it to another one', async () => {
  company = await openCompany({ computers: 2, modules })
  const { cloud, account, computers } = company
  const [host, till] = computers as [Computer, Computer]
  host.login(ritaPin)
  host.modules.stockProduct({ name: 'Arroz', sku: 'A' })
  // Has no sku, so its number on the host serves as its code.
  const beans = host.modules.stockProduct({ name: 'Feijão' })
  const exchange = async (...order: Computer[]) => {
    for (const computer of order) await computer.exchange()
  }
  await exchange(host, till)
  cloud.changeInPanel(account, { name: 'Café', sku: String(beans) })
  await exchange(till, host, till, host)
  // Joins after everything happened, so it knows the products from the cloud alone.
  const late = await company.join({ asNew: true })
  await late.enter(ritaPin)
  // The sku, or the number where there is none. Appending an empty text turns a number into text,
  // so both kinds compare alike.
  const codesOf = ({ db }: Computer) =>
    db.prepare("SELECT name, COALESCE(NULLIF(sku, ''), id) || '' AS code FROM products ORDER BY name").all()
  expect(codesOf(host)).toContainEqual({ name: 'Feijão', code: String(beans) })
  expect([till, late].map(codesOf)).toEqual([codesOf(host), codesOf(host)])
})

test('a price that the panel gives a product is that of its sizes, and the tills sell at it', async () => {
  company = await openCompany({ computers: 2, modules })
  const { cloud, account, computers } = company
  const [host, till] = computers as [Computer, Computer]
  for (const { login } of computers) login(ritaPin)
  const shirt = host.modules.stockProduct({ name: 'Camisa', price: 50, stock: 10 })
  const sizes = ['P', 'M'].map((name, at) =>
    host.modules.stockVariant({ product_id: shirt, name, price: 50 + 10 * at, stock: 5, sort_order: at }),
  )
  const exchange = async () => {
    for (const computer of [till, host, till, host]) await computer.exchange()
  }
  host.modules.stockProduct({
    ...{ name: 'Suco', price: 5, sale_unit_price: 5, stock: 24 },
    ...{ fraction_sale_enabled: 1, package_quantity: 12, sale_package_unit: 'CX', sale_package_price: 48 },
  })
  const juice = ({ db }: Computer) =>
    db.prepare("SELECT price, sale_unit_price FROM products WHERE name = 'Suco'").raw().get()
  const prices = ({ db }: Computer) => [
    db.prepare("SELECT price FROM products WHERE name = 'Camisa'").pluck().get(),
    ...db.prepare('SELECT price FROM product_variants ORDER BY sort_order').pluck().all(),
  ]
  await exchange()
  expect([host, till].map(prices)).toEqual(Array(2).fill([50, 50, 60]))
  const [catalogKey, juiceKey] = [...account.catalog.keys()] as [string, string]
  cloud.changeInPanel(account, { catalogKey, price: 70 })
  cloud.changeInPanel(account, { catalogKey: juiceKey, price: 6 })
  // The till alone, so that it has the panel's price before the host has heard of it. Both sizes,
  // at 50 and 60, go to 70.
  await till.exchange()
  expect(prices(till)).toEqual([70, 70, 70])

  // What is sold meanwhile brings the product down again, its sizes still as the panel has them.
  await till.invoke('cash:open', { openingAmount: 100 })
  // The till's own numbers, which needn't be the host's. The smallest ones are taken for the shirt
  // and its first size.
  const [id, variant_id] = ['products', 'product_variants'].map(table =>
    till.db.prepare(`SELECT min(id) FROM ${table}`).pluck().get(),
  ) as [number, number]
  const sale = { items: [{ id, variant_id, quantity: 1 }], payments: [till.modules.cash(70)] }
  expect(await till.invoke('sales:create', sale)).toMatchObject({ total: 70 })
  await till.exchange()
  expect(prices(till)).toEqual([70, 70, 70])
  await exchange()
  // The price of a single unit follows too, from 5 to 6.
  expect([host, till].map(juice)).toEqual(Array(2).fill([6, 6]))
  expect([host, till].map(prices)).toEqual(Array(2).fill([70, 70, 70]))
  expect(account.catalog.get(catalogKey)!.product).toMatchObject({
    price: 70,
    variants: [{ price: 70 }, { price: 70 }],
  })

  // No price for the shirt itself is sent. It becomes 55, the price of its first size, which is
  // also the lowest here.
  const variants = sizes.map((id, at) => ({ id, price: at ? 80 : 55 }))
  await host.invoke('products:save', { id: shirt, data: { variants } })
  await exchange()
  expect([host, till].map(prices)).toEqual(Array(2).fill([55, 55, 80]))
})
