/*
 * Runs the database upgrade on shops whose rows look like those of earlier versions and compares
 * what is left afterwards. Each test gets a shop of its own, writes old data with plain SQL,
 * upgrades, and reads the result back. Most repairs run once and leave a mark in the settings, so
 * openAsOld must clear these marks before the upgrade, or the old rows would be passed over.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { steps } from '../steps'
import { upgrade } from '../upgrade'

let shop: Shop
beforeEach(async () => {
  shop = await openShop()
})
afterEach(() => shop.close())

/** The file comes from an earlier version: nothing in it was ever looked at. */
function openAsOld(): void {
  const { db } = shop
  // The name of a step is also the key of its mark in the settings; the sales keep theirs under a
  // separate key.
  const done = ['sales_repaired_up_to', ...steps.map(({ name }) => name)]
  db.prepare('DELETE FROM settings WHERE key IN (SELECT value FROM json_each(?))').run(JSON.stringify(done))
  upgrade(db)
}

/**
 * The values come before the columns here, the reverse of the helper for sales. The first four
 * values are id, name and the two dates, and the rest follow the order of the columns.
 */
const product = (values: string, columns: string) =>
  `INSERT INTO products (id, name, created_at, updated_at, ${columns}) VALUES (${values})`
/**
 * The id serves as number too. 15:00 UTC is 12:00 on the clock of the test shop, which is what the
 * case about payments expects as business_time.
 */
const sale = (id: number, columns: string, values: string) =>
  `INSERT INTO sales (id, number, subtotal, total, payment_method, created_at, ${columns})
   VALUES (${id}, ${id}, 10, 10, 'cash', '2026-03-04T15:00:00.000Z', ${values})`

test.each([
  [
    'a product sold by the kilo is weighed',
    product("1, 'Queijo', '', '', 'kg', 'product'", 'unit, product_type'),
    'SELECT unit, package_unit, product_type FROM products',
    { unit: 'KG', package_unit: 'KG', product_type: 'weight' },
  ],
  [
    'a kit sold by the kilo stays one',
    product("1, 'Cesta', '', '', 'kg', 'kit'", 'unit, product_type'),
    'SELECT unit, product_type FROM products',
    { unit: 'kg', product_type: 'kit' },
  ],
  [
    'of a package no more is used than it holds',
    product("1, 'Farinha', '', '', 3", 'stock_in_use'),
    'SELECT stock_in_use FROM products',
    { stock_in_use: 0 },
  ],
  [
    'a table item takes the codes of the one product with its name',
    `${product("1, 'Suco', '', '', 'S1'", 'sku')}; INSERT INTO restaurant_tables (id, name, created_at, updated_at)
       VALUES (1, 'Mesa 1', '', '');
     INSERT INTO restaurant_table_items (table_id, product_id, item_name, created_at, updated_at)
       VALUES (1, 1, ' SUCO ', '', '')`,
    'SELECT product_sku FROM restaurant_table_items',
    { product_sku: 'S1' },
  ],
  [
    "an invoice's kind is read from its key",
    `${sale(1, 'status', "'pending_fiscal'")}; INSERT INTO fiscal_documents
       (sale_id, document_type, access_key, created_at, updated_at)
       VALUES (1, 'nota', '35260311222333000181650010000000011000000010', '', '')`,
    'SELECT document_type, model, s.status FROM fiscal_documents JOIN sales s ON s.id = sale_id',
    { document_type: 'nfce', model: '65', status: 'completed' },
  ],
  [
    'a sale without payments was paid by the method that it names',
    sale(1, 'fiscal_requested, requested_document_type', "1, 'nfce'"),
    `SELECT method_name, amount, business_time, gross_total, requested_fiscal_environment
     FROM sales s JOIN sale_payments ON sale_id = s.id`,
    {
      method_name: 'Dinheiro',
      amount: 10,
      business_time: '12:00:00',
      gross_total: 10,
      requested_fiscal_environment: 'production',
    },
  ],
])('%s', (_, old, query, expected) => {
  shop.db.exec(old)
  openAsOld()
  // The whole result is compared, so a second row, such as a payment added twice, fails the test
  // as well.
  expect(shop.db.prepare(query).all()).toEqual([expected])
})

test('of products that share a cloud key the sold one keeps it, and no later one can take it', () => {
  const { db } = shop
  const key = 'a'.repeat(64)
  // With the index in place the rows for Inativo and Certo, which hold the very same key, could
  // not both be added.
  db.exec('DROP INDEX idx_products_cloud_sync_key')
  const add = db.prepare(
    `INSERT INTO products (name, active, stock, cloud_sync_key, cloud_revision, created_at, updated_at)
     VALUES (?, ?, 7, ?, ?, '', '')`,
  )
  // Inativo has the highest revision but is not active, so it loses. Antigo differs only in the
  // case of its key, which still counts as the same, and loses to Certo by revision 1 against 2.
  add.run('Inativo', 0, key, 9)
  add.run('Antigo', 1, key.toUpperCase(), 1)
  add.run('Certo', 1, key, 2)
  add.run('Em branco', 1, ' ', 0)
  openAsOld()
  expect(db.prepare('SELECT name, stock FROM products WHERE cloud_sync_key = ?').all(key)).toEqual([
    { name: 'Certo', stock: 7 },
  ])
  // These are Inativo, Antigo and Em branco, whose single space was no key either.
  expect(db.prepare("SELECT COUNT(*) FROM products WHERE cloud_sync_key = ''").pluck().get()).toBe(3)
  expect(() => add.run('Outro', 1, key, 0)).toThrow('UNIQUE')
})

test('an index that allows two products with one key is replaced', () => {
  const { db } = shop
  const add = db.prepare("INSERT INTO products (name, cloud_sync_key, created_at, updated_at) VALUES (?, ?, '', '')")
  db.exec(`DROP INDEX idx_products_cloud_sync_key;
    CREATE INDEX idx_products_cloud_sync_key ON products (cloud_sync_key)`)
  for (const name of ['Um', 'Outro']) add.run(name, 'b'.repeat(64))
  // No marks are cleared here: the index has to be looked at by an ordinary upgrade too.
  upgrade(db)
  // The two rows are equal in all that decides, so the lower id keeps the key.
  expect(db.prepare("SELECT name FROM products WHERE cloud_sync_key <> ''").pluck().all()).toEqual(['Um'])
  expect(() => add.run('Mais um', 'b'.repeat(64))).toThrow('UNIQUE')
})
