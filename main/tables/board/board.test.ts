/*
 * Drives the table board through the calls that a screen makes, and checks both the answers and
 * the rows left in the database. Each test opens its own shop and closes it afterwards. Starting
 * states are written with plain SQL, past the rules of the save call, because some of them, such
 * as two tables with one number, are what the board has to put right. The first list in a shop
 * also furnishes the room, so tests that need exact tables insert them before it or never list.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import { julianaPin, type Shop } from '../../../tests/shop'
import { openSnackBar, serve } from '../fixtures'
import type { OpenTableRow } from '../types'
import type { TablePage } from './list'
import { standardRestaurantTableNumberR2121 } from './numbers'

let shop: Shop
beforeEach(async () => {
  shop = await openSnackBar()
})
afterEach(() => shop.close())

/**
 * Rows come back as bare arrays, so expectations follow the order of the selected columns.
 */
const rows = (sql: string) => shop.db.prepare(sql).raw().all()
const list = () => shop.invoke('delivery:tables:list', {}) as Promise<OpenTableRow[]>
/**
 * Page 1 is asked for unless the test says otherwise, since a list with neither page nor page size
 * answers with a plain array.
 */
const page = (asked: object) => shop.invoke('delivery:tables:list', { page: 1, ...asked }) as Promise<TablePage>
/**
 * Whatever more doesn't set keeps the default of its column.
 */
const table = (id: number, code: string, name: string, more = '') =>
  shop.db.exec(`INSERT INTO restaurant_tables (id, code, name, created_at, updated_at) VALUES (${id}, '${code}', '${name}', '', '');
    ${more && `UPDATE restaurant_tables SET ${more} WHERE id = ${id}`}`)
/**
 * SQLite counts rows written over this connection, even those given the value they had. Equal
 * counts before and after therefore prove that nothing was written.
 */
const changes = () => shop.db.prepare('SELECT total_changes()').pluck().get()

// The number may stand in the code or in the name; 0 means that the table has none, as with 5A or
// 10000.
test.each([
  ['5', '', 5],
  ['', 'MESA5', 5],
  ['VARANDA', 'mesa-07', 7],
  ['', 'Comanda #12', 12],
  ['', 'Mesa 5 • Varanda', 5],
  ['5A', 'Mesa 5A', 0],
  ['VIAGEM', '10000', 0],
])('%s, "%s" is number %i to the people in the room', (code, name, number) => {
  expect(standardRestaurantTableNumberR2121({ code, name })).toBe(number)
})

test('a restaurant begins with thirty tables, an archived one among them, and a list that changes nothing writes nothing', async () => {
  table(1, '7', 'Antiga', 'active = 0')
  table(2, 'VARANDA', 'Varanda')
  // Varanda is the one active table, so 29 are put up. Number 7 is among them and brings the
  // archived table back under its old id.
  expect(await list()).toHaveLength(30)
  expect(rows('SELECT name, active FROM restaurant_tables WHERE id = 1')).toEqual([['Mesa 7', 1]])
  shop.db.exec("UPDATE restaurant_tables SET active = 0 WHERE code = '9'")
  const before = changes()
  // The room was furnished once already, so the table archived by hand isn't replaced.
  expect(await list()).toHaveLength(29)
  expect(changes()).toBe(before)
  expect(await shop.invoke('delivery:tables:next-number')).toEqual({ next: 9 })
})

test('two tables with one number become one with the guests of either; two bills stay apart until one is paid', async () => {
  table(1, '5', 'Mesa 5')
  table(2, 'COMANDA05', 'Comanda 05', "customer_name = 'Ana', waiter_name = 'Davi'")
  serve(shop, 2, { Prato: [1, 30], Suco: [2, 5] })
  await list()
  const joined = () =>
    rows('SELECT id, name, status, customer_name, total FROM restaurant_tables WHERE id < 3 AND active = 1')
  // Table 1 stays because its code is the plain number. It takes over Ana and her bill: 30 for the
  // dish and 2 times 5 for the juice.
  expect(joined()).toEqual([[1, 'Mesa 5', 'occupied', 'Ana', 40]])
  expect(rows('SELECT DISTINCT table_id FROM restaurant_table_items')).toEqual([[1]])

  // Now both tables numbered 5 have a bill, so listing must write nothing at all. Id 90 lies
  // beyond those that the first list gave out.
  table(90, 'C5', 'Comanda 5')
  serve(shop, 90, { Bife: [1, 50] })
  const before = changes()
  await list()
  expect(changes()).toBe(before)
  expect(rows("SELECT total FROM restaurant_table_items WHERE table_id = 90 AND status = 'open'")).toEqual([[50]])
  // With the first bill closed, the dishes of table 90 may move. Ana's name goes with her bill,
  // and the total is that of the new guests alone.
  shop.db.exec("UPDATE restaurant_table_items SET status = 'completed' WHERE table_id = 1")
  await list()
  expect(rows('SELECT active FROM restaurant_tables WHERE id = 90')).toEqual([[0]])
  expect(joined()).toEqual([[1, 'Mesa 5', 'occupied', '', 50]])
})

test('a page shows who is served first; its figures are of the whole room', async () => {
  await list()
  shop.db.exec("UPDATE restaurant_tables SET customer_name = 'José', opened_source = 'android' WHERE id = 12")
  serve(shop, 12, { Prato: [1, 30] })
  const first = await page({ pageSize: 8, page: 99, requestId: 4 })
  // Thirty tables at 8 to a page make 4 pages, so page 99 becomes the fourth, with tables 25 to
  // 30.
  expect(first).toMatchObject({ page: 4, pages: 4, from: 25, to: 30, total: 30, requestId: '4' })
  expect((await page({})).rows[0]).toMatchObject({ id: 12, remaining: 30 })
  // The search ignores the accent, the capital and the leading space; the summary still counts all
  // thirty tables.
  const found = await page({ view: 'app', search: ' jose' })
  expect(found).toMatchObject({
    total: 1,
    summary: { total: 30, occupied: 1, available: 29, androidOpen: 1, openValue: 30 },
  })
  expect(await page({ view: 'free', search: 'jose' })).toMatchObject({ total: 0, from: 0, to: 0, pages: 1, rows: [] })
  // Among hundreds, the one whose number was typed is not behind the guests of the others.
  expect((await page({ search: '2', pageSize: 2 })).rows.map(({ id }) => id)).toEqual([2, 12])
  // A name that every object inherits is no view, so it filters nothing; the page size stops at
  // 100.
  expect((await page({ view: 'constructor', pageSize: 500 })).pageSize).toBe(100)
  expect(await shop.invoke('delivery:tables:open')).toHaveLength(1)
})

test('a new table takes a free number where its own is taken, and an archived one comes back', async () => {
  table(1, 'MESA3', 'Mesa 3')
  table(2, '1', 'Velha', "active = 0, notes = 'x'")
  const save = (asked: Fields) => shop.invoke('delivery:table:save', asked)
  // Number 3 is taken by the code MESA3. The first free number is 1, whose archived table returns
  // under its id with its notes emptied.
  expect(await save({ name: 'Mesa 3' })).toMatchObject({ id: 2, code: '1', name: 'Mesa 1', restored: true, notes: '' })
  expect(await save({ name: 'Varanda' })).toMatchObject({ code: 'VARANDA', capacity: 4, status: 'available' })
  await expect(save({ name: '•' })).rejects.toThrow('Informe o código e o nome da mesa.')
  await expect(save({ id: 2, code: 'varanda', name: 'x' })).rejects.toThrow('já pertence a Varanda')
  await expect(save({ id: 99, code: '99' })).rejects.toThrow('Esta mesa não existe')
})

test('an editor that was open before the guests came changes nothing of their bill, nor archives it', async () => {
  table(1, '1', 'Mesa 1')
  // Read before the dishes are served, so this copy still describes an empty table when it is sent
  // back.
  const opened = (await shop.invoke('delivery:table:get', { id: 1 }))!
  serve(shop, 1, { Prato: [1, 30] })
  const save = (change: object) => shop.invoke('delivery:table:save', { ...opened, ...change })
  expect(await save({ name: 'Janela', active: true })).toMatchObject({
    name: 'Janela',
    status: 'occupied',
    opened_at: 'x',
  })
  await expect(save({ active: false })).rejects.toThrow('Cobre ou cancele a comanda antes de liberá-la.')
})

test('a table is opened once, and freed when nothing is open', async () => {
  table(1, '1', 'Mesa 1')
  const status = (asked: object) => shop.invoke('delivery:table:status', { id: 1, ...asked })
  const opened = await status({ status: 'occupied', customerName: 'Ana' })
  expect(opened).toMatchObject({ customer_name: 'Ana', opened_by_operator_name: 'Juliana', opened_source: 'windows' })
  shop.clock.advance(60_000)
  // The clock has moved a minute, so a second opening that stamped the table again would show in
  // opened_at.
  expect(await status({ status: 'occupied' })).toMatchObject({ customer_name: 'Ana', opened_at: opened.opened_at })
  serve(shop, 1, { Prato: [1, 30] })
  // A request without a status asks for the table to be freed.
  await expect(status({})).rejects.toThrow('Esta mesa ainda possui produtos ou pagamentos parciais.')
  // Less than half a cent no longer counts as an open bill.
  shop.db.exec('UPDATE restaurant_table_items SET total = 0.004')
  expect(await status({})).toMatchObject({ status: 'available', opened_at: '', opened_by_operator_name: '' })
  await expect(status({ id: 77 })).rejects.toThrow('Atualize a central de mesas.')
})

test('more tables come when all have guests, as many as were asked for', async () => {
  const batch = (asked: object) => shop.invoke('delivery:tables:create-batch', asked)
  // Nothing was listed here, so the room has no tables and no empty one stands in the way of the
  // first batch.
  expect(await batch({ quantity: 2, prefix: ' Sala   azul ', capacity: -3 })).toMatchObject({
    created: 2,
    rows: [{ name: 'Sala azul 1', capacity: 1 }, { name: 'Sala azul 2' }],
  })
  await expect(batch({})).rejects.toThrow('Ainda existem 2 mesas vazias.')
  shop.db.exec("UPDATE restaurant_tables SET status = 'occupied'")
  expect(await batch({})).toMatchObject({ quantity: 30, created: 30 })
})

test('who may not serve tables changes none, and reads them', async () => {
  shop.db.exec(`UPDATE users SET permissions_json = '["sell"]' WHERE username = 'juliana'`)
  shop.login(julianaPin)
  // The list still furnishes the room for an operator who may not save a table.
  expect(await list()).toHaveLength(30)
  const refused = 'Seu operador não tem permissão para'
  await expect(shop.invoke('delivery:table:save', { name: 'Varanda' })).rejects.toThrow(refused)
  await expect(shop.invoke('delivery:table:cancel', { id: 1 })).rejects.toThrow(refused)
  const part = { tableId: 1, amount: 1, methodId: 1 }
  await expect(shop.invoke('delivery:table:partial-pay', part)).rejects.toThrow(refused)
})
