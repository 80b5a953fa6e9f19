/*
 * Drives the supplier functions through the calls of a shop that is opened afresh for each test,
 * then checks the answers and often the tables behind them. Four suppliers cover the states that
 * matter: two in use, one out of use and one archived. Purchases are made through the real call,
 * so the tests also cover what a purchase does to payables, supplier prices and products. Some
 * tests rewrite rows directly to reach a state that the calls wouldn't leave behind.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { upgrade } from '../../database/upgrade'
import { stockProduct } from '../../sale/sale-fixtures'
import type { SupplierList } from './types'

let shop: Shop
let coffee: number
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-03-02T12:00:00.000Z' })
  // The last value is updated_at, by which the overview places a supplier without purchases.
  const add = shop.db.prepare(
    `INSERT INTO suppliers (id, name, corporate_name, document, whatsapp, active, deleted_at, created_at, updated_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, '', ?)`,
  )
  add.run(1, 'Torrefação Serra', 'Café José & Filhos', '11222333000181', '11987654321', 1, '', '2026-01-05')
  // deleted_at is null here and empty in the row before: both have to count as not archived.
  add.run(2, 'Atacado 50% Off', '', '', '', 1, null, '2026-02-01')
  add.run(3, 'Serra Inativa', '', '', '', 0, '', '2026-02-02')
  add.run(4, 'Serra Arquivada', '', '', '', 0, '2026-01-01', '2026-02-03')
  coffee = stockProduct({ name: 'Café', cost: 4, ncm: '09012100', origin: '1', updated_at: '2026-01-01' })
})
afterEach(() => shop.close())

const all = (sql: string) => shop.db.prepare(sql).raw().all()
/**
 * Whatever is passed in more replaces the defaults, as it is spread last.
 */
const buy = (supplierId: number, more: object = {}) =>
  shop.invoke('purchases:create', { supplierId, total: 50, entryDate: '2026-02-20', ...more })
const coffeeLine = (unitCost: number) => ({ items: [{ productId: coffee, quantity: 1, unitCost }] })

// The phone case searches the digits 119876543, which are the beginning of the stored 11987654321.
test.each([
  ['the words in any order, without accents', 'serra torrefacao', [1]],
  ['the legal name', 'jose', [1]],
  ['a mark that means something to a database', '50%', [2]],
  ['a phone with other marks', '(11) 98765-43', [1]],
  ['nobody who is out of use', 'serra inativa', []],
])('the field finds %s', async (_, search, ids) => {
  const { rows } = await shop.invoke('suppliers:picker-search', { search })
  expect(rows.map(({ id }) => id)).toEqual(ids)
})

test('the field goes on naming who is out of use, and not who was archived', async () => {
  // The chosen supplier is looked up apart from the search, so a page far past the end makes no
  // difference to him.
  const selected = async (selectedId: unknown) =>
    (await shop.invoke('suppliers:picker-search', { selectedId, page: 9 })).selected?.name ?? null
  // The id may come as text. One that is no number leads to null and not to an error.
  expect([await selected('3'), await selected(4), await selected('none')]).toEqual(['Serra Inativa', null, null])
})

test('the overview counts purchases and what is owed, whom the shop bought from last before the others', async () => {
  await buy(1, { installments: 2 })
  // Two payables share the 50. With 10 paid on the first, 40 are still owed.
  shop.db.exec("UPDATE accounts SET paid_amount = 10 WHERE installment = '1/2'")
  const page = (await shop.invoke('suppliers:overview', { page: 5, pageSize: 10, requestId: 7 })) as SupplierList
  // Page 5 doesn't exist for two suppliers and falls back to page 1. The request id returns as
  // text.
  expect(page).toMatchObject({ total: 2, page: 1, from: 1, to: 2, requestId: '7' })
  expect(page.summary).toMatchObject({ active_count: 2, purchase_count: 1, purchase_total: 50, open_payables: 40 })
  // The second supplier sold nothing: his date stays null, but his debt is 0.
  expect(page.rows.map(({ id, last_purchase, open_payables }) => [id, last_purchase, open_payables])).toEqual([
    [1, '2026-02-20', 40],
    [2, null, 0],
  ])
  // Without page or pageSize the answer is a bare array, which can be mapped directly.
  const ids = async (query: object) =>
    ((await shop.invoke('suppliers:overview', query)) as { id: number }[]).map(({ id }) => id)
  expect(await ids({ statusFilter: 'inactive' })).toEqual([3])
  // "serra" also fits the archived supplier, whom even the filter for all leaves out.
  expect(await ids({ statusFilter: 'all', search: 'serra' })).toEqual([1, 3])
  shop.db.exec(
    "UPDATE suppliers SET category = 'Grãos' WHERE id = 1; UPDATE suppliers SET contact_name = 'Inês' WHERE id = 2",
  )
  expect([await ids({ search: 'graos' }), await ids({ search: 'ines' })]).toEqual([[1], [2]])

  const detail = await shop.invoke('supplier:detail', { id: 1 })
  expect([detail.purchases.length, detail.payables.length, detail.invoices.length]).toEqual([1, 2, 1])
  await expect(shop.invoke('supplier:detail', { id: 99 })).rejects.toThrow('Fornecedor não encontrado.')
})

test('a price is kept once for each product, and its fiscal codes only where they are whole', async () => {
  const price = { supplierId: 1, productId: coffee, supplierCode: 'C-1', unitCost: 3.5, lastPurchaseAt: '2026-01-10' }
  // The dots of the NCM are dropped, the empty CFOP is cleared and the empty origin becomes "0".
  await shop.invoke('supplier-products:save', { ...price, ncm: '0901.21.00', cfop: '', origin: '', taxRate: 7 })
  expect(all('SELECT ncm, cfop, origin, tax_rate FROM products')).toEqual([['09012100', '', '0', 7]])

  // The NCM is too short, so the call fails, yet the new price and minimum below are stored. The
  // purchase date is still that of the first save.
  const again = { ...price, unitCost: 3.8, minOrderQuantity: 12, lastPurchaseAt: '2026-02-10', ncm: '0901' }
  await expect(shop.invoke('supplier-products:save', again)).rejects.toThrow('O NCM deve ter 8 dígitos.')
  const [link, ...others] = await shop.invoke('supplier-products:list', { supplierId: 1 })
  expect(others).toEqual([])
  expect(link).toMatchObject({
    product_name: 'Café',
    current_cost: 4,
    unit_cost: 3.8,
    min_order_quantity: 12,
    last_purchase_at: '2026-01-10',
    ncm: '09012100',
  })

  await shop.invoke('supplier-products:delete', { id: link!.id })
  expect(await shop.invoke('supplier-products:list', { supplierId: 1 })).toEqual([])
  // The same id shows that the removed row was revived and no second one added. This request names
  // no fiscal code, so those of the product stay.
  await shop.invoke('supplier-products:save', price)
  expect(await shop.invoke('supplier-products:list', { supplierId: 1 })).toMatchObject([{ id: link!.id }])
  expect(all('SELECT ncm, tax_rate FROM products')).toEqual([['09012100', 7]])

  // Supplier 4 is archived and product 99 doesn't exist; either one is enough for the refusal.
  for (const wrong of [{ supplierId: 4 }, { productId: 99 }])
    await expect(shop.invoke('supplier-products:save', { ...price, ...wrong })).rejects.toThrow('Selecione fornecedor')
  shop.login(julianaPin)
  await expect(shop.invoke('supplier-products:save', price)).rejects.toThrow('Somente o proprietário')
})

test('a purchase remembers what it changed between supplier and product, so that it can be undone', async () => {
  const price = { supplierId: 1, productId: coffee, supplierCode: 'C-1', unitCost: 3.5, minOrderQuantity: 6 }
  await shop.invoke('supplier-products:save', price)
  // Gives the product another supplier first, so that previousSupplierId has something to
  // remember.
  shop.db.exec('UPDATE products SET supplier_id = 2')
  // Moves the clock on, so that the stamp of the purchase differs from that of the saved price.
  shop.clock.advance(60_000)
  // The same product twice, at 5 and at 0: the line without a cost must not overwrite the 5.
  const items = [5, 0].flatMap(cost => coffeeLine(cost).items)
  const { purchase } = await buy(1, { items })
  const stamp = purchase.created_at
  expect(await shop.invoke('supplier-products:list', { supplierId: 1 })).toMatchObject([
    { supplier_code: 'C-1', unit_cost: 5, min_order_quantity: 6, last_purchase_at: stamp, updated_at: stamp },
  ])
  // Both lines lead to one entry for the pair, and before holds the link with the price of 3.5
  // from ahead of the purchase.
  expect(JSON.parse(purchase.supplier_effects_json)).toEqual({
    [`1:${coffee}`]: {
      productId: coffee,
      supplierId: 1,
      previousSupplierId: 2,
      before: expect.objectContaining({ supplier_code: 'C-1', unit_cost: 3.5 }),
      stamp,
    },
  })
})

test('goods of old purchases learn once who supplied them, unless somebody has edited them since', async () => {
  const [milk, bread] = [stockProduct({ name: 'Leite' }), stockProduct({ name: 'Pão' })]
  const lines = [coffee, milk, bread].map(productId => ({ productId, quantity: 1, unitCost: 2 }))
  await buy(1, { items: lines })
  // Milk is now bought from both suppliers, and the later purchase is expected to win.
  await buy(2, { items: [lines[1]] })
  // Takes away all that the purchases taught. Bread gets a date after them, which makes it count
  // as edited since, and removing the setting lets the repair run again.
  shop.db.exec(`DELETE FROM supplier_products; UPDATE products SET supplier_id = NULL;
    UPDATE purchases SET supplier_effects_json = '{}'; UPDATE products SET updated_at = '2027' WHERE id = ${bread};
    DELETE FROM settings WHERE key = 'supplier_manual_link_repair505'`)
  const links = () => all('SELECT name, supplier_id FROM products ORDER BY id')
  upgrade(shop.db)
  const learned = [
    ['Café', 1],
    ['Leite', 2],
    ['Pão', null],
  ]
  expect(links()).toEqual(learned)
  // Coffee and milk regain their links; bread gets none.
  expect(all('SELECT product_id, unit_cost FROM supplier_products')).toHaveLength(2)
  shop.db.exec(`DELETE FROM supplier_products; UPDATE purchases SET supplier_effects_json = '{}'`)
  // This time the setting stays, so the second upgrade must not hand out supplier 1 again.
  shop.db.exec("UPDATE products SET supplier_id = NULL, updated_at = ''")
  upgrade(shop.db)
  expect(links().flat()).not.toContain(1)
})

test('a catalog opens as a file or an address, and never runs a program', async () => {
  const file = (name: string) => {
    const path = join(shop.desktop.root, name)
    writeFileSync(path, '')
    return path
  }
  const [catalog, program] = [file('precos.PDF'), file('precos.exe')]
  const open = (request: object) => shop.invoke('supplier:open-catalog', request)
  // With a usable file and an address together, the file is opened.
  await open({ path: catalog, url: 'https://serra.example' })
  // The program is passed over for the address, whose scheme may be in capitals.
  await open({ path: program, url: 'HTTPS://serra.example/precos' })
  expect(shop.desktop.opened).toEqual([catalog, 'HTTPS://serra.example/precos'])
  // An empty address, one without a scheme, another scheme and one without a host. Each request
  // has to fail and not fall back on the program.
  for (const url of ['', 'serra.example', 'file:///etc/passwd', 'https://'])
    await expect(open({ path: program, url })).rejects.toThrow('Catálogo não encontrado.')
})

test('an archived supplier leaves the goods and the open shopping list, and stays in his papers', async () => {
  await buy(1, coffeeLine(5))
  const list = shop.db.prepare(
    "INSERT INTO purchase_list_items (product_id, supplier_id, status, created_at, updated_at) VALUES (?, 1, ?, '', '')",
  )
  // Two entries that differ only in status, to show that archiving clears the supplier from the
  // open one alone.
  for (const status of ['open', 'received']) list.run(coffee, status)
  const archive = { id: 1, ids: [], pin: ritaPin }
  expect(await shop.invoke('suppliers:delete', archive)).toMatchObject({
    count: 1,
    impact: { linked: { purchases: 1, accounts: 1, products: 1 } },
  })
  // Archiving again is no error, but it counts nobody.
  expect(await shop.invoke('suppliers:delete', archive)).toMatchObject({ count: 0 })
  expect(all('SELECT supplier_id FROM products')).toEqual([[null]])
  expect(all('SELECT supplier_id FROM purchase_list_items')).toEqual([[null], [1]])
  expect((await shop.invoke('supplier:detail', { id: 1 })).purchases).toHaveLength(1)
  await expect(buy(1)).rejects.toThrow('O fornecedor selecionado não está disponível.')
})
