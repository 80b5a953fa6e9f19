/*
 * Proves that boxes taken before a product was opened into bottles come back as bottles when the
 * taking is undone. The tests share one pattern: take boxes, open the product by invoice, editor
 * or sheet, then undo and compare the stock. The factor is six throughout, so two boxes must
 * return as twelve. Lots, invoice removal and a second computer are covered as well, because each
 * keeps quantities that have to follow the new unit.
 */
import { randomUUID } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest'
import type { Fields } from '../../common/fields'
import type { SaleResult } from '../../common/selling/sale'
import { type Computer, openCompany } from '../../tests/company'
import { nfeXml } from '../../tests/invoice-files'
import { ritaPin, type Shop } from '../../tests/shop'
import { productById } from '../catalog/product-rows'
import { enterInvoice } from '../invoices/entry/entry-fixtures'
import { cash, openTill, stockProduct } from '../sale/sale-fixtures'

let shop: Shop
// A till is opened for every test, including the last, which works on a company of its own and
// closes that separately.
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
})
afterEach(() => shop.close())

/** Ten boxes of six on the shelf, of which somebody takes two before they are opened. */
const ways: [string, (box: number) => Promise<() => Promise<unknown>>][] = [
  [
    'a sale that is cancelled',
    async id => {
      // Two boxes at 60 each, so the cash covers the sale exactly.
      const request = { requestId: randomUUID(), items: [{ id, quantity: 2 }], payments: [cash(120)] }
      const { id: saleId } = (await shop.invoke('sales:create', request)) as SaleResult
      return () => shop.invoke('sales:cancel', { saleId, pin: ritaPin, reason: 'Engano' })
    },
  ],
  [
    'consumption that was none',
    async productId => {
      const items = [{ productId, quantity: 2 }]
      const asked = { items, adminPin: ritaPin, subjectType: 'employee', subjectId: 2 } as const
      const { id } = await shop.invoke('consumptions:create', asked)
      return () => shop.invoke('consumptions:cancel', { id, adminPin: ritaPin })
    },
  ],
  [
    'a waste that is found again',
    async productId => {
      const { id } = await shop.invoke('costs:save-stock-waste', { stockItems: [{ productId, quantity: 2 }] })
      return () => shop.invoke('costs:delete-safe', { id })
    },
  ],
  [
    'what was lost in the shop, by a return that is cancelled',
    async productId => {
      // Goods sent to `loss` leave the shelf, so this return lowers the stock from 10 to 8 as the
      // other ways do.
      const items = [{ productId, quantity: 2, destination: 'loss' }]
      const lost = await shop.invoke('returns:create', { returnType: 'internal', items, pin: ritaPin } as never)
      const { id } = (lost as unknown as { return: { id: number } }).return
      return () => shop.invoke('returns:cancel', { returnId: id, pin: ritaPin, reason: 'Achado' } as never)
    },
  ],
]

// Each way runs twice, once before the opening and once after it. The first undo must multiply by
// six and the second must not, which shows that the line's id decides and not merely the product's
// present unit.
test.each(ways)('%s brings back the bottles that were in its boxes', async (_, take) => {
  const id = stockProduct({ name: 'Guaraná', unit: 'CX', stock: 10, price: 60, cost: 30 })
  const undo = await take(id)
  expect(productById(id)!.stock).toBe(8)
  // One box of six arrives while 8 boxes are on the shelf: 8 × 6 + 6 = 54 bottles.
  const lines = [{ code: 'G6', name: 'GUARANA', unit: 'CX6', quantity: 1, price: 30 }]
  await enterInvoice(
    shop,
    { number: '9', lines },
    { itemOverrides: [{ productId: id, packageDecision: 'convert', packageSaleMode: 'combo', comboName: 'Caixa' }] },
  )
  expect(productById(id)).toMatchObject({ unit: 'UN', stock: 54 })
  // What is taken from now on is bottles.
  const later = await take(id)
  // The later taking left 52. The undo moves 2 back as the line says, and `moveContents` adds 2 ×
  // (6 − 1) = 10, which makes 64.
  await undo()
  expect(productById(id)!.stock).toBe(64)
  // This line's id is above the last one noted at the opening, so its factor is 1 and just 2
  // bottles return.
  await later()
  expect(productById(id)!.stock).toBe(66)
})

// Opening notes a factor of 6 and closing one of 1/6. A line older than both multiplies them to 1,
// so its boxes come back as boxes.
test('boxes that were opened in the editor and closed again are boxes', async () => {
  const id = stockProduct({ name: 'Guaraná', unit: 'CX', stock: 10, price: 60, cost: 30 })
  // Two sales of 2 leave 6 boxes; one is undone while the product is open, the other after it is
  // closed.
  const undo = [await ways[0]![1](id), await ways[0]![1](id)]
  const edit = (data: Fields) => shop.invoke('products:save', { id, data })
  const opened = {
    fraction_sale_enabled: 1,
    unit: 'UN',
    package_quantity: 6,
    sale_package_unit: 'CX',
    sale_unit_price: 10,
  }
  // The editor sends the stock already counted in the new unit: 6 boxes are 36 bottles. The first
  // undo then adds 12.
  await edit({ ...opened, stock: 36 })
  await undo[0]!()
  expect(productById(id)!.stock).toBe(48)
  // 48 bottles are 8 boxes again. The second undo adds 2, and the remainder of 2 × (1 − 1) is
  // zero, so no extra movement is written.
  await edit({ fraction_sale_enabled: 0, unit: 'CX', stock: 8 })
  await undo[1]!()
  expect(productById(id)!.stock).toBe(10)
})

test('boxes that a sheet opens are known as such, too', async () => {
  const id = stockProduct({ name: 'Guaraná', unit: 'CX', stock: 10, price: 60, cost: 30 })
  const undo = await ways[0]![1](id)
  const filePath = join(shop.desktop.root, 'lista.csv')
  const titles = 'Nome;Unidade;Venda fracionada ativa;Quantidade embalagem;Nome embalagem;Preço;Estoque'
  // The sheet gives the 8 remaining boxes as 48 bottles; undoing the sale adds 12, hence 60.
  writeFileSync(filePath, `${titles}\nGuaraná;UN;S;6;CX;10;48`)
  await shop.invoke('products:import-commit', { filePath, options: { lookupMissingImages: false } })
  await undo()
  expect(productById(id)).toMatchObject({ fraction_sale_enabled: 1, unit: 'UN', stock: 60 })
})

// Here the undo takes goods out. Invoice lines and lots are recounted at the moment of opening,
// unlike sale lines, which keep their boxes and are converted when they are undone.
test('boxes that came with an invoice and were opened in the editor since leave as bottles', async () => {
  const id = stockProduct({ name: 'Guaraná', unit: 'CX', stock: 0, price: 60, lot_control: 1 })
  await shop.invoke('product:batches:receive', { productId: id, quantity: 2, expirationDate: '2030-01-31' })
  const lines = [{ code: 'G6', name: 'GUARANA', unit: 'CX', quantity: 4, price: 30 }]
  const invoice = await enterInvoice(shop, { number: '9', lines }, { itemOverrides: [{ productId: id, unit: 'CX' }] })
  expect(productById(id)).toMatchObject({ unit: 'CX', stock: 6 })
  const opened = {
    fraction_sale_enabled: 1,
    unit: 'UN',
    package_quantity: 6,
    sale_package_unit: 'CX',
    sale_unit_price: 10,
  }
  await shop.invoke('products:save', { id, data: { ...opened, stock: 36 } })
  // The lot received by hand held 2 boxes and now holds 12 bottles.
  expect(await shop.invoke('product:batches:list', { productId: id })).toMatchObject([{ available_quantity: 12 }])
  // The invoice brought 4 boxes, now 24 bottles: 36 − 24 leaves the 12 of the other lot.
  await shop.invoke('fiscal:purchase:remove', { id: invoice.localId, pin: ritaPin, reason: 'Nota errada' })
  expect(productById(id)!.stock).toBe(12)
})

test('a till that sold boxes brings back bottles after the Host has opened them, and all computers count the same', async () => {
  const company = await openCompany({ computers: 2 })
  onTestFinished(() => company.close())
  const [host, till] = company.computers as [Computer, Computer]
  for (const computer of company.computers) computer.login(ritaPin)
  // Two rounds, because the host's first turn comes before the till's: what the till passes on in
  // its turn reaches the host in the second.
  const exchange = async () => {
    for (const computer of [host, till, host, till]) await computer.exchange()
  }
  const stocks = () => [host, till].map(({ db }) => db.prepare('SELECT stock FROM products').pluck().get())
  await host.invoke('products:save', { data: { name: 'Guaraná', unit: 'CX', stock: 10, price: 60, cost: 30 } })
  await exchange()
  await till.invoke('cash:open', { openingAmount: 0 })
  // Read from the till's own database, as the host's id is from its own further down; the test
  // doesn't assume that both number the product alike.
  const id = till.db.prepare('SELECT id FROM products').pluck().get() as number
  const request = { requestId: 'boxes', items: [{ id, quantity: 2 }], payments: [cash(120)] }
  const sale = (await till.invoke('sales:create', request)) as SaleResult
  await exchange()
  expect(stocks()).toEqual([8, 8])

  const filePath = join(host.desktop.root, 'nota.xml')
  writeFileSync(filePath, nfeXml({ number: '9', lines: [{ name: 'GUARANA', unit: 'CX6', quantity: 1, price: 30 }] }))
  const productId = host.db.prepare('SELECT id FROM products').pluck().get() as number
  const decided = { productId, packageDecision: 'convert', packageSaleMode: 'fraction', index: 0 } as const
  // The host opens the product while the sale line lies on the till: 8 × 6 + 6 = 54 on both after
  // the exchange.
  await host.invoke('fiscal:purchase:import', { filePath, itemOverrides: [decided] })
  await exchange()
  expect(stocks()).toEqual([54, 54])
  // The till must know of the host's opening to add the 10 bottles beyond its 2, and those have to
  // travel as a movement of their own. If either failed, the two stocks would differ or miss 66.
  await till.invoke('sales:cancel', { saleId: sale.id, pin: ritaPin, reason: 'Engano' })
  await exchange()
  expect(stocks()).toEqual([66, 66])
})
