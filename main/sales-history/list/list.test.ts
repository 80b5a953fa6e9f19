/*
 * Checks the sales list from outside: sales are written straight into the database, then asked for
 * through the same call that the screen uses, so filter, figures, labels and access are tried
 * together. Each test gets a shop of its own, with the clock at 31 July 2026, and the expected
 * days and ids lean on that. `sold` writes a sale with its payments, `ask` returns the whole
 * answer and `idsOf` only the order of its rows. Amounts are chosen so that a sale counted wrongly
 * shows in the sums.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { repairSales } from '../../database/repairs/sales'
import { salePayments, sales } from '../../database/schema/sales'
import { onlineOrderInbox } from '../../database/schema/storefront'
import type { RowOf } from '../../database/schema/table'
import { insertRow } from '../../database/write-row'
import { deviceFingerprint } from '../../frame/settings'
import type { SaleRow } from '../../sale/store/store-sale'
import type { SalesQuery } from './types'

let shop: Shop
// Nine in the morning in the shop. The dates that the tests expect follow from this moment.
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-07-31T12:00:00.000Z' })
})
afterEach(() => shop.close())

type Paid = Partial<RowOf<typeof salePayments>>
/**
 * Runs on through all tests, while ids begin at 1 in each new shop. A test that needs a number has
 * to build it from this counter.
 */
let last = 0

/** A sale of this day, paid in these ways. */
function sold(day: string, total: number, payments: Paid[] = [{}], sale: Partial<SaleRow> = {}): number {
  // 15:00 UTC is noon in the shop, the same moment as the `business_time` below.
  const stamp = `${day}T15:00:00.000Z`
  // An empty payment stands for cash. Two payments make the sale 'mixed', a single one lends it
  // its code, and none leaves 'credit_store'.
  const codes = payments.map(({ method_code = 'cash' }) => method_code)
  // Profit is half the total unless told otherwise, and `sale` comes last so that a test can
  // replace any field.
  const sale_id = insertRow(shop.db, sales, {
    number: `V${++last}`,
    subtotal: total,
    total,
    net_profit: total / 2,
    payment_method: codes.length > 1 ? 'mixed' : (codes[0] ?? 'credit_store'),
    operator_id: 1,
    operator_name: 'Dona Rita',
    created_at: stamp,
    business_date: day,
    business_time: '12:00:00',
    ...sale,
  } as Partial<SaleRow>)
  // The payments share the total evenly: 40 in two ways is 20 and 20. What a test gives for a
  // payment overrides its share.
  for (const payment of payments)
    insertRow(shop.db, salePayments, {
      sale_id,
      method_code: 'cash',
      method_name: 'Dinheiro',
      amount: total / payments.length,
      received_amount: total / payments.length,
      created_at: stamp,
      ...payment,
    } as Paid)
  return sale_id
}

/**
 * The accent in the name matters to the search test, which looks for it in capitals.
 */
const pix: Paid = { method_code: 'pix_manual', method_name: 'Pix no balcão' }
/**
 * Whoever is logged in at the moment of the call decides what may be seen.
 */
const ask = (query: SalesQuery = {}) => shop.invoke('sales:recent', query)
const idsOf = async (query: SalesQuery) => (await ask(query)).rows.map(({ id }) => id)

// July lists 100, 40, 7, 30 and 90, five rows without the cancelled 60. The first four are
// completed and make 177, with half of it as profit; the 90 on credit is only pending.
test('the figures of a month and of one way of paying fit the list', async () => {
  sold('2026-05-10', 500)
  sold('2026-07-01', 100, [pix])
  sold('2026-07-02', 40, [{}, pix])
  sold('2026-07-02', 7, [{}])
  sold('2026-07-03', 60, [{ ...pix, status: 'cancelled' }], { status: 'cancelled' })
  // Not settled by its name, but by what was paid.
  sold('2026-07-03', 30, [pix], { payment_status: 'pending' })
  sold('2026-07-04', 90, [], { status: 'credit_receivable', payment_status: 'pending', payment_method: 'pix_manual' })
  // The two days stand the wrong way round on purpose; the answer has to put them in order.
  const july = { period: 'custom', dateFrom: '2026-07-31', dateTo: '2026-07-01' }

  expect(await ask(july)).toMatchObject({
    total: 5,
    summary: { count: 4, pdv: 4, online: 0, sold: 177, received: 177, pending: 90, profit: 88.5 },
    series: [{ key: '2026-07-01' }, { key: '2026-07-02', sold: 47, count: 2 }, { key: '2026-07-03' }, { sold: 0 }],
    range: { dateFrom: '2026-07-01', dateTo: '2026-07-31' },
  })
  // The split sale counts with its whole 40, so 100 + 40 + 30 = 170. The 90 has no payments and is
  // found by the way that the sale itself names.
  const byPix = await ask({ ...july, paymentMethod: 'PIX_MANUAL' })
  expect(byPix).toMatchObject({ total: 4, summary: { count: 3, sold: 170, received: 170, pending: 90 } })
  expect(byPix.rows.map(({ total }) => total)).toEqual([90, 30, 40, 100])
  // The 30 that says 'pending' is covered by its payment, so it counts as paid and is missing
  // here.
  expect(await ask({ ...july, payment: 'pending' })).toMatchObject({ total: 1, summary: { sold: 0, pending: 90 } })
  // A cancelled sale is listed when asked for, but only completed ones enter count and sold.
  expect(await ask({ status: 'cancelled' })).toMatchObject({ total: 1, summary: { count: 0, sold: 0 } })
  // Without a period the series goes by months, and June, which sold nothing, gets no entry.
  expect((await ask()).series.map(({ key }) => key)).toEqual(['2026-05', '2026-07'])
})

test('the last seven days end with the shop’s own, whatever day it is elsewhere', async () => {
  // It is 22:00 on 31 July in the shop while the date in UTC is already August.
  shop.clock.set('2026-08-01T01:00:00.000Z')
  const { range } = await shop.invoke('sales:recent', { period: 'week' })
  expect(range).toMatchObject({ dateFrom: '2026-07-25', dateTo: '2026-07-31' })
})

test('a debt that was paid or dropped is owed no more', async () => {
  // All three stay in the list, but `isSettled` keeps the 30 and the 7 out of what is pending.
  // None has a debt written down, so the 80 stands as it is.
  for (const [payment_status, total] of [
    ['pending', 80],
    ['approved', 30],
    ['cancelled', 7],
  ] as const)
    sold('2026-07-01', total, [], { status: 'credit_receivable', sale_type: 'credit_origin', payment_status })
  expect(await ask()).toMatchObject({ total: 3, summary: { count: 0, pending: 80 } })
})

test('of a sale on credit only what is left of its debt is still to come', async () => {
  const onCredit = { status: 'credit_receivable', sale_type: 'credit_origin', payment_status: 'pending' }
  const sale = sold('2026-07-01', 100, [], onCredit)
  // This one has no debt written down and therefore counts with its total of 7.
  sold('2026-07-01', 7, [], onCredit)
  // Half of the first part is paid; the second one has grown.
  shop.db.exec(`INSERT INTO customers (id, name, created_at, updated_at) VALUES (7, 'Ana', '', '');
    INSERT INTO credit_sales (id, sale_id, customer_id, first_due_date, created_at, updated_at)
      VALUES (3, ${sale}, 7, '2026-07-01', '', '');
    INSERT INTO credit_installments (credit_sale_id, installment_number, due_date, amount, paid_amount, status, created_at, updated_at)
      VALUES (3, 1, '2026-07-01', 60, 30, 'overdue', '', ''), (3, 2, '2026-07-02', 42, 0, 'open', '', '')`)
  // The parts leave 60 - 30 + 42 = 72, which is 28 less than the sale's 100. So 107 - 28 = 79 is
  // pending.
  expect(await ask()).toMatchObject({ summary: { pending: 79 } })
  // A search reads single sales instead of the kept sums, and must come to the same figure.
  expect(await ask({ search: 'Rita' })).toMatchObject({ summary: { pending: 79 } })
})

test('a debt that was brought along stands there with what is owed, and not as nothing', async () => {
  shop.db.exec("INSERT INTO customers (id, name, created_at, updated_at) VALUES (7, 'Ana', '', '')")
  const debt = { customerId: 7, amount: 50, firstDueDate: '2026-08-10' }
  // No goods were sold with this debt: its 50 is pending, and sold stays at 0.
  await shop.invoke('credit:manual-create', { ...debt, pin: ritaPin })
  expect(await ask()).toMatchObject({ rows: [{ total: 50 }], summary: { sold: 0, pending: 50 } })
  // The repair runs between creating the debt and receiving on it, and the detail has to show the
  // full 50 afterwards.
  repairSales(shop.db)
  expect(await shop.invoke('sales:detail', { saleId: 1 })).toMatchObject({ payments: [{ amount: 50 }] })
  // 50 - 20 leaves 30.
  await shop.invoke('credit:receive', { installmentId: 1, pin: ritaPin, paymentMethod: 'Pix', amount: 20 })
  expect((await ask()).summary).toMatchObject({ pending: 30 })
})

test('the sums that are kept are always those of the sales', () => {
  // Fractions such as 10.1 have no exact binary form, so a remainder left behind by adding and
  // subtracting would fail the exact comparison.
  const first = sold('2026-07-01', 10.1)
  sold('2026-07-01', 20.2)
  sold('2026-07-02', 30.3)
  const { db } = shop
  // Each statement changes the sums in another way: a new state, new amounts, a move to another
  // day and way of paying, a field that the sums are not compared by, and a deletion.
  db.exec(`UPDATE sales SET status = 'cancelled', payment_status = 'cancelled' WHERE id = ${first};
    UPDATE sales SET total = 0.1, subtotal = 3, surcharge_amount = 1 WHERE id = ${first + 1};
    UPDATE sales SET payment_method = 'pix', business_date = '2026-06-30' WHERE id = ${first + 1};
    UPDATE sales SET customer_name = 'Ana';
    DELETE FROM sale_payments WHERE sale_id = ${first + 2}; DELETE FROM sales WHERE id = ${first + 2}`)
  const kinds = 'business_date, operator_name, payment_method, payment_status, status'
  const gross = 'subtotal - surcharge_amount AS gross'
  // The two sales that are left lie on different days, 30 June and 1 July. So each sum holds
  // exactly one sale, and sorting by day alone pairs them up.
  expect(db.prepare(`SELECT ${kinds}, sales, total, net_profit, gross FROM sales_sums ORDER BY 1`).all()).toEqual(
    db.prepare(`SELECT ${kinds}, 1 AS sales, total, net_profit, ${gross} FROM sales ORDER BY 1`).all(),
  )
})

test('every sale and online order stands on one page, newest first', async () => {
  // All at the same moment: only their ids tell them apart.
  for (let count = 0; count < 12; count++) sold('2026-07-20', 1)
  sold('2026-07-22', 1)
  for (const [remote_id, created_at] of [
    [5, '2026-07-21T10:00:00Z'],
    [6, '2026-07-19T10:00:00Z'],
  ] as const)
    insertRow(shop.db, onlineOrderInbox, { remote_id, created_at, total: 8, collection_status: 'paid', cached_at: '' })

  // The pages are asked for at the same time and joined. A row that is repeated or skipped at the
  // border of two pages would show in the length or in the set.
  const pages = await Promise.all([1, 2, 3].map(page => idsOf({ page, pageSize: 5 })))
  const all = pages.flat()
  expect(all).toHaveLength(15)
  expect(new Set(all).size).toBe(15)
  // Among equal moments the ids go down as text, not as numbers: 9 to 2 come first, then 12, 11,
  // 10 and 1. The order only has to be the same on every page.
  expect(all).toEqual([13, 'online:5', 9, 8, 7, 6, 5, 4, 3, 2, 12, 11, 10, 1, 'online:6'])
  // A page beyond the end gives the last one, 15 rows at 5 a page being 3. Thirteen sales of 1 and
  // two orders of 8 make 29.
  expect(await ask({ page: 9, pageSize: 5 })).toMatchObject({
    page: 3,
    pages: 3,
    summary: { count: 15, pdv: 13, online: 2, sold: 29, received: 29 },
  })
  expect(await idsOf({ source: 'online' })).toEqual(['online:5', 'online:6'])
  // Sales without a session pass as 'morning' here, while an online order belongs to no shift and
  // drops out.
  expect(await ask({ shift: 'morning' })).toMatchObject({ total: 13 })
})

test('a sale is found by its number, customer, payment and note, however they are typed', async () => {
  const joao = sold('2026-07-01', 10, [pix], { customer_name: 'João Ávila', customer_document: '52998224725' })
  const noted = sold('2026-03-02', 20)
  // The key has 44 digits and is stored bare, though it is searched below with a space after every
  // fourth.
  const key = '35260811222333000181650010000001231000001234'
  shop.db
    .prepare(
      `INSERT INTO fiscal_documents (sale_id, document_type, number, access_key, created_at, updated_at)
       VALUES (?, 'nfce', '123', ?, '', '')`,
    )
    .run(noted, key)
  // Each text stands beside the sales it must find, newest first. Accents, capitals, dots and
  // spaces must not matter, nor may '%' act as a wildcard. The endless text has to find nothing
  // instead of failing.
  const found = Object.entries({
    'joao avila': [joao],
    '529.982.247-25': [joao],
    BALCÃO: [joao],
    dinheiro: [noted],
    [key.replace(/.{4}/g, '$& ')]: [noted],
    123: [noted],
    [`V${last}`]: [noted],
    '%rita': [joao, noted],
    nada: [],
    ['x'.repeat(1_000_000)]: [],
  })
  for (const [search, ids] of found) {
    // The text is cut for the message only, since one of them has a million characters.
    expect(await idsOf({ search }), search.slice(0, 50)).toEqual(ids)
    // The day must hold beside the search. `searchedSales` joins its sources with OR, and without
    // the parentheses around them the March sale would slip past the range.
    expect(await idsOf({ search, period: 'custom', dateFrom: '2026-07-01' })).toEqual(ids.filter(id => id === joao))
  }
})

test('a cashier sees the own open register, and no profit in any field', async () => {
  shop.login(julianaPin)
  await shop.invoke('cash:open', { openingAmount: 0 })
  const juliana = { cash_session_id: 1, operator_id: 2, operator_name: 'Juliana' }
  sold('2026-07-30', 500)
  // Cost and net revenue are filled in so that there is something to leave out of the answer.
  const own = sold('2026-07-31', 10, [{}], { ...juliana, product_cost_total: 4, net_revenue: 10 })

  // The cashier asks for the history, another operator and no session; none of it may widen the
  // view beyond the own register.
  const answer = await ask({ salesScope: 'history', operator: 1, cashSessionId: 0 } as SalesQuery)
  expect(answer).toMatchObject({ salesScope: 'current_cash', canViewProfit: false, cashBreakdown: [], total: 1 })
  expect(answer.rows).toMatchObject([{ id: own, access: { canManage: true } }])
  // The whole answer is searched as text, so that a nested field counts too. `canViewProfit`
  // passes, because its capital P does not match.
  expect(JSON.stringify(answer)).not.toMatch(/profit"|cost|fee_total|tax_total|net_revenue/)

  shop.login(ritaPin)
  // The same sale, seen with full rights, brings its profit of 5 along.
  expect(await ask({ salesScope: 'open_cash' })).toMatchObject({
    total: 1,
    cashBreakdown: [{ cash_session_id: 1, operator_name: 'Juliana', sale_count: 1, sold: 10, profit: 5 }],
  })
  shop.db.exec("UPDATE cash_sessions SET status = 'closed'")
  shop.login(julianaPin)
  // Once the register is closed, naming its session does not bring the sale back.
  expect(await ask({ cashSessionId: 1 } as SalesQuery)).toMatchObject({ total: 0, rows: [], summary: { sold: 0 } })

  shop.db.exec("UPDATE users SET role = 'manager' WHERE id = 2")
  shop.login(julianaPin)
  // As manager the same user sees the 500 of the day before as well, with profit, but still not
  // the view of all open registers.
  expect(await ask()).toMatchObject({ total: 2, canViewProfit: true })
  await expect(ask({ salesScope: 'open_cash' })).rejects.toThrow(
    'A visão de todos os caixas abertos está disponível somente para administrador/proprietário no computador Host.',
  )
})

test('store credit and its receipts say what they are', async () => {
  // The three values in `fields` are whether there is a booklet, its code and how it is charged.
  // Every debt gets three parts, which the booklet's label repeats.
  const debt = (sale_id: number, fields: string, status = 'open') =>
    shop.db.exec(`INSERT INTO credit_sales (sale_id, customer_id, first_due_date, installments, created_at, updated_at,
      status, booklet_enabled, booklet_code, booklet_charge_type) VALUES (${sale_id}, 1, '', 3, '', '', '${status}', ${fields})`)
  shop.db.exec("INSERT INTO customers (id, name, created_at, updated_at) VALUES (1, 'Ana', '', '')")
  const origin = { sale_type: 'credit_origin', status: 'credit_receivable', payment_status: 'pending' }
  // A receipt is a paid sale of its own and is tied to the debt only by its parent, from which its
  // label must come.
  const receipt = (parent_sale_id: number) =>
    sold('2026-07-02', 10, [{}], { sale_type: 'credit_receipt', parent_sale_id })
  const plain = sold('2026-07-01', 30, [], origin)
  const booklet = sold('2026-07-01', 30, [], origin)
  const cancelled = sold('2026-07-01', 30, [], origin)
  const slip = sold('2026-07-01', 30, [], origin)
  debt(plain, "0, '', 'pix'")
  debt(booklet, "1, 'CAR-1', 'pix'")
  debt(cancelled, "0, '', 'pix'", 'cancelled')
  debt(slip, "1, 'BOL-1', 'boleto'")
  // The cash sale is the only one of 3 July, which puts it first in the list for the last check.
  // Receipts of the same debt are labelled apart from the debt itself.
  const expected = new Map([
    [sold('2026-07-03', 9, [{ received_amount: 10, change_amount: 1 }]), ['PDV', 'Dinheiro']],
    [plain, ['Fiado não recebido', 'credit_store']],
    [receipt(plain), ['Recebimento fiado', 'Dinheiro']],
    [booklet, ['Carnê • aguardando parcelas', 'Carnê CAR-1 • 3 parcela(s)']],
    [receipt(booklet), ['Recebimento de carnê', 'Parcela de carnê recebida • CAR-1']],
    [receipt(cancelled), ['Fiado cancelado • recebimento preservado', 'Dinheiro']],
    [slip, ['Boleto • a receber', 'Boleto a receber • BOL-1']],
    [receipt(slip), ['Boleto recebido', 'Boleto recebido • BOL-1']],
  ])
  // Nine sales exist by now, and this page size holds them all.
  const { rows } = await ask({ pageSize: 50 })
  for (const [id, labels] of expected) {
    const row = rows.find(row => row.id === id)
    expect([row?.source_label, row?.payment_label]).toEqual(labels)
  }
  // 10 received less 1 in change is the 9 of the sale.
  expect(rows[0]?.payment_details).toBe('Dinheiro: R$ 9.00 • recebido R$ 10.00 • troco R$ 1.00')
})

test('the filter names this computer once, whatever its older sales say of it', async () => {
  // One session belongs to another till, the other to this computer's fingerprint.
  shop.db.exec(`INSERT INTO cash_sessions (id, operator_id, operator_name, opened_at, status, opening_amount, device_fingerprint, device_name)
    VALUES (7, 1, '', '', 'closed', 0, 'till-2', 'Balcão'), (8, 1, '', '', 'closed', 0, '${deviceFingerprint()}', 'Escritório')`)
  // This sale has no session and so no device of its own, yet it has to count as this computer's.
  sold('2026-07-30', 10)
  sold('2026-07-30', 20, [{}], { cash_session_id: 7 })
  sold('2026-07-30', 40, [{}], { cash_session_id: 8 })
  const { devices } = (await ask()).facets
  // Three kinds of device are stored, but 'Este computador' must not appear beside 'Escritório'.
  expect(devices.map(({ label }) => label)).toEqual(['Balcão', 'Escritório'])
  // The second choice is this computer, and filtering by it finds the sale without a session too:
  // 10 + 40 = 50.
  expect(await ask({ device: devices[1]!.value })).toMatchObject({ summary: { count: 2, sold: 50 } })
})
