/*
 * Sends sales made on a phone through a simulated cloud to a shop's computer, and compares what
 * both hold afterwards. A test puts goods on the shelf, lets the phone sell, changes the payload
 * where it needs to, and then calls `exchange`, which brings the sale in. A new company opens
 * before each test with 100 in the drawer, so expected drawer amounts start from there. Several
 * tests have a table charged by phone and till alike, and look at who is told and what goes back
 * when one sale is cancelled.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Fields } from '../../../common/fields'
import { goodsAsShown } from '../../../common/selling/goods-as-shown'
import type { SaleResult } from '../../../common/selling/sale'
import { type Company, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'

/**
 * Given to `openCompany` as a function; the tests reach what it loads through `host.modules`, not
 * through imports of their own.
 */
const modules = async () => ({
  ...(await import('../sale-fixtures')),
  ...(await import('../../cash/summary')),
  ...(await import('../../frame/settings')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
let host: (typeof company)['computers'][number]

beforeEach(async () => {
  company = await openCompany({ computers: 1, modules })
  host = company.computers[0]!
  host.login(julianaPin)
  await host.invoke('cash:open', { openingAmount: 100 })
})
afterEach(() => company.close())

/**
 * Rows come as arrays in the order of the selected columns, so an expected row is a plain list
 * such as `[20, 'completed', 'cash']`.
 */
const rows = (sql: string) => host.db.prepare(sql).raw().all()
/**
 * Session 1 is the one that `beforeEach` opens. The amount is the cash that should lie there: 100
 * and what was sold for cash since.
 */
const drawer = () => host.modules.cashSessionSummary(1)!.expected
/**
 * No receipt is printed unless the test asks for one: its own fields are spread last and win.
 */
const onPhone = (sale: Parameters<Company['cloud']['sellOnPhone']>[1]) =>
  company.cloud.sellOnPhone(company.account, { printReceipt: false, ...sale })

async function shelf(product: Parameters<typeof host.modules.stockProduct>[0]) {
  const id = host.modules.stockProduct(product)
  // The product has to reach the cloud before a phone can sell it: the key that is read next names
  // it in the cloud's catalog.
  await host.exchange()
  const catalogKey = host.db.prepare('SELECT cloud_sync_key FROM products WHERE id = ?').pluck().get(id) as string
  // The stock here and the stock in the cloud, read anew at each call. Equal numbers show that a
  // sale was counted once on both sides.
  const stocks = () => [
    host.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(id),
    company.account.catalog.get(catalogKey)!.product.stock,
  ]
  return { catalogKey, stocks }
}

// The sale is stored here, but the cloud doesn't properly hear of it. The command therefore stays
// open and comes again, and the second time must not sell anything.
test.each(['lost', 'half', 'killed'] as const)(
  'a sale whose answer is %s is there once, on every computer',
  async how => {
    const till = await company.join()
    const { catalogKey, stocks } = await shelf({ name: 'Arroz', price: 10, stock: 9 })
    const sale = onPhone({ items: [{ catalogKey, quantity: 2 }] })
    const ack = `/api/sync/commands/${sale.id}/ack`
    if (how === 'killed') {
      // The acknowledgement hangs for five seconds, which leaves time to stop the computer between
      // storing the sale and reporting it.
      company.cloud.when(ack, { as: 'cut', late: 5000, once: true })
      // Not awaited, because this exchange is stuck at the acknowledgement; its failure is
      // expected and swallowed.
      void host.exchange().catch(() => {})
      await vi.waitFor(() => expect(rows('SELECT id FROM sales')).toHaveLength(1), 5000)
      await host.kill()
      host.login(julianaPin)
    } else company.cloud.when(ack, { as: how, once: true })
    // Two rounds: the host gets a second chance to acknowledge, and the other till can fetch the
    // new stock after that.
    for (const computer of [host, till, host, till]) await computer.exchange()
    expect(sale.status).toBe('applied')
    expect(rows('SELECT total FROM sales')).toEqual([[20]])
    // 100 + 2 × 10 = 120 in the drawer, and 9 - 2 = 7 pieces on both sides. A sale taken in twice
    // would show 140 and 5.
    expect([drawer(), ...stocks()]).toEqual([120, 7, 7])
    expect(till.db.prepare('SELECT stock FROM products WHERE cloud_sync_key = ?').pluck().get(catalogKey)).toBe(7)
  },
)

test('a sale for cash is there once, with drawer and stock right, also of the last piece', async () => {
  // With sales below zero forbidden, selling both of two pieces shows that the phone's sale isn't
  // refused for stock that it has itself used up.
  host.modules.setSetting('stock_allow_negative_sale', '0')
  const { catalogKey, stocks } = await shelf({ name: 'Arroz', price: 10, stock: 2 })
  const sale = onPhone({ items: [{ catalogKey, quantity: 2 }], printReceipt: true })
  // The same sale as a second command. It has to be answered as a duplicate and leave drawer and
  // stock alone.
  const again = company.cloud.sendAgain(company.account, sale)
  await host.exchange()
  await host.exchange()
  expect(sale).toMatchObject({ status: 'applied', outcome: { imported: true, source: 'mobile' } })
  // No printer stands here: the sale stands all the same.
  expect(sale.outcome).toMatchObject({ warning: expect.stringContaining('A venda foi preservada') })
  expect(again).toMatchObject({ status: 'applied', outcome: { duplicate: true } })
  expect(rows('SELECT total, status, payment_method FROM sales')).toEqual([[20, 'completed', 'cash']])
  expect([drawer(), ...stocks()]).toEqual([120, 0, 0])
})

test('what a phone has sold is paid, also where the product was deleted before the sale came', async () => {
  const { catalogKey } = await shelf({ name: 'Arroz', price: 10, stock: 2 })
  const sale = onPhone({ items: [{ catalogKey }] })
  // Deleted between the sale on the phone and its arrival. The goods have left the shop, so the
  // sale is stored and its 10 join the drawer.
  host.db.exec("UPDATE products SET active = 0, deleted_at = '2026-07-31'")
  await host.exchange()
  expect(sale).toMatchObject({ status: 'applied' })
  expect([drawer(), rows('SELECT total FROM sales')]).toEqual([110, [[10]]])
})

test('half on credit: the paid half lies in the drawer, the other is owed by the customer who was meant', async () => {
  const { catalogKey, stocks } = await shelf({ name: 'Vestido', price: 200, stock: 3 })
  // One customer shares the name with the phone's customer, the other the number, written without
  // the country code. The debt has to go to Aninha: the number counts for more than the name.
  host.db.exec(`INSERT INTO customers (name, document, whatsapp, created_at, updated_at) VALUES
    ('Ana Lima', '', '(21) 3333-4444', '', ''), ('Aninha', '', '(11) 98765-4321', '', '')`)
  onPhone({
    items: [{ catalogKey }],
    payments: [
      { kind: 'cash', amount: 100 },
      { kind: 'fiado', amount: 100 },
    ],
    customer: { name: 'Ana Lima', whatsapp: '+55 11 98765-4321' },
    creditInstallments: 3,
  })
  await host.exchange()
  await host.exchange()
  // Juliana is at the till, but none of it is hers.
  expect(rows('SELECT status, total, operator_id FROM sales ORDER BY id')).toEqual([
    ['credit_receivable', 200, null],
    ['completed', 100, null],
  ])
  // The owed 100 in three installments; the cent that doesn't divide goes to the first.
  expect(rows("SELECT amount, payment_method FROM accounts WHERE type = 'receivable'")).toEqual([
    [33.34, 'Fiado'],
    [33.33, 'Fiado'],
    [33.33, 'Fiado'],
  ])
  // Aninha owes 100 but has bought for 200; the customer of the same name is untouched.
  expect(rows('SELECT name, credit_balance, total_spent FROM customers')).toEqual([
    ['Ana Lima', 0, 0],
    ['Aninha', 100, 200],
  ])
  expect([drawer(), ...stocks()]).toEqual([200, 2, 2])

  // Changed here it goes up again, with the keys of its own lines, and moves nothing twice.
  host.db.exec('UPDATE sales SET synced_at = NULL')
  await host.exchange()
  await host.exchange()
  expect(stocks()).toEqual([2, 2])
  // The credit sale has the lower id, and its receipt for the down payment follows. Cancelling the
  // first is what brings the dress back.
  const [id] = rows('SELECT min(id) FROM sales')[0] as [number]
  host.login(ritaPin)
  await host.invoke('sales:cancel', { saleId: id, pin: ritaPin, reason: 'Desistiu da compra' } as never)
  await host.exchange()
  await host.exchange()
  // What was paid lies in the drawer until it is given back.
  expect([drawer(), ...stocks()]).toEqual([200, 3, 3])
})

test('of a kit its parts leave the shelf, here and for every other computer, once', async () => {
  const disc = await shelf({ name: 'Disco', stock: 9 })
  const kit = await shelf({ name: 'Kit de freio', price: 300, stock: 0 })
  // Kits are put together by the ids of this computer's database, while `shelf` hands out the key
  // of the cloud.
  const idOf = ({ catalogKey }: typeof kit) =>
    host.db.prepare('SELECT id FROM products WHERE cloud_sync_key = ?').pluck().get(catalogKey) as number
  host.modules.putIntoKit(idOf(kit), idOf(disc), 2)
  onPhone({ items: [{ catalogKey: kit.catalogKey, quantity: 2 }] })
  // More exchanges than the sale needs: a further one must not take the parts off again.
  for (let exchange = 0; exchange < 3; exchange++) await host.exchange()
  // Two kits of two discs each take 4 of 9 and leave 5. The kit's own stock was 0 and stays there
  // instead of falling to -2.
  expect([disc.stocks(), kit.stocks()]).toEqual([
    [5, 5],
    [0, 0],
  ])
})

test('what a phone charged beyond its goods stands beside them, not in their prices', async () => {
  const { catalogKey } = await shelf({ name: 'Prato', price: 20, stock: 9 })
  const { payload } = onPhone({ items: [{ catalogKey, quantity: 2 }], payments: [{ kind: 'cash', amount: 44 }] })
  // The payload can still be changed here, as the computer doesn't fetch it before the exchange.
  // The goods come to 40, so 4 are charged beyond them.
  payload.total = 44
  await host.exchange()
  const { sale, items } = await host.invoke('sales:detail', { saleId: 1 })
  expect(sale).toMatchObject({ total: 44, surcharge_amount: 4 })
  // Spread over the goods, the 4 would make each plate cost 22; the price shown has to remain 20.
  expect(goodsAsShown(sale, items)).toMatchObject([{ unit_price: 20, total: 40 }])
})

test('cards are cards, and a number that is taken loses no sale', async () => {
  const { catalogKey } = await shelf({ name: 'Café', price: 30, cost: 12 })
  // Fee and tax are set so that they would show: on 30 they would come to 1.50 and 1.80. The
  // phone's sales must ignore both and keep 30 - 12 = 18 as profit.
  host.db.exec("UPDATE payment_methods SET fee_mode = 'percent', fee_percent = 5")
  host.modules.setSetting('default_tax_rate', '6')
  const kinds = ['credit', 'debit', 'pix'] as const
  const sales = kinds.map(kind => onPhone({ items: [{ catalogKey }], payments: [{ kind, amount: 30 }] }))
  // All three carry one number. The first keeps it, the next ones get -2 and -3 behind it.
  for (const { payload } of sales) payload.number = 'CEL-1'
  await host.exchange()
  expect(
    rows(
      'SELECT s.number, s.status, m.kind FROM sales s JOIN sale_payments p ON p.sale_id = s.id JOIN payment_methods m ON m.id = p.payment_method_id',
    ),
  ).toEqual([
    ['CEL-1', 'completed', 'credit_card'],
    ['CEL-1-2', 'completed', 'debit_card'],
    ['CEL-1-3', 'completed', 'pix'],
  ])
  // Who charged it on the phone has terms of his own.
  expect(rows('SELECT DISTINCT payment_fee_total, tax_total, net_profit FROM sales')).toEqual([[0, 0, 18]])
  // Cards and PIX put nothing in the drawer, so the opening amount is all there is.
  expect(drawer()).toBe(100)
})

// Each case spoils one thing in a sale that is otherwise in order. In the first, 30 paid against a
// total of 31 differ by 100 cents, where `chargeOf` accepts two. In the one about money, payment
// and total agree, so that the size of the amount is what refuses it.
test.each([
  ['payments that miss the total', { total: 31 }, 'não fecham com o total'],
  ['a table that is gone', { tableCheckout: true, tableCode: '9' }, 'A mesa 9 não existe mais'],
  ['a debt of nobody', { payments: [{ kind: 'fiado', amount: 30 }] }, 'chegou sem cliente'],
  ['no products', { items: 'x' }, 'Venda móvel sem produtos.'],
  ['money of another world', { total: 1e12, payments: [{ kind: 'cash', amount: 1e12 }] }, 'Confira os valores'],
  ['goods that go the other way', { quantity: -5 }, 'quantidade'],
])('%s: nothing of the sale is stored', async (_, { quantity, ...wrong }: Fields, message) => {
  const { catalogKey, stocks } = await shelf({ name: 'Café', price: 30, stock: 4 })
  const sale = onPhone({ items: [{ catalogKey }] })
  Object.assign(sale.payload, wrong)
  // `quantity` belongs to a line and not to the sale, which is why it is taken out of the other
  // fields and written into the first item.
  if (quantity) Object.assign((sale.payload.items as object[])[0]!, { quantity })
  await host.exchange()
  expect(sale).toMatchObject({ status: 'failed', outcome: expect.stringContaining(message) })
  expect(rows('SELECT id FROM sales')).toEqual([])
  // A refused sale leaves no customer behind either.
  expect(rows('SELECT id FROM customers')).toEqual([])
  // The piece is gone all the same, 4 - 1 = 3 on both sides: the cloud took it when the phone
  // sold, and the refusal here doesn't put it back.
  expect(stocks()).toEqual([3, 3])
})

test.each(['the sale', 'the table'])('a charged table, where %s is heard of first', async first => {
  const { catalogKey } = await shelf({ name: 'Prato', price: 45 })
  // A bill of 45, of which a guest has paid 20 ahead.
  host.db.exec(`INSERT INTO restaurant_tables (id, code, name, status, opened_at, created_at, updated_at)
      VALUES (7, '7', 'Mesa 7', 'occupied', '2026-01-01', '', '');
    INSERT INTO restaurant_table_items (table_id, item_name, total, created_at, updated_at) VALUES (7, 'Prato', 45, '', '');
    INSERT INTO table_partial_payments (table_id, partial_sale_id, method_code, method_name, amount, received_amount, created_at, updated_at)
      VALUES (7, 99, 'cash', 'Dinheiro', 20, 20, '', '')`)
  // The cloud's word that the table is free. It may arrive before the sale that paid the bill, and
  // must not make that sale lose its table.
  const free = () =>
    company.cloud.sendCommand(company.account, company.account.hostDeviceId, 'table.status', {
      tableCode: '7',
      status: 'available',
      paymentConfirmedCloud: true,
    })
  if (first === 'the table') free()
  const sale = onPhone({ items: [{ catalogKey }], payments: [{ kind: 'cash', amount: 25 }], tableCode: '7' })
  // The phone names what was still owed as its total. `chargeOf` sees that 25 + 20 doesn't exceed
  // the goods of 45, and so takes the sale as 45 with 20 paid before.
  sale.payload.total = 25
  if (first === 'the sale') free()
  await host.exchange()
  const [id] = rows('SELECT id FROM sales')[0] as [number]
  expect(rows('SELECT total, discount, table_partial_paid_total FROM sales')).toEqual([[45, 0, 20]])
  // The earlier payment now belongs to this sale and can't count for the next guests.
  expect(rows('SELECT final_sale_id, status FROM table_partial_payments')).toEqual([[id, 'completed']])
  expect(rows('SELECT status FROM restaurant_table_items')).toEqual([['completed']])
  expect(rows('SELECT status, total, customer_name FROM restaurant_tables')).toEqual([['available', 0, '']])
  // What was paid ahead lies in the drawer that received it.
  expect(drawer()).toBe(125)
})

/**
 * One plate of 45 on table 7, and all permissions for the users, so that no refusal for lack of
 * rights gets in the way.
 */
const serve = () =>
  host.db.exec(`INSERT INTO restaurant_tables (id, code, name, status, created_at, updated_at)
      VALUES (7, '7', 'Mesa 7', 'occupied', '', '');
    INSERT INTO restaurant_table_items (table_id, item_name, unit_price, total, created_at, updated_at)
      VALUES (7, 'Prato', 45, 45, '2026-01-01', ''); UPDATE users SET permissions_json = '["*"]'`)
/**
 * Sends no items, since the table names the bill; the money is cash and counts in the drawer.
 */
const chargeAtTill = (amount: number) =>
  host.invoke('sales:create', { tableId: 7, items: [], payments: [host.modules.cash(amount)] }) as Promise<SaleResult>

// The phone's sale arrives when the till has already charged the table. It counts as a second
// payment of the same bill where the amount fits and the till's sale is recent; another amount, or
// an old sale, means other guests.
test.each([
  ['what the till has charged already', 45, 1],
  ['what others had there after that', 30, 0],
  ['as much as the guests of yesterday had', 45, 0, '2026-01-01T20:00:00.000Z'],
])('a phone charges a table for %s', async (_, amount, times, paidAt = '') => {
  const { catalogKey } = await shelf({ name: 'Prato', price: amount })
  serve()
  const first = await chargeAtTill(45)
  // Moves the till's sale and the plates it charged into the past, so that an equal amount alone
  // no longer makes it the same bill.
  if (paidAt)
    host.db.exec(
      `UPDATE sales SET created_at = '${paidAt}'; UPDATE restaurant_table_items SET updated_at = '${paidAt}'`,
    )
  const sale = onPhone({ items: [{ catalogKey }], tableCode: '7' })
  await host.exchange()
  const told = host.pushes.filter(({ payload }) => JSON.stringify(payload)?.includes('paid-twice'))
  expect(told).toHaveLength(times)
  if (times)
    expect(told[0]!.payload).toMatchObject({
      body: `A conta de Mesa 7 já estava paga pela venda ${first.number}. A venda ${sale.payload.number} também recebeu: cancele-a e devolva o dinheiro.`,
    })
})

// A guest pays 20 ahead, the till takes the other 25, and the phone charges the same table as
// well, either for that rest or for all 45.
test.each([
  ['the rest of a bill', 25, 20],
  ['the whole bill', 45, 0],
])('a till and a phone charge %s: one stays where the other is taken back', async (_, amount, ahead) => {
  const { catalogKey } = await shelf({ name: 'Prato', price: 45 })
  serve()
  host.login(julianaPin)
  await host.invoke('delivery:table:partial-pay', { tableId: 7, methodId: 1, amount: 20 })
  const first = await chargeAtTill(25)
  onPhone({ items: [{ catalogKey }], payments: [{ kind: 'pix', amount }], tableCode: '7' }).payload.total = amount
  await host.exchange()
  const waiting = async () =>
    (await host.invoke('notifications:important')).rows.filter(({ id }) => id.startsWith('paid-twice')).length
  // 100 + 20 + 25 = 145: the phone's money is PIX and stays out of the drawer. One notice waits
  // until somebody takes a payment back.
  expect([await waiting(), drawer()]).toEqual([1, 145])

  const cancel = (saleId: number) => host.invoke('sales:cancel', { saleId, pin: ritaPin, reason: 'Pagou no celular' })
  await cancel(first.id)
  const [id, total, discount] = rows('SELECT id, total, discount FROM sales ORDER BY id DESC')[0] as number[]
  // With the till's sale gone, the phone's sale holds the bill of 45 and the notice disappears. If
  // the phone took the rest, the 20 paid ahead pass to its sale and stay, which leaves 120; if it
  // took everything, they go back, too, and 100 remain.
  expect([total, discount, await waiting(), drawer()]).toEqual([45, 0, 0, 100 + ahead])
  // Cancelling the phone's sale then returns what it holds: its PIX, and in cash the 20 where it
  // had taken them over.
  expect(await cancel(id!)).toMatchObject({ cash: { amount: ahead }, received: [{ name: 'PIX', amount }] })
})

test('a phone charges the whole bill, and has not heard that a guest paid a part: that is named, and goes back with the sale', async () => {
  const { catalogKey } = await shelf({ name: 'Prato', price: 45 })
  serve()
  host.login(julianaPin)
  await host.invoke('delivery:table:partial-pay', { tableId: 7, methodId: 1, amount: 20 })
  onPhone({ items: [{ catalogKey }], payments: [{ kind: 'pix', amount: 45 }], tableCode: '7' })
  await host.exchange()
  const told = host.pushes.flatMap(({ payload }) => (payload as Fields | undefined)?.body ?? [])
  // The phone's 45 cover the whole bill, so the guest's 20 are too much. The amount has a
  // non-breaking space behind the currency sign, hence the escape.
  expect(told).toContainEqual(expect.stringContaining('Devolva R$\u00a020,00: outros clientes de Mesa 7 pagaram'))
  // The part payment has a sale row of its own, which this condition leaves out.
  const saleId = rows("SELECT id FROM sales WHERE sale_type <> 'table_partial'")[0] as [number]
  const back = await host.invoke('sales:cancel', { saleId: saleId[0], pin: ritaPin, reason: 'Foi um engano' })
  // Both payments go back, each in its own way: 20 in cash and 45 by PIX. The drawer falls from
  // 120 to the opening 100.
  expect(back).toMatchObject({ cash: { amount: 20 }, received: [{ name: 'PIX', amount: 45 }] })
  expect(drawer()).toBe(100)
})

test.each([
  ['more', 12, 'Faltam R$\u00a012,00: Mesa 7 recebeu mais itens'],
  ['less', -5, 'Devolva R$\u00a05,00: a conta de Mesa 7 ficou menor'],
])('a phone charges a table that has %s by then: the difference is told', async (_, difference, says) => {
  const { catalogKey } = await shelf({ name: 'Prato', price: 45 })
  serve()
  // The bill becomes 57 or 40 while the phone still charges 45. That makes 12 too little or 5 too
  // much.
  host.db.exec(`UPDATE restaurant_table_items SET total = total + ${difference}`)
  onPhone({ items: [{ catalogKey }], tableCode: '7' })
  await host.exchange()
  const told = host.pushes.flatMap(({ payload }) => (payload as Fields | undefined)?.body ?? [])
  expect(told).toContainEqual(expect.stringContaining(says))
})

test('five weighed plates, of which the phone rounds each in its own way, are still the same bill', async () => {
  const { catalogKey } = await shelf({ name: 'Prato', price: 45 })
  serve()
  // 225.05 here against 5 × 45 = 225 on the phone. The five cents are just what `agree` allows for
  // five lines, so nobody is asked for the rest.
  host.db.exec('UPDATE restaurant_table_items SET quantity = 5, total = 225.05')
  onPhone({ items: Array.from({ length: 5 }, () => ({ catalogKey })), tableCode: '7' })
  await host.exchange()
  expect(JSON.stringify(host.pushes)).not.toContain('Faltam')
  // What the phone took is what is stored, not the bill's 225.05.
  expect(rows('SELECT total FROM sales')).toEqual([[225]])
})

test('sizes, portions and combos take the stock that the cloud took', async () => {
  const { stockProduct, stockVariant } = host.modules
  const shirt = stockProduct({ name: 'Camisa', stock: 8 })
  for (const name of ['P', 'M']) stockVariant({ product_id: shirt, name, stock: 4 })
  const bottle = {
    unit: 'L',
    package_unit: 'L',
    fraction_sale_enabled: 1,
    package_quantity: 12,
    sale_package_unit: 'CX',
  }
  // Three litres hold twelve portions of 250 ml, which is the stock given to the portion below.
  const rum = stockProduct({ name: 'Rum', stock: 3, ...bottle })
  stockVariant({ product_id: rum, name: 'Dose 250 ML', stock: 12 })
  const sugar = stockProduct({ name: 'Açúcar', stock: 9 })
  const recipe_items_json = JSON.stringify([{ componentProductId: sugar, quantity: 2, unit: 'UN' }])
  stockProduct({ name: 'Cesta', stock: 0, recipe_enabled: 1, recipe_items_json })
  await host.exchange()

  const keys = Object.fromEntries(rows('SELECT name, cloud_sync_key FROM products') as [string, string][])
  // Two of each are sold: a size, a portion of a bottle, and a basket made by a recipe.
  const sold: [string, string?][] = [['Camisa', 'M'], ['Rum', 'Dose 250 ML'], ['Cesta']]
  const sale = onPhone({
    items: sold.map(([name, size]) => ({ catalogKey: keys[name]!, quantity: 2, price: 5, ...(size && { size }) })),
  })
  await host.exchange()
  expect(sale.outcome).toMatchObject({ imported: true })
  // The line counts two portions as pieces, although the stock goes down in litres.
  expect(rows("SELECT quantity, unit FROM sale_items WHERE description = 'Rum • Dose 250 ML'")).toEqual([[2, 'UN']])
  const here = rows("SELECT name, stock FROM products WHERE name <> 'Cesta' ORDER BY id") as [string, number][]
  // Two shirts leave 6, two portions take half a litre and leave 2.5, and two baskets with two
  // sugars each leave 5 of 9.
  expect(here).toEqual([
    ['Camisa', 6],
    ['Rum', 2.5],
    ['Açúcar', 5],
  ])
  expect(here.map(([name]) => company.account.catalog.get(keys[name]!)!.product.stock)).toEqual([6, 2.5, 5])
  // Of the sizes, M alone goes down, from 4 to 2.
  expect(rows("SELECT stock FROM product_variants WHERE name IN ('P', 'M')")).toEqual([[4], [2]])
})
