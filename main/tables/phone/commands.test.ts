import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { leaveCommand, obey } from '../../../tests/commands'
import { ritaPin, type Shop } from '../../../tests/shop'
import { setSettings } from '../../frame/settings'
import { printHtmlDocument } from '../../printing/pipeline/print'
import type { PrintResult } from '../../printing/types'
import { openTill, stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { pullAndApplyRemoteCommands } from '../../sync/commands/pull'

vi.mock(import('../../printing/pipeline/print'), async original => ({
  ...(await original()),
  printHtmlDocument: vi.fn(async () => ({ acceptedByWindows: true }) as PrintResult),
}))
const print = vi.mocked(printHtmlDocument)

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ cloud: true })
  print.mockClear()
  shop.db.exec(`INSERT INTO restaurant_tables (id, code, name, created_at, updated_at)
    VALUES (3, '7', 'Mesa 7', '', ''), (7, '3', 'Mesa 3', '', '')`)
})
afterEach(() => shop.close())

const order = (payload: object) => obey(shop, 'restaurant.table_order.create', { waiterName: 'Davi', ...payload })
const status = (payload: object) => obey(shop, 'table.status', { tableCode: '7', ...payload })
const rows = (sql: string) => shop.db.prepare(sql).raw().all()

test('an order that is sent twice stands on its table once, and the kitchen gets one ticket', async () => {
  setSettings({ service_charge_enabled: '1', kitchen_printer_1: 'Fogão' })
  stockProduct({ name: 'Prato', price: 30 })
  const juice = stockProduct({ name: 'Suco' })
  for (const name of ['Uva', 'Manga']) stockVariant({ product_id: juice, name, price: 7.5 })
  const payload = {
    remoteOrderId: 'a1',
    // The number that the table had at another Host.
    tableId: 7,
    tableCode: '7',
    items: [
      { name: 'Prato', notes: 'Sem cebola' },
      { name: 'Suco', variantName: 'Manga', variantId: 1, quantity: 2 },
    ],
    printOnThisDevice: true,
  }
  expect(await order(payload)).toMatchObject({
    ...{ tableName: 'Mesa 7', itemsTotal: 45, serviceChargeAmount: 4.5, total: 49.5, ticketPrinted: true },
    items: [expect.objectContaining({ name: 'Prato', notes: 'Sem cebola' }), expect.objectContaining({ total: 15 })],
  })
  expect(await order(payload)).toEqual({ duplicate: true, tableId: 3, remoteOrderId: 'a1' })
  expect(rows('SELECT table_id, item_name, variant_name, total, waiter_name FROM restaurant_table_items')).toEqual([
    [3, 'Prato', '', 30, 'Davi'],
    [3, 'Suco', 'Manga', 15, 'Davi'],
  ])
  expect(print).toHaveBeenCalledOnce()
  const notices = shop.pushes.filter(({ channel }) => channel === 'notification:center')
  expect(notices).toEqual([
    expect.objectContaining({ payload: expect.objectContaining({ body: 'Mesa 7 • 2 item(ns) • R$\u00a045,00' }) }),
  ])

  // The next order adds to the bill, and who opened the table stays; without paper it stands all the same.
  print.mockRejectedValueOnce(new Error('Sem papel.'))
  const more = { ...payload, remoteOrderId: 'a2', operatorName: 'Lia', items: [{ name: 'Prato' }] }
  expect(await order(more)).toMatchObject({ total: 82.5, warning: expect.stringContaining('Sem papel.') })
  expect(rows('SELECT total, opened_by_operator_name, status FROM restaurant_tables WHERE id = 3')).toEqual([
    [82.5, 'Davi', 'occupied'],
  ])
})

test("the service on a waiter's bill is for all that stands there, and leaves with its guests", async () => {
  shop.login(ritaPin)
  setSettings({ service_charge_enabled: '1' })
  const productId = stockProduct({ name: 'Prato', price: 30 })
  await order({ remoteOrderId: 'a1', tableCode: '7', items: [{ name: 'Prato' }] })
  const service = () => rows('SELECT service_charge_amount FROM restaurant_tables WHERE id = 3')
  expect(service()).toEqual([[3]])
  await shop.invoke('delivery:table:send-preparation', { tableId: 3, items: [{ productId, quantity: 2 }] })
  expect(service()).toEqual([[6]])
  shop.db.exec("UPDATE restaurant_table_items SET status = 'cancelled'")
  await shop.invoke('delivery:table:status', { id: 3 })
  expect(service()).toEqual([[0]])
})

test('an order of fewer than no pieces is refused', async () => {
  stockProduct({ name: 'Prato', price: 30 })
  expect(await order({ tableCode: '7', items: [{ name: 'Prato' }, { name: 'Prato', quantity: -5 }] })).toMatch(
    'quantidade',
  )
  expect(rows('SELECT * FROM restaurant_table_items')).toEqual([])
})

test('an order that names itself nowhere is still not taken for another one with its number', async () => {
  stockProduct({ name: 'Prato', price: 30 })
  const payload = { tableCode: '7', items: [{ name: 'Prato' }] }
  const command = leaveCommand(shop, 'restaurant.table_order.create', payload)
  for (const quantity of [1, 1, 2]) {
    Object.assign(command, { payload: { ...payload, items: [{ name: 'Prato', quantity }] }, status: 'pending' })
    await pullAndApplyRemoteCommands()
  }
  expect(rows('SELECT quantity FROM restaurant_table_items')).toEqual([[1], [2]])
})

test('orders without a table share a tab, also one that was archived; goods bring their containers', async () => {
  const bottle = stockProduct({ name: 'Garrafa', price: 2 })
  stockProduct({ name: 'Cerveja', price: 12, returnable_enabled: 1, return_product_id: bottle })
  const beer = { mode: 'takeaway', items: [{ name: 'Cerveja', quantity: 3 }] }
  expect(await order(beer)).toMatchObject({ itemsTotal: 42, items: [{ name: 'Cerveja' }] })
  shop.db.exec("UPDATE restaurant_tables SET active = 0 WHERE code = 'VIAGEM'")
  expect(await order(beer)).toMatchObject({ total: 84 })
  expect(rows("SELECT name, active, capacity FROM restaurant_tables WHERE code = 'VIAGEM'")).toEqual([
    ['Pedidos para viagem', 1, 1],
  ])
  expect(rows('SELECT id, item_name, total, returnable_source_table_item_id FROM restaurant_table_items')).toEqual([
    [1, 'Cerveja', 36, null],
    [2, 'Garrafa', 6, 1],
    [3, 'Cerveja', 36, null],
    [4, 'Garrafa', 6, 3],
  ])
})

test('an order that is not clear is refused whole', async () => {
  stockProduct({ name: 'Prato' })
  stockProduct({ name: 'Antigo', active: 0 })
  const shirt = stockProduct({ name: 'Camisa' })
  for (const name of ['P', 'M']) stockVariant({ product_id: shirt, name })
  const answers = []
  for (const second of ['Antigo', 'Nada', 'Camisa'])
    answers.push(await order({ tableCode: '7', items: [{ name: 'Prato' }, { name: second }] }))
  answers.push(await order({ tableCode: '99', items: [{ name: 'Prato' }] }), await order({ tableCode: '7', items: {} }))
  expect(answers).toEqual([
    'Produto 2 não encontrado ou desativado.',
    'Produto  não encontrado ou desativado.',
    'Escolha a apresentação correta de Camisa.',
    'Selecione uma mesa válida antes de enviar o pedido.',
    'Adicione pelo menos um produto ao pedido.',
  ])
  expect(rows('SELECT * FROM restaurant_table_items')).toEqual([])
})

const furnish = () =>
  shop.db.exec(`
    UPDATE restaurant_tables SET status = 'occupied', opened_at = '2026-07-31T10', customer_name = 'Ana' WHERE id = 3;
    INSERT INTO restaurant_table_items (table_id, item_name, total, notes, created_at, updated_at) VALUES (3, 'Prato', 50, 'Quente', '', '');
    INSERT INTO sales (id, number, subtotal, total, payment_method, table_id, sale_type, created_at) VALUES
      (1, 'A', 9, 9, 'cash', 3, 'sale', '2026-07-30T10'), (2, 'B', 20, 20, 'cash', 3, 'table_partial', '2026-07-31T11');
    INSERT INTO table_partial_payments (table_id, partial_sale_id, amount, created_at, updated_at) VALUES (3, 2, 20, '', '')`)

test('a table is freed once it is paid, and the next guests owe their own', async () => {
  furnish()
  expect(await status({ status: 'occupied' })).toMatchObject({ remaining: 30 })
  expect(await status({ paymentConfirmedCloud: 'true' })).toContain(
    'Ela só pode ser liberada após a cobrança completa.',
  )
  expect(await status({ adminCancellation: true })).toContain('preservada para estorno seguro')
  expect(await status({ paymentConfirmedCloud: true })).toMatchObject({ status: 'available', remaining: 0 })
  // Yesterday's sale is not theirs.
  expect(rows('SELECT status, final_sale_id FROM table_partial_payments')).toEqual([['completed', 2]])
  expect(rows('SELECT status FROM restaurant_table_items')).toEqual([['completed']])
  expect(rows('SELECT status, total, opened_at, customer_name FROM restaurant_tables WHERE id = 3')).toEqual([
    ['available', 0, '', ''],
  ])
})

test('a table that was given up keeps why', async () => {
  furnish()
  shop.db.exec('DELETE FROM table_partial_payments')
  await status({ adminCancellation: true, cancelReason: 'Foi embora' })
  expect(rows('SELECT status, notes FROM restaurant_table_items')).toEqual([
    ['cancelled', 'Quente • Cancelado pelo aplicativo: Foi embora'],
  ])
})

test('a bill preview says why there is none', async () => {
  const asked = ['99', '7'].map(tableCode => leaveCommand(shop, 'restaurant.table.conference.print', { tableCode }))
  await pullAndApplyRemoteCommands()
  expect(asked.map(({ outcome }) => outcome)).toEqual([
    'Mesa não encontrada no Host para imprimir a conferência.',
    'Esta mesa ainda não possui produtos para imprimir.',
  ])
})
