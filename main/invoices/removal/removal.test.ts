/*
 * Checks the removal of invoices against a shop opened afresh for each test, mostly through the
 * channel that the program itself uses and once through the inner function that a replacement
 * calls. Entries come either from fixtures, which write a chosen state, or from real invoice
 * files. Most tests note balances or books beforehand, enter and remove, and then compare. Coffee
 * is the product that was there before any invoice, so it shows whether old stock and suppliers
 * survive.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { ImportedInvoice } from '../../../common/purchasing/import'
import { invoiceFile } from '../../../tests/invoice-files'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { moveGoods } from '../../stock/movement'
import { enteredInvoice, supplier } from '../entered-fixtures'
import { removeIncomingInvoiceForReplacement } from './remove'

/**
 * 44 digits, the full length of an access key; a shorter one would not be used to find entries.
 */
const key = `${'1234567890'.repeat(4)}1234`
const stamp = '2026-03-02T12:00:00.000Z'
let shop: Shop
let coffee: number
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: stamp })
  coffee = stockProduct({ name: 'Café', stock: 10, cost: 4, supplier_id: supplier('Torrefação') })
})
afterEach(() => shop.close())

/**
 * Raw rows are plain arrays, so that expectations can list values in the order of the selected
 * columns.
 */
const all = (sql: string) => shop.db.prepare(sql).raw().all()
const remove = (id: number, pin = ritaPin) => shop.invoke('fiscal:purchase:remove', { id, pin, reason: 'Veio errada' })
/**
 * Moves the stock as a sale would, without writing a sale; nothing else then names the product but
 * its balance.
 */
const sell = (productId: number, quantity: number) => moveGoods(productId, -quantity, { reason: 'Venda', stamp })
const stocks = () => all('SELECT name, stock FROM products WHERE active = 1 ORDER BY id')

test('an invoice is taken back for good: as if it had never come, but for what was sold and paid', async () => {
  // Read while coffee is the only product, so that it can serve as the state to return to.
  const before = all('SELECT name, stock, supplier_id FROM products')
  const distributor = supplier('Distribuidora')
  const [tea, candy] = ['Chá', 'Bala'].map(name => stockProduct({ name, stock: 0, barcode: name }))
  // Five pieces of candy make one box, so the 10 that come in below match its stock of 2. The box
  // must be archived before the candy, which otherwise still counts as used by it.
  const combo = stockProduct({
    name: 'Caixa de balas',
    stock: 2,
    recipe_enabled: 1,
    recipe_items_json: JSON.stringify([{ componentProductId: candy, quantity: 5, unit: 'UN' }]),
  })
  // Coffee rises from 10 to 16.5 over two lines. The bills are pairs of amount and paid amount,
  // here one settled and one open, and their 50.5 equal the four lines: 30 + 2.5 + 8 + 10.
  const { invoiceId } = enteredInvoice({
    combos: [combo],
    purchase: { supplier_id: distributor, supplier_created: 1, access_key: key },
    lines: [
      { product_id: coffee, quantity: 6, unit_cost: 5 },
      { product_id: coffee, quantity: 0.5, unit_cost: 5 },
      { product_id: tea!, quantity: 4, unit_cost: 2, created: true },
      { product_id: candy!, quantity: 10, unit_cost: 1, created: true },
    ],
    bills: [
      [30, 30],
      [20.5, 0],
    ],
  })
  // Leaves 1 of 4, so that taking back all 4 ends at -3 and the tea has to stay in the catalog.
  sell(tea!, 3)
  const march = { period: 'custom', dateFrom: '2026-03-01', dateTo: '2026-03-31' }
  // Taken before the removal, to show further down that the money already paid stays in the
  // month's figures.
  const result = (await shop.invoke('finance:dashboard', march)).summary

  // A wrong PIN must change nothing; the next call still finds all four lines to reverse.
  await expect(remove(invoiceId, '9999')).rejects.toThrow('PIN')
  // 20.5 units are 6 + 0.5 + 4 + 10. Both bills count as removed, though only the settled one is
  // archived as paid.
  expect(await remove(invoiceId)).toMatchObject({
    reversedItems: 4,
    reversedUnits: 20.5,
    removedPayables: 2,
    archivedPaidAccounts: 1,
    archivedSuppliers: [distributor],
    archivedCreatedProducts: [{ name: 'Caixa de balas' }, { name: 'Bala', previousStock: 0 }],
    preservedCreatedProducts: [{ name: 'Chá' }],
    negativeProducts: [{ name: 'Chá', stock: -3 }],
    photoCleanupPending: [],
  })
  // Tea is left out because it was sold and therefore stays active; the rest must look as if the
  // invoice had never come.
  expect(all("SELECT name, stock, supplier_id FROM products WHERE active = 1 AND name <> 'Chá'")).toEqual(before)
  // The rows up to 5 are there before the removal. The two coffee lines are taken back one after
  // the other, 16.5 to 10.5 to 10, and not as one sum.
  expect(all('SELECT quantity, previous_stock, new_stock, sync_eligible FROM stock_adjustments WHERE id > 5')).toEqual([
    [-6, 16.5, 10.5, 1],
    [-0.5, 10.5, 10, 1],
    [-4, 1, -3, 1],
    [-10, 10, 0, 0],
  ])
  for (const table of [
    'purchases',
    'purchase_items',
    'purchase_invoices',
    'purchase_invoice_product_links',
    'accounts',
  ])
    expect(all(`SELECT * FROM ${table}`), table).toEqual([])
  // Only the open bill of 20.5 disappears from the summary; the 30 that were paid still count.
  expect((await shop.invoke('finance:dashboard', march)).summary).toEqual({ ...result, payable_open: 0 })
  // The same goods can come into the catalog with the same file.
  expect(stockProduct({ name: 'Bala', barcode: 'Bala' })).toBeGreaterThan(0)
  // The invoice row is gone, so a second removal fails at the lookup.
  await expect(remove(invoiceId)).rejects.toThrow('Nota de entrada não encontrada. Atualize a lista')
})

test('a size is named that is now below zero, though the others have some', async () => {
  // The small size ends at 2 - 1 - 2 = -1 and the large one at 5. The product as a whole shows 4,
  // which would hide the shortage.
  const shirt = stockProduct({ name: 'Camisa', stock: 0 })
  const [small, large] = ['P', 'G'].map(name => stockVariant({ product_id: shirt, name, stock: 0 }))
  const { invoiceId } = enteredInvoice({
    lines: [
      { product_id: shirt, variant_id: small!, quantity: 2, unit_cost: 20 },
      { product_id: coffee, quantity: 1, unit_cost: 20 },
    ],
  })
  moveGoods(shirt, 5, { variantId: large!, reason: 'Entrada', stamp })
  moveGoods(shirt, -1, { variantId: small!, reason: 'Venda', stamp })
  expect(await remove(invoiceId)).toMatchObject({
    affectedProducts: [{ stock: 4 }, { stock: 10 }],
    negativeProducts: [{ id: shirt, name: 'Camisa • P', stock: -1 }],
  })
})

test('whoever stood in the books before stays, and the products go back to whom they came from', async () => {
  const [wrong, right] = [supplier('Errado'), supplier('Certo')]
  const { invoiceId } = enteredInvoice({
    purchase: { supplier_created: 1, supplier_id: supplier('Novo') },
    lines: [{ product_id: coffee, quantity: 1, unit_cost: 5 }],
  })
  for (const supplierId of [wrong, right]) {
    // Gives the two linkings different times.
    shop.clock.advance(1000)
    await shop.invoke('fiscal:purchase:link-supplier', { id: invoiceId, supplierId })
  }
  expect(all('SELECT supplier_id FROM products')).toEqual([[right]])
  await remove(invoiceId)
  // Coffee returns to its first supplier, past both of those linked in between.
  expect(all('SELECT suppliers.name FROM suppliers JOIN products ON supplier_id = suppliers.id')).toEqual([
    ['Torrefação'],
  ])
  // The supplier noted as created stays active as well, since the purchase was linked to others
  // afterwards.
  expect(all('SELECT active FROM suppliers')).toEqual([[1], [1], [1], [1]])
  expect(all('SELECT active FROM supplier_products')).toEqual([[0], [0], [0]])
})

test('an entry that is replaced leaves its products, and is never taken back once money was paid', () => {
  const tea = stockProduct({ name: 'Chá', stock: 0 })
  const lines = [{ product_id: tea, quantity: 4, unit_cost: 2, created: true }]
  const first = enteredInvoice({ purchase: { access_key: key }, lines, bills: [[8, 0]] })
  // Called without the flag for created products, which is why the tea is kept although the
  // invoice created it. The key alone has to find the entry.
  const replace = () => removeIncomingInvoiceForReplacement({ accessKey: key }, stamp)
  // Older versions could enter the same paper twice.
  enteredInvoice({ purchase: { access_key: key }, lines, bills: [[8, 0.01]] })
  // Has no key and a paid bill. It must neither be found by the other key nor block the
  // replacement.
  const other = enteredInvoice({ purchase: { access_key: '' }, lines: [], bills: [[1, 1]] })
  const before = stocks()
  // A single centavo paid on the second copy is enough to stop the removal of both.
  expect(replace).toThrow('Esta nota possui conta paga ou parcialmente paga. Abra os detalhes')
  expect(stocks()).toEqual(before)

  // Touches the two bills of 8 and leaves the paid one of the other invoice alone.
  shop.db.exec('UPDATE accounts SET paid_amount = 0 WHERE amount = 8')
  // Both copies go, and the answer names the first. The tea falls from 8 to 0, as each copy had
  // brought 4.
  expect(replace()).toMatchObject({
    ...{ invoiceId: first.invoiceId, purchaseId: first.purchaseId, duplicateRecordsRemoved: 2, removedPayables: 2 },
    ...{ createdProductIds: [tea], archivedCreatedProducts: [], archivedSuppliers: [] },
  })
  expect(stocks()).toEqual([
    ['Café', 10],
    ['Chá', 0],
  ])
  expect(all('SELECT id FROM purchase_invoices')).toEqual([[other.invoiceId]])
  // Repeating it with nothing left under the key is no error; the answer says that the invoice was
  // stale.
  expect(replace()).toMatchObject({ staleInvoice: true, reversedItems: 0 })
})

test('a file that was taken back enters anew, as the first time', async () => {
  // One line meets a known product, one comes in crates of six and one is new, so that each way
  // into the catalog is taken back and gone through again.
  const filePath = invoiceFile(shop, {
    lines: [
      { code: 'C', name: 'CAFÉ', quantity: 2, price: 6 },
      { code: 'S', name: 'SUCO', ean: '7890000000093', unit: 'CX6', quantity: 4, price: 30 },
      { code: 'T', name: 'COPO', ean: '7890000000109', quantity: 4, price: 3 },
    ],
  })
  const crate = { packageDecision: 'convert', packageSaleMode: 'combo', comboName: 'Engradado de suco' } as const
  const enter = () =>
    shop.invoke('fiscal:purchase:import', {
      filePath,
      itemOverrides: [
        { index: 0, productId: coffee },
        { index: 1, ...crate },
      ],
    }) as Promise<ImportedInvoice>
  // Compares names and values without ids, because products that are created a second time get new
  // ones.
  const books = () => [
    all(`SELECT products.name, stock, suppliers.name, barcode, sku FROM products LEFT JOIN suppliers ON supplier_id = suppliers.id
         WHERE products.active = 1 ORDER BY products.id`),
    all('SELECT name FROM suppliers WHERE active = 1'),
    all('SELECT description, amount, due_date FROM accounts'),
    all('SELECT supplier_code, unit_cost FROM supplier_products WHERE active = 1 ORDER BY id'),
  ]
  const before = books()
  const { localId } = await enter()
  const entered = books()
  // Coffee, the juice, its crate as a combo, and the cup.
  expect(entered[0]).toHaveLength(4)
  await remove(localId)
  expect(books()).toEqual(before)
  await enter()
  // Codes and barcodes must be free again after the removal, or the second entry would differ from
  // the first.
  expect(books()).toEqual(entered)
})

test('boxes that came in before somebody opened them go as the bottles that they were', async () => {
  const beer = stockProduct({ name: 'Cerveja', unit: 'CX', stock: 0, barcode: '7890000000093' })
  // Stored as 3 boxes, with no word of how many bottles each holds.
  const { invoiceId } = enteredInvoice({ lines: [{ product_id: beer, quantity: 3, unit_cost: 30, unit: 'CX' }] })
  const filePath = invoiceFile(shop, {
    lines: [{ name: 'CERVEJA', ean: '7890000000093', unit: 'CX6', quantity: 4, price: 30 }],
  })
  await shop.invoke('fiscal:purchase:import', { filePath, itemOverrides: [{ index: 0, packageDecision: 'convert' }] })
  // The new file brings 4 x 6 = 24 bottles, and the 3 old boxes become 18, which makes 42.
  expect(stocks()).toContainEqual(['Cerveja', 42])
  // The older line is rewritten too: 3 boxes at 30 become 18 bottles at 5, and its total stays 90.
  expect(all('SELECT unit, quantity, unit_cost, total FROM purchase_items')).toEqual([
    ['UN', 18, 5, 90],
    ['UN', 24, 5, 120],
  ])
  // Takes out 18 and not 3, since the converted line is what counts.
  await remove(invoiceId)
  expect(stocks()).toContainEqual(['Cerveja', 24])
})

test.each([
  ['product_id = NULL', 'o item “Item 1” movimentou 2 unidade(s), mas perdeu o vínculo com o produto.'],
  ['product_id = 99', 'o produto de “Item 1” não existe mais.'],
  ['variant_id = 99', 'a variação vinculada a “Item 1” não existe mais.'],
])('goods whose place is gone (%s) stop it before anything moves', async (lost, refusal) => {
  // The first line is intact and comes before the broken one, so it would already have moved if
  // the places were checked one by one during the removal.
  const { invoiceId } = enteredInvoice({
    lines: [
      { product_id: stockProduct({}), quantity: 1, unit_cost: 1 },
      { product_id: coffee, quantity: 2, unit_cost: 1 },
    ],
  })
  // Foreign keys are switched off so that a line can point to a product or size that does not
  // exist.
  shop.db.exec(`PRAGMA foreign_keys = OFF; UPDATE purchase_items SET ${lost} WHERE product_id = ${coffee}`)
  const before = stocks()
  await expect(remove(invoiceId)).rejects.toThrow(refusal)
  expect(stocks()).toEqual(before)
  // What never was in the stock has no place to be missed.
  shop.db.exec('UPDATE purchase_items SET update_stock = 0, stock_applied_quantity = 0')
  // The link is still broken here, but a line that moved nothing is dropped before its product is
  // looked up.
  expect(await remove(invoiceId)).toMatchObject({ reversedItems: 0, affectedProducts: [] })
})

// The right PIN is sent along, so the refusal comes from who is logged in.
test('a cashier removes no invoice, not even with the owner’s PIN', async () => {
  const { invoiceId } = enteredInvoice({ lines: [] })
  shop.login(julianaPin)
  await expect(remove(invoiceId)).rejects.toThrow('Somente o proprietário ou um administrador pode alterar')
})
