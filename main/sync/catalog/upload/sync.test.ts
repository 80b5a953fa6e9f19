/*
 * Plays a shop of two computers, a Host and a till, against a cloud whose catalog, sales and calls
 * the tests can read and change. Goods are added, counted, received and sold, settle lets both
 * computers exchange, and then the stock on the Host, on the till and in the cloud is compared.
 * The number of calls matters as much as the stock: host-stage belongs to sending the whole
 * catalog, push to sending changes. Faults are queued with cloud.when before the exchange that
 * they are to hit. The company is opened anew for every test, so stocks and counts of calls start
 * from nothing.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, type Computer, openCompany } from '../../../../tests/company'
import { julianaPin, ritaPin } from '../../../../tests/shop'
import type { ProductRow } from '../../../catalog/product-rows'

/**
 * Being a function, this loads nothing until it is called. Modules such as sync.ts keep state in
 * module variables, so two computers that used one copy would share a running exchange.
 */
const modules = async () => ({
  ...(await import('../../../catalog/price-and-stock/stock')),
  ...(await import('../../../frame/settings')),
  ...(await import('../../../sale/sale-fixtures')),
  ...(await import('../../../stock/movement')),
  ...(await import('../../push/local-data')),
  ...(await import('../payload')),
  ...(await import('../photos/pending-uploads')),
  ...(await import('./stats')),
  ...(await import('./sync')),
})
type Modules = Awaited<ReturnType<typeof modules>>
type Till = Computer<Modules>
let company: Company<Modules>
let host: Till
let till: Till
beforeEach(async () => {
  company = await openCompany({ computers: 2, modules })
  ;[host, till] = company.computers as [Till, Till]
  for (const [computer, pin] of [
    [host, ritaPin],
    [till, julianaPin],
  ] as const) {
    computer.login(pin)
    await computer.invoke('cash:open', { openingAmount: 100 })
  }
})
afterEach(() => company.close())

/**
 * The exclamation mark only quiets the compiler: a product that has not reached this computer
 * comes back as undefined, which is why stocks reads the till with a question mark.
 */
const productOf = ({ db }: Till, name: string) =>
  db.prepare<[string], ProductRow & { cloud_sync_key: string }>('SELECT * FROM products WHERE name = ?').get(name)!
const add = (name: string, stock = 10, more = {}) =>
  host.modules.stockProduct({ name, stock, cloud_stock_force: 1, ...more })
/**
 * The id is looked up on the computer that sells, as the same product may have another number
 * elsewhere. The payment assumes a price of 10 a piece.
 */
const sell = (computer: Till, name: string, quantity: number) =>
  computer.invoke('sales:create', {
    items: [{ id: productOf(computer, name).id, quantity }],
    payments: [computer.modules.cash(quantity * 10)],
  })
/**
 * A count sets the stock to an absolute number, while receive below adds to whatever is there.
 * Which of them comes first therefore decides the result.
 */
const count = (name: string, stock: number) =>
  host.modules.setStock(productOf(host, name), stock, new Date().toISOString())
const receive = (name: string, quantity: number) =>
  host.modules.moveGoods(productOf(host, name).id, quantity, {
    reason: 'Entrada de estoque',
    stamp: new Date().toISOString(),
  })
/**
 * The order is Host, till, cloud, with undefined where the product has not arrived. The cloud's
 * row is found by the Host's key, so a second row of the same name would not be taken for it.
 */
const stocks = (name: string) => [
  productOf(host, name).stock,
  productOf(till, name)?.stock,
  company.account.catalog.get(productOf(host, name).cloud_sync_key)?.product.stock,
]
/**
 * Counts from the opening of the company, so the numbers expected in a test are running totals,
 * not calls since the last settle.
 */
const asked = (route: string) => company.cloud.calls.filter(call => call.route === `/api/sync/catalog/${route}`).length
/** Each exchanges until nothing waits. */
const settle = async () => {
  // Two rounds are needed: what the till sells reaches the Host only after the Host's first turn,
  // and the stock that follows from it reaches the till in the second.
  for (const computer of [host, till, host, till])
    expect(await computer.modules.syncLocalData({ forceFullSnapshot: true })).toMatchObject({ ok: true })
}

test('each change of stock travels once, however the Host and a till mix them', async () => {
  add('Arroz')
  receive('Arroz', 5)
  await sell(host, 'Arroz', 2)
  await settle()
  expect(stocks('Arroz')).toEqual([13, 13, 13])

  // From 13, both sales come before the count, so the 20 already covers them, also the till's, of
  // which the Host has not heard yet. Only the later 4 are added: 20 + 4 = 24.
  await sell(till, 'Arroz', 1)
  await sell(host, 'Arroz', 1)
  count('Arroz', 20)
  receive('Arroz', 4)
  await settle()
  // The flag was set to 1 by add and has to be down again, or the Host's number would go on being
  // forced upon the cloud.
  expect([stocks('Arroz'), productOf(host, 'Arroz').cloud_stock_force]).toEqual([[24, 24, 24], 0])

  // One more product is one more product, not the whole catalog again.
  add('Feijão')
  await settle()
  // The single host-stage call is from the first settle; Feijão travelled by push. The settle
  // after this has nothing to send, so the pushes stay at 4.
  expect([stocks('Feijão'), asked('host-stage'), asked('push')]).toEqual([[10, 10, 10], 1, 4])
  await settle()
  expect(asked('push')).toBe(4)
})

test('a till finds a part by its number, also where an older version sent the catalog without it', async () => {
  company.account.businessModule = 'autoparts'
  for (const { modules } of [host, till]) modules.setSetting('subscription_cache', '{"businessModule":"autoparts"}')
  add('Filtro', 10, { part_number: 'FO-1215', oem_code: '7195' })
  await settle()
  const numbers = () => {
    const { part_number, oem_code } = productOf(till, 'Filtro')
    return [part_number, oem_code]
  }
  expect(numbers()).toEqual(['FO-1215', '7195'])

  const { product } = company.account.catalog.get(productOf(host, 'Filtro').cloud_sync_key)!
  for (const name of ['part_number', 'manufacturer_code', 'oem_code', 'cross_reference']) delete product[name]
  // The stored hash is made to agree with the cloud's stripped row, so comparing hashes alone
  // would show no difference. The statement has no WHERE because Filtro is the only product.
  host.db.prepare('UPDATE products SET cloud_payload_hash = ?').run(host.modules.sharedCatalogMetadataHash(product))
  till.db.exec("UPDATE products SET part_number = '', oem_code = ''")
  for (const { modules } of [host, till]) modules.setSetting('catalog_reconcile_version', '3')
  await settle()
  expect([...numbers(), ...stocks('Filtro')]).toEqual(['FO-1215', '7195', 10, 10, 10])
})

test('what a failed upload held is sent by the next run', async () => {
  add('Arroz')
  await settle()
  add('Feijão')
  company.cloud.when('/api/sync/catalog/push', { status: 500, once: true })
  expect(await host.modules.syncSharedCatalog()).toMatchObject({ ok: false })
  // Exactly one is pushed: Feijão is still waiting, and Arroz, which was confirmed before, does
  // not go again.
  expect(await host.modules.syncSharedCatalog()).toMatchObject({ ok: true, pushed: 1 })
  expect(asked('host-stage')).toBe(1)
})

test('products that somebody adds during the exchange start no copy of the whole catalog', async () => {
  add('Arroz')
  await settle()
  let added = 0
  const addOne = () => add(`Novo ${++added}`, 10, { updated_at: new Date().toISOString() })
  // The timer fires while the exchange waits for answers, so products keep appearing between its
  // steps.
  const adding = setInterval(addOne, 5)
  const exchange = host.modules.syncSharedCatalog()
  // A quick computer is done before the clock has struck once.
  addOne()
  const exchanged = await exchange
  // The timer has to stop before settle, which could not come to rest while new products keep
  // arriving.
  clearInterval(adding)
  expect([exchanged.ok, asked('host-stage')]).toEqual([true, 1])
  await settle()
  expect(stocks(`Novo ${added}`)).toEqual([10, 10, 10])
})

test.each(['lost', 'half', 'cut', 'html', 'twice'] as const)(
  'an upload whose answer is "%s" goes again, and the stock with it',
  async how => {
    add('Arroz')
    add('Feijão')
    await settle()
    // Three of the five cases spoil the answer in the named way, as do "cut" and "html" among
    // them, while "twice" is a flag of its own. Each call spoils one push, so calling it two times
    // also hits a second try.
    const misbehave = () =>
      company.cloud.when('/api/sync/catalog/push', { once: true, ...(how === 'twice' ? { twice: true } : { as: how }) })
    add('Café')
    receive('Café', 3)
    count('Arroz', 5)
    misbehave()
    misbehave()
    // The outcome is not checked here, since what counts is the stock after everything has gone
    // through.
    await host.modules.syncSharedCatalog()
    receive('Café', 1)
    receive('Arroz', 2)
    await sell(host, 'Café', 2)
    await sell(host, 'Arroz', 1)
    // After the kill the Host has just its database to tell what was sent and what was not;
    // variables such as the running exchange are gone.
    await host.kill()
    host.login(ritaPin)
    await settle()
    await settle()
    // Café: 10 + 3 + 1 - 2 = 12. Arroz: counted as 5, then + 2 - 1 = 6. An upload applied two
    // times, or a change lost with its answer, would show here.
    expect([stocks('Café'), stocks('Arroz')]).toEqual([
      [12, 12, 12],
      [6, 6, 6],
    ])
  },
)

test('a new Host sends everything anew, but not while the cloud may still hear of its sales', async () => {
  add('Arroz')
  add('Feijão')
  await settle()
  // With a foreign key stored, the Host no longer counts as the one whose catalog the cloud holds,
  // and has to send everything anew.
  host.modules.setSetting('host_catalog_authority_key', 'of another one')
  await sell(host, 'Arroz', 2)
  await sell(till, 'Arroz', 1)
  await till.modules.syncLocalData()
  // The till has sent its sale, but the Host's own sale of 2 is still waiting. The run succeeds
  // all the same and merely puts the whole copy off.
  expect(await host.modules.syncSharedCatalog()).toMatchObject({ ok: true, authority: { reason: 'sales_waiting' } })
  await host.modules.syncLocalData()
  await sell(till, 'Feijão', 1)
  // The copy is staged but cannot be finalized, and then a sale and a restart come in between.
  company.cloud.when('/api/sync/catalog/host-finalize', { status: 500, once: true })
  expect(await host.modules.syncSharedCatalog()).toMatchObject({ ok: false })
  await sell(host, 'Feijão', 2)
  await host.kill()
  host.login(ritaPin)
  await settle()
  // Arroz: 10 - 2 - 1 = 7, Feijão: 10 - 1 - 2 = 7. The second host-stage call is the new Host's;
  // carrying on after the failed finalize takes no third.
  expect([stocks('Arroz'), stocks('Feijão'), asked('host-stage')]).toEqual([[7, 7, 7], [7, 7, 7], 2])
})

test('a new Host numbers its products like the former one, and they stay apart', async () => {
  add('Arroz')
  await settle()
  // The till never hears of it.
  add('Sal')
  await host.modules.syncLocalData({ forceFullSnapshot: true })
  // Sal is removed softly before the till has ever exchanged, so its number is used up on the Host
  // and still free on the till.
  host.db.exec("UPDATE products SET active = 0, deleted_at = updated_at, cloud_payload_hash = '' WHERE name = 'Sal'")
  await host.modules.syncLocalData({ forceFullSnapshot: true })
  company.cloud.moveHost(company.account, company.account.devices[1]!.id)
  await till.exchange()
  till.modules.stockProduct({ name: 'Azeite', stock: 5 })
  // This is the condition that the test depends on: two different products share one local number.
  // Without it the last lines would prove nothing.
  expect(productOf(till, 'Azeite').id).toBe(productOf(host, 'Sal').id)
  for (const computer of [till, host, till, host]) await computer.exchange()
  // The former Host must take Azeite in as a product of its own, with 5 pieces, and not match it
  // to Sal by number.
  expect([productOf(till, 'Azeite').stock, productOf(host, 'Azeite').stock]).toEqual([5, 5])
})

test('a combo that nobody can name keeps no till waiting', async () => {
  add('Pão')
  // No product has the number 999, so the combo has a part that cannot be named to the others.
  const parts = JSON.stringify([{ componentProductId: 999, componentName: 'Sumiu', quantity: 1, unit: 'UN' }])
  add('Cesta', 0, { recipe_enabled: 1, recipe_items_json: parts })
  await settle()
  // The count leaves the combo out. Were it included, a new computer would wait for a product that
  // the cloud never gets.
  expect(host.modules.sharedProductCount()).toBe(1)
  expect(asked('host-stage')).toBe(1)
  const late = await company.join({ asNew: true })
  const before = company.cloud.calls.length
  await late.enter(ritaPin)
  expect(late.db.prepare('SELECT name FROM products').pluck().all()).toEqual(['Pão'])
  // A whole reading starts at revision 0 and asks for more than metadata. More than one would mean
  // that the new computer read everything again because a product seemed to be lacking.
  const wholeReadings = company.cloud.calls
    .slice(before)
    .filter(({ route, query }) => route.endsWith('/catalog/pull') && query.since === '0' && !query.metadataOnly)
  expect(wholeReadings).toHaveLength(1)

  const whole = JSON.stringify([{ componentProductId: productOf(host, 'Pão').id, quantity: 1, unit: 'UN' }])
  // The row is written past the program's own saving, so the sync stamp is emptied by hand to let
  // the repaired combo go up.
  host.db.prepare("UPDATE products SET recipe_items_json = ?, cloud_synced_at = '' WHERE name = 'Cesta'").run(whole)
  await settle()
  const later = await company.join({ asNew: true })
  await later.enter(ritaPin)
  expect(productOf(later, 'Cesta')).toBeDefined()
})

/** The cloud's panel makes a product, with a code that another one may have. */
function panelProduct(name: string, barcode: string): string {
  // The first row of the catalog serves as the pattern, so the cloud must already hold a product.
  // The key is the revision filled up to 64 characters: revision 12 gives 62 times c, then 12.
  const { account } = company
  const [row] = account.catalog.values()
  const revision = ++account.catalogRevision
  const catalogKey = String(revision).padStart(64, 'c')
  const product = { ...row!.product, name, barcode, sku: '', stock: 10, variants: [] }
  account.catalog.set(catalogKey, { ...row!, catalogKey, revision, stockRevision: revision, product })
  return catalogKey
}
function correct(catalogKey: string, barcode: string): void {
  const row = company.account.catalog.get(catalogKey)!
  // The revision rises along with the barcode, because computers ask for what changed since a
  // revision and would otherwise pass the correction by.
  row.revision = ++company.account.catalogRevision
  row.product = { ...row.product, barcode }
}

test('of two products with one code the one from the panel waits alone, and arrives when it is corrected', async () => {
  add('Café', 10, { barcode: '7891' })
  await settle()
  const key = panelProduct('Café do painel', '7891')
  add('Arroz')
  await settle()
  await sell(host, 'Arroz', 1)
  await sell(till, 'Café', 1)
  await settle()
  // The clash holds up neither product: each sale of 1 arrives everywhere, 10 - 1 = 9, and no
  // whole copy is sent because of it.
  expect([stocks('Arroz'), stocks('Café'), asked('host-stage')]).toEqual([[9, 9, 9], [9, 9, 9], 1])
  const late = await company.join({ asNew: true })
  await late.enter(ritaPin)
  expect(late.db.prepare('SELECT count(*) FROM products').pluck().get()).toBe(2)
  correct(key, '7892')
  await settle()
  expect([stocks('Café do painel'), asked('host-stage')]).toEqual([[10, 10, 10], 1])
})

/** "Café", new here, gets a code that the panel has given to somebody else meanwhile. Answers with that one's key. */
async function refusedCoffee(): Promise<string> {
  add('Arroz')
  await settle()
  add('Café', 10, { barcode: '7891' })
  // The failed try matters: the Host has already set out to send Café as its own when the panel
  // takes the code. Where no try came first, as in a later test, the two become one product.
  company.cloud.when('/api/sync/catalog/push', { status: 500, once: true })
  expect(await host.modules.syncSharedCatalog()).toMatchObject({ ok: false })
  return panelProduct('Café do painel', '7891')
}

test('a product that the cloud refuses keeps its own sales back and nothing else', async () => {
  const key = await refusedCoffee()
  add('Feijão')
  await sell(host, 'Café', 1)
  await sell(host, 'Feijão', 1)
  await settle()
  // Feijão has passed the refused product. Café is sold on the Host alone, and neither the till
  // nor the cloud knows it yet.
  expect([stocks('Feijão'), stocks('Café')]).toEqual([
    [9, 9, 9],
    [9, undefined, undefined],
  ])
  // The one sale is that of Feijão; the sale of Café waits until the cloud accepts the product.
  expect([company.account.sales.size, asked('host-stage')]).toEqual([1, 1])
  correct(key, '7892')
  await settle()
  expect([stocks('Café'), stocks('Café do painel')]).toEqual([
    [9, 9, 9],
    [10, 10, 10],
  ])
  expect([company.account.sales.size, asked('host-stage')]).toEqual([2, 1])
})

/**
 * Takes the Host's latest sale, so nothing may be sold there in between. The list replaces the
 * items: a sale of Arroz alone gains Café by it.
 */
const correctSale = (quantity: number) =>
  host.invoke('sales:update-items', {
    saleId: host.db.prepare('SELECT max(id) FROM sales').pluck().get() as number,
    items: ['Café', 'Arroz'].map(name => ({ productId: productOf(host, name).id, quantity })),
    pin: ritaPin,
    reason: 'Faltou mercadoria',
  })

test.each([
  ['sold', () => {}],
  ['sold and corrected', () => correctSale(2)],
])(
  'what was %s beside a refused product is counted and sold on, and the shelf stays right when that is corrected',
  async (_, change) => {
    const key = await refusedCoffee()
    await settle()
    await host.invoke('sales:create', {
      items: ['Café', 'Arroz'].map(name => ({ id: productOf(host, name).id, quantity: 1 })),
      payments: [host.modules.cash(20)],
    })
    await settle()
    await change()
    count('Arroz', 50)
    receive('Arroz', 10)
    await settle()
    await sell(till, 'Arroz', 12)
    await settle()
    // 50 + 10 - 12 = 48. The sale before the count, whether of 1 or corrected to 2, is covered by
    // the count. Until the code is corrected, only the Host's own number is checked.
    expect(stocks('Arroz')[0]).toBe(48)
    correct(key, '7892')
    await settle()
    expect(stocks('Arroz')).toEqual([48, 48, 48])
  },
)

test('a sale that the cloud has as it was before it got a refused product still holds up a count', async () => {
  const key = await refusedCoffee()
  await settle()
  await sell(host, 'Arroz', 3)
  await settle()
  // The cloud already has this sale with 3 Arroz alone. Now it also holds the refused Café, so the
  // corrected form has to wait while the cloud keeps the former one.
  await correctSale(3)
  count('Arroz', 50)
  await settle()
  correct(key, '7892')
  await settle()
  // The count came after the sale and its correction, so neither may be subtracted from 50 when
  // they finally arrive.
  expect(stocks('Arroz')).toEqual([50, 50, 50])
})

test('however many sales of a refused product wait, all others are sent', async () => {
  await refusedCoffee()
  await settle()
  for (let sale = 0; sale < 501; sale++) await sell(host, 'Café', 1)
  // This sale comes after 501 that cannot go. If the waiting ones took up the places in what is
  // sent, it would never have its turn.
  await sell(host, 'Arroz', 4)
  await settle()
  expect([stocks('Arroz'), company.account.sales.size]).toEqual([[6, 6, 6], 1])
})

test('a product that was made here and in the panel becomes one', async () => {
  add('Arroz')
  await settle()
  panelProduct('Café do painel', '7891')
  add('Café', 7, { barcode: '7891' })
  await settle()
  // The Host's 7 win over the panel's 10, and the catalog holds two rows: Arroz and the one
  // coffee.
  expect([stocks('Café'), company.account.catalog.size, asked('host-stage')]).toEqual([[7, 7, 7], 2, 1])
})

test('bottles name their container to the tills also where that was made in the panel, too', async () => {
  add('Arroz')
  await settle()
  const save = (name: string, data: object) => host.invoke('products:save', { data: { name, stock: 50, ...data } })
  const { id: container } = await save('Vasilhame', { price: 2, barcode: '7891' })
  await save('Cerveja', { price: 10, returnable_enabled: 1, return_product_id: container })
  panelProduct('Vasilhame do painel', '7891')
  await settle()
  // Both numbers are the till's own. The Host's number for the container could mean another
  // product there, so the link has to be translated on arrival.
  expect(productOf(till, 'Cerveja').return_product_id).toBe(productOf(till, 'Vasilhame').id)
})

test('what a till sold of the parts of a combo leaves nothing for another exchange', async () => {
  add('Pão')
  const parts = JSON.stringify([{ componentProductId: productOf(host, 'Pão').id, quantity: 2, unit: 'UN' }])
  add('Cesta', 0, { recipe_enabled: 1, recipe_items_json: parts })
  await settle()
  await sell(till, 'Pão', 4)
  await till.modules.syncLocalData()
  expect(await host.modules.syncSharedCatalog()).toMatchObject({ ok: true, pushed: 1 })
  // The till's sale leaves 10 - 4 = 6 Pão, enough for 6 / 2 = 3 baskets. That derived stock must
  // be settled in the same run, or it would wait as a new upload.
  expect([productOf(host, 'Cesta').stock, host.modules.sharedCatalogPendingUploadCount()]).toEqual([3, 0])
})
