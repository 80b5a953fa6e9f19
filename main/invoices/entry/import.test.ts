import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { applyPackageSaleMode } from '../../../common/pricing/fractions'
import type { ImportedInvoice, InvoiceImportRequest } from '../../../common/purchasing/import'
import type { SalePayload } from '../../../common/selling/sale'
import { invoiceFile, invoiceKey, nfeXml, type SupplierInvoice } from '../../../tests/invoice-files'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { type ProductRow, productById } from '../../catalog/product-rows'
import { products } from '../../database/schema/catalog'
import { purchases } from '../../database/schema/stock'
import { updateRow } from '../../database/write-row'
import { setSettings } from '../../frame/settings'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { previewIncomingPurchaseInvoiceFile } from '../preview/preview'

let shop: Shop
let beer: number
beforeEach(openAgain)
afterEach(() => shop.close())

const beerCode = '7890000000093'
const thursday: SupplierInvoice = {
  number: '1500',
  lines: [
    { code: 'Z1', name: 'CERVEJA COLIBRI LT', ean: beerCode, quantity: 24, price: 3, ipi: 5 },
    { code: 'Z2', name: 'GUARANA PAPAGAIO', unit: 'CX6', quantity: 4, price: 30 },
    { code: 'Z3', name: 'COPO AMERICANO', quantity: 12, price: 2 },
    { code: 'Z4', name: 'TACA QUEBRADA', quantity: 1, price: 10 },
  ],
  installments: [
    { dueDate: '2026-08-10', amount: 120 },
    { dueDate: '2026-09-10', amount: 111 },
  ],
}

const delivery: InvoiceImportRequest = {
  allowPartialImport: true,
  itemOverrides: [
    { index: 0, salePrice: 4.5 },
    { index: 1, packageDecision: 'convert', packageSaleMode: 'fraction', salePrice: 7.5, salePackagePrice: 42 },
    { index: 3, enabled: false },
  ],
}

const enter = async (request: InvoiceImportRequest = {}, file = invoiceFile(shop, thursday)) =>
  (await shop.invoke('fiscal:purchase:import', { filePath: file, ...request })) as ImportedInvoice
const rows = <Row = Record<string, unknown>>(sql: string) => shop.db.prepare(sql).all() as Row[]
const named = (name: string) => rows<ProductRow>(`SELECT * FROM products WHERE name = '${name}'`)[0]!

/** What the shop has, owes and remembers of its purchases, whatever the numbers of the rows. */
const books = () => [
  rows(`SELECT name, unit, stock, cost, price, sale_package_price, package_quantity, barcode, sku, category, supplier_id
        FROM products ORDER BY name`),
  rows('SELECT description, amount, due_date, status, installment FROM accounts ORDER BY id'),
  rows(`SELECT description, quantity, unit_cost, total, stock_applied_quantity, stock_before, stock_after
        FROM purchase_items ORDER BY id`),
  rows('SELECT number, total, status FROM purchase_invoices'),
  rows('SELECT name, supplier_created FROM purchases JOIN suppliers ON suppliers.id = supplier_id'),
  rows('SELECT product_id, supplier_code, unit_cost, active FROM supplier_products ORDER BY product_id'),
  rows(
    'SELECT p.name, effect FROM purchase_invoice_product_links l JOIN products p ON p.id = product_id ORDER BY name',
  ),
  rows('SELECT product_id, round(sum(quantity), 6) AS moved FROM stock_adjustments GROUP BY product_id'),
]

test('a delivery becomes stock, costs, prices and bills, and the till sells its crate whole and by the bottle', async () => {
  const { applied, localId } = await enter(delivery)
  expect(applied).toMatchObject({
    items: 3,
    excludedItems: 1,
    createdProducts: 2,
    updatedProducts: 1,
    stockAppliedUnits: 60,
    convertedPackageItems: 1,
    supplierCreated: true,
    financialEntriesCreated: 2,
    internalInventoryCost: 216,
  })
  expect(productById(beer)).toMatchObject({ price: 4.5, cost: 3, stock: 30, cloud_stock_force: 0 })
  const soda = named('GUARANA PAPAGAIO')
  expect(soda).toMatchObject({ stock: 24, cost: 5, price: 7.5, sku: 'Z2', ibs_cbs_enabled: 1, cloud_stock_force: 0 })
  expect(named('COPO AMERICANO')).toMatchObject({ stock: 12, cost: 2, price: 2, category: 'Geral' })
  expect(named('TACA QUEBRADA')).toBeUndefined()

  const crate = { ...applyPackageSaleMode(soda, 'package'), quantity: 1 }
  const items = [{ id: soda.id, quantity: 1 }, crate] as unknown as SalePayload['items']
  expect(await shop.invoke('sales:create', { requestId: 'one', items, payments: [cash(49.5)] })).toMatchObject({
    total: 49.5,
  })
  expect(productById(soda.id)!.stock).toBe(17)

  const { purchase_invoice_links: links } = await shop.invoke('products:get', { id: soda.id })
  expect(links).toMatchObject([{ invoiceId: localId, number: '1500', supplierName: 'Distribuidora Zumbá' }])
  const { payables } = await shop.invoke('supplier:detail', { id: applied.supplierId })
  const ledger = await shop.invoke('finance:list', { type: 'payable' })
  const owed = (list: readonly { amount: number }[]) => list.reduce((sum, { amount }) => sum + amount, 0)
  expect([owed(payables), owed(ledger.rows)]).toEqual([231, 231])
})

test('the same file again is recognised, and corrects the entry as if it had come so at once', async () => {
  const [, ...others] = delivery.itemOverrides!
  await enter({ ...delivery, itemOverrides: [{ index: 0, quantity: 42, unitCost: 13 }, ...others] })
  const wrong = books()
  expect(await enter(delivery)).toMatchObject({ alreadyImported: true, purchaseId: 1 })
  expect(books()).toEqual(wrong)

  shop.clock.advance(1000)
  const { replacement, updatedExisting } = await enter({ ...delivery, replaceExisting: true })
  expect([updatedExisting, replacement!.affectedProducts.length]).toEqual([true, 3])
  const corrected = books()
  await shop.close()
  await openAgain()
  await enter(delivery)
  expect(corrected).toEqual(books())
})

test('what an invoice has brought into the catalog goes with it, also after a correction that left it out', async () => {
  const before = books()
  await enter()
  const { localId } = await enter({ ...delivery, replaceExisting: true })
  await shop.invoke('fiscal:purchase:remove', { id: localId, pin: ritaPin, reason: 'Engano' })
  expect(rows("SELECT name FROM products WHERE deleted_at = ''")).toEqual([{ name: 'Cerveja Colibri' }])
  expect(books().slice(1, 5)).toEqual(before.slice(1, 5))
  expect(productById(beer)).toMatchObject({ stock: 6, supplier_id: null })
  expect(rows("SELECT name FROM suppliers WHERE COALESCE(deleted_at, '') = ''")).toEqual([])
})

test('an invoice that is corrected months later brings the old costs and suppliers of its other lines not back', async () => {
  const lines = thursday.lines.filter(({ code }) => code === 'Z1' || code === 'Z3')
  const old = invoiceFile(shop, { number: '1', lines }, 'old.xml')
  await enter({}, old)
  shop.clock.advance(3e9)
  const issuer = { document: '11222333000181', name: 'Atacado São Jorge' }
  const dearer = lines.map(({ code, ...line }) => ({ ...line, price: line.price * 2 }))
  const { applied } = await enter({}, invoiceFile(shop, { number: '2', issuer, lines: dearer }))
  const atacado = { supplier_id: applied.supplierId }
  expect(productById(beer)).toMatchObject({ cost: 6, ...atacado, stock: 54 })

  await enter({ replaceExisting: true, itemOverrides: [{ index: 1, unitCost: 2.1 }] }, old)
  expect(productById(beer)).toMatchObject({ cost: 6, ...atacado, stock: 54 })
  expect(named('COPO AMERICANO')).toMatchObject({ cost: 2.1, stock: 24 })
  expect(rows('SELECT unit_cost, active FROM supplier_products WHERE product_id = 1 ORDER BY id')).toEqual([
    { unit_cost: 3, active: 1 },
    { unit_cost: 6, active: 1 },
  ])
})

test('the file takes the place of a paper that was typed by its key: its goods and its photos stay the same', async () => {
  const glass = stockProduct({ name: 'Copo', stock: 1 })
  const accessKey = invoiceKey({ ...thursday, issuedAt: '2026-01-15T09:30:00-03:00' })
  const items = [
    { productId: beer, quantity: 24, unitCost: 3 },
    { productId: glass, quantity: 12, unitCost: 2 },
  ]
  const typed = await shop.invoke('purchases:create', { invoiceNumber: '1500', accessKey, items, total: 231 })
  const photos = { photo_pages_json: '[{"file":"a.png","name":"a","hash":"h","page":1}]', photo_import_key: 'k' }
  updateRow(shop.db, purchases, typed.purchaseId, photos)
  const { invoice } = await previewIncomingPurchaseInvoiceFile(invoiceFile(shop, thursday))
  expect(invoice.items.map(({ matchedProductId }) => matchedProductId)).toEqual([beer, null, glass, null])
  await enter({ replaceExisting: true })
  expect([beer, glass].map(id => productById(id)!.stock)).toEqual([30, 13])
  expect(rows('SELECT photo_pages_json, photo_import_key FROM purchases')).toEqual([photos])
  expect(rows('SELECT sum(amount) AS owed FROM accounts')).toEqual([{ owed: 231 }])
})

test('goods out of use come in; unknown ones stay a line of the invoice where nobody wants them in the catalog', async () => {
  updateRow(shop.db, products, beer, { active: 0 })
  const { applied } = await enter({ createProducts: false, supplierMode: 'none' })
  expect(applied).toMatchObject({ linkedProducts: 1, unlinkedItems: 3, inactiveLinkedItems: 1, stockAppliedUnits: 24 })
  expect(productById(beer)!.stock).toBe(30)
  expect(rows('SELECT count(*) AS count FROM products')).toEqual([{ count: 1 }])
})

/** What is sent, and what must be so when it arrives. */
type Refused = [what: string, request: InvoiceImportRequest, refusal: string, before?: () => unknown]

const twice = { index: 1, enabled: false }
const gone = 'A entrada anterior desta nota foi removida enquanto ela estava aberta aqui. Nada foi lançado.'

test.each<Refused>([
  ['a line that the file has not', { itemOverrides: [{ index: 9 }] }, 'A seleção de itens da nota está inconsistente.'],
  ['a line decided twice', { itemOverrides: [twice, twice] }, 'A seleção de itens da nota está inconsistente.'],
  [
    'a line left out by accident',
    { itemOverrides: [twice] },
    'Confirme a importação parcial: 1 de 4 itens ficarão fora da entrada.',
  ],
  [
    'nothing at all',
    { itemOverrides: [0, 1, 2, 3].map(index => ({ index, enabled: false })) },
    'Selecione ao menos um item da nota. Nenhum dado foi alterado.',
  ],
  ['a supplier who was to be chosen', { supplierMode: 'existing' }, 'Escolha o fornecedor existente antes de importar'],
  ['a supplier who is gone', { supplierId: 99 }, 'O fornecedor selecionado não está disponível.'],
  [
    'installments beyond the total',
    {
      financialInstallments: [
        { number: '1', dueDate: '2026-08-01', amount: 250 },
        { number: '2', dueDate: '', amount: 0 },
      ],
    },
    'Os valores da negociação financeira ultrapassam o total da NF-e. Revise as parcelas.',
  ],
  [
    'a product deleted while the invoice was reviewed',
    { itemOverrides: [{ index: 2, productId: 1 }] },
    'O produto escolhido na nota não existe mais. Atualize o vínculo.',
    () => shop.invoke('products:delete', { ids: [beer], pin: ritaPin }),
  ],
  [
    'a barcode for another product than its owner',
    { itemOverrides: [{ index: 0, productId: 2 }] },
    `Item 1 — CERVEJA COLIBRI LT: GTIN ${beerCode} já pertence a “Cerveja Colibri”.`,
    () => stockProduct({ name: 'Outra' }),
  ],
  ['an amount that no shop has', { itemOverrides: [{ index: 2, quantity: 1e12 }] }, 'Confira os valores'],
  ['to correct what another window has removed', { replaceExisting: true }, gone],
  [
    'to take back what was paid for',
    { replaceExisting: true, financialMode: 'paid' },
    'Esta nota possui conta paga ou parcialmente paga.',
    () => enter({ financialMode: 'paid' }),
  ],
  [
    'a cashier who may see suppliers',
    {},
    'proprietário',
    () => {
      shop.db.exec(`UPDATE users SET permissions_json = '["sell","suppliers"]' WHERE role = 'cashier'`)
      shop.login(julianaPin)
    },
  ],
  [
    'a terminal',
    {},
    'A importação da nota de entrada e o estoque são gerenciados pelo computador Host (Caixa da frente).',
    () => setSettings({ device_role: 'terminal', host_device_name: 'Caixa da frente' }),
  ],
])('refuses %s, and stores nothing', async (_, request, refusal, before) => {
  await before?.()
  const books_ = books()
  await expect(enter(request)).rejects.toThrow(refusal)
  expect(books()).toEqual(books_)
})

test('a file that is none, or was cut off, is refused; nobody chosen is no failure', async () => {
  const write = (name: string, text: string) => {
    writeFileSync(join(shop.desktop.root, name), text)
    return join(shop.desktop.root, name)
  }
  const xml = nfeXml(thursday)
  const files: [string, string][] = [
    [write('nota.txt', xml), 'Selecione um arquivo XML válido.'],
    [join(shop.desktop.root, 'sumiu.xml'), 'Selecione um arquivo XML válido.'],
    [write('a.xml', xml.slice(0, -900)), 'O arquivo selecionado não contém uma NF-e válida.'],
  ]
  for (const [file, refusal] of files) await expect(enter({}, file)).rejects.toThrow(refusal)
  shop.desktop.answers.push([])
  expect(await shop.invoke('fiscal:purchase:import')).toEqual({ canceled: true })
  shop.desktop.answers.push([invoiceFile(shop, thursday)])
  expect(await shop.invoke('fiscal:purchase:import')).toMatchObject({ applied: { items: 4, financialMode: 'payable' } })
})

async function openAgain() {
  shop = await openTill({ login: ritaPin, at: '2026-07-30T14:00:00.000Z' })
  beer = stockProduct({ name: 'Cerveja Colibri', barcode: beerCode, price: 4, cost: 2.5, stock: 6 })
}

test('what was used of an opened package stays used when its goods come in by weight', async () => {
  const ham = { name: 'Presunto', barcode: '7890000000093', package_unit: 'KG', stock: 2, stock_in_use: 900 }
  shop.db.exec('UPDATE products SET barcode = NULL')
  const id = stockProduct(ham)
  const lines = [{ code: 'P1', name: 'PRESUNTO', ean: ham.barcode, unit: 'KG', quantity: 10, price: 20 }]
  await enter({}, invoiceFile(shop, { number: '1700', lines }))
  expect(productById(id)).toMatchObject({ unit: 'KG', product_type: 'weight', stock: 12, stock_in_use: 900 })
})
