/*
 * Drives the record channels through shop.invoke and checks the answers, the refusals and what the
 * database holds afterwards. Tests start with the holder of ritaPin logged in, and those about
 * rights switch the operator. Statements run directly on shop.db play the part of changes made
 * elsewhere, since they bypass the rules that the channels apply.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { PdvDatabase } from '../database/connection'
import { setSetting } from '../frame/settings'
import { state } from '../frame/state'

let shop: Shop
// A shop is opened for each test, so fixed ids such as 1 for the first vendor can be expected.
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

const insert = (table: string, data: object) => shop.invoke('db:insert', { table, data })
/**
 * Whole rows are compared rather than counts, so a changed value would show as well as an added or
 * lost row.
 */
const everything = () =>
  ['products', 'customers', 'users', 'vendors', 'accounts', 'categories'].map(table =>
    shop.db.prepare(`SELECT * FROM ${table}`).all(),
  )
/**
 * Valid as it stands: a case that overrides one field is refused because of that field alone.
 */
const payable = { type: 'payable', description: 'Luz', amount: 90, due_date: '2026-03-01' }

// Requests as a page could send them, whatever its types say.
const send = (channel: 'db:list' | 'db:page' | 'db:insert' | 'db:update' | 'db:remove' | 'db:bulk', request: object) =>
  shop.invoke(channel, request as never)

// The third value is only a part of the expected message. The id '1 OR 1=1' turns into NaN when
// read as a number, so it is refused as not found and never reaches a statement.
test.each<[Parameters<typeof send>[0], object, string]>([
  ['db:list', { table: 'sales' }, 'Tabela não permitida'],
  ['db:list', { table: 'products; DROP TABLE users' }, 'Tabela não permitida'],
  ['db:page', { table: 'settings' }, 'Tabela não permitida'],
  ['db:page', { table: 'products', filters: { brand: { a: 1 } } }, 'Filtro inválido.'],
  // A list of one name reads like the name, and would slip past the rights of the account book.
  ['db:remove', { table: ['accounts'], id: 1 }, 'Tabela não permitida'],
  ['db:insert', { table: 'purchases', data: { total: 1 } }, 'somente pela tela própria'],
  ['db:insert', { table: 'accounts', data: { ...payable, amount: 'muito' } }, 'precisa ser um número'],
  ['db:insert', { table: 'accounts', data: { ...payable, type: 'x' } }, 'Confira os campos obrigatórios'],
  ['db:insert', { table: 'customers', data: { name: 'Ana', phone: '99' } }, 'Informe um WhatsApp valido'],
  ['db:insert', { table: 'products', data: { name: ' ' } }, 'Informe o nome do produto'],
  ['db:update', { table: 'vendors', id: 77, data: { name: 'Ana' } }, 'Registro não encontrado'],
  ['db:update', { table: 'vendors', id: '1 OR 1=1', data: { name: 'Ana' } }, 'Registro não encontrado'],
  ['db:insert', { table: 'vendors', data: { name: ['Ana'] } }, 'precisa ser um texto'],
  ['db:remove', { table: 'vendors', id: 77 }, 'Registro não encontrado'],
  ['db:bulk', { table: 'vendors', ids: [], action: 'activate' }, 'Selecione registros'],
  ['db:bulk', { table: 'vendors', ids: [1], action: 'erase' }, 'Esta ação não existe'],
  ['db:bulk', { table: 'accounts', ids: [1], action: 'activate' }, 'não podem ser ativados'],
])('%s refuses %j and changes nothing', async (channel, request, message) => {
  // Taken before the request, so that a refusal after a partial write would be noticed.
  const before = everything()
  await expect(send(channel, request)).rejects.toThrow(message)
  expect(everything()).toEqual(before)
})

// None of these requests has a right that could open the table to a cashier. Rights are checked
// before the record is looked up, so the refusal is the same whether or not id 1 exists.
test.each<[string, object]>([
  ['db:insert', { table: 'users', data: { name: 'X', username: 'x', pin_hash: 'x', role: 'owner' } }],
  ['db:update', { table: 'users', id: 2, data: { role: 'owner' } }],
  ['db:remove', { table: 'users', id: 1 }],
  ['db:bulk', { table: 'users', ids: [1], action: 'deactivate' }],
  ['db:remove', { table: 'purchases', id: 1 }],
  ['db:remove', { table: 'purchase_invoices', id: 1 }],
])('%s leaves %j to the owner, with a cashier logged in and with nobody', async (channel, request) => {
  const before = everything()
  shop.login(julianaPin)
  await expect(send(channel as 'db:insert', request)).rejects.toThrow('Somente o proprietário ou um administrador')
  // Having nobody logged in is a case of its own and must not pass as permission.
  state.currentOperator = null
  await expect(send(channel as 'db:insert', request)).rejects.toThrow('Somente o proprietário ou um administrador')
  expect(everything()).toEqual(before)
})

test('a form’s own fields are stored, in the form that their columns have, and nothing else', async () => {
  // The id and the total are no fields of this form and fall away, so the row gets id 1, not 99.
  // The comma in '1500,5' is read as a decimal point. The text '0' is stored as active 1, while
  // the boolean false in the update below gives 0.
  const row = await insert('vendors', {
    id: 99,
    name: 'Ana',
    active: '0',
    goal_amount: '1500,5',
    total: 3,
    phone: null,
  })
  expect(row).toMatchObject({ id: 1, name: 'Ana', active: 1, goal_amount: 1500.5, phone: null })
  expect(await shop.invoke('db:update', { table: 'vendors', id: 1, data: { active: false } })).toMatchObject({
    active: 0,
  })
  // The name is trimmed, the phone is reduced to its digits, and the empty WhatsApp takes over the
  // phone number.
  const customer = await insert('customers', {
    name: ' Bia ',
    whatsapp: '',
    phone: '(11) 98765-4321',
    booklet_payment_instructions: 'Pague no caixa',
    // What somebody owes is counted, not typed, though the form sends it back.
    credit_balance: 500,
  })
  expect(customer).toMatchObject({
    name: 'Bia',
    phone: '11987654321',
    whatsapp: '11987654321',
    booklet_payment_instructions: 'Pague no caixa',
    credit_balance: 0,
  })
  // The search ignores case. Of the PIN only its existence is shown.
  const [juliana] = await shop.invoke('db:list', { table: 'users', search: 'JULIA' })
  expect(juliana).toMatchObject({ username: 'juliana', hasPin: true })
  expect(juliana).not.toHaveProperty('pin_hash')
})

test('a customer’s change writes what it names and leaves the rest as others made it', async () => {
  const data = { name: 'Bia', whatsapp: '11987654321', store_credit_balance: 50 }
  const { id } = await insert('customers', data)
  // Another writer changes the customer after it was saved, so an update that wrote back the
  // earlier values would undo this.
  shop.db.exec(`UPDATE customers SET phone = '1133334444', store_credit_balance = 0 WHERE id = ${id}`)
  const change = (data: object) => shop.invoke('db:update', { table: 'customers', id, data })
  // The spread brings the first balance of 50, which the 0 after it overrides: the update names
  // only the notes and must not restore the 50.
  expect(await change({ notes: 'Portão azul' })).toMatchObject({
    ...data,
    phone: '1133334444',
    store_credit_balance: 0,
    notes: 'Portão azul',
  })
  // The WhatsApp number takes the new phone although the two differed before.
  expect(await change({ phone: '(21) 3333-4444' })).toMatchObject({ phone: '2133334444', whatsapp: '2133334444' })
  // A field sent empty is a change and is checked, unlike one left out.
  await expect(change({ name: ' ' })).rejects.toThrow('Informe o nome do cliente')
  await expect(change({ whatsapp: '', phone: '' })).rejects.toThrow('Informe um WhatsApp valido')
})

test('public settings are listed, secrets are not', async () => {
  // The secret must exist first, or its absence from the list would prove nothing.
  setSetting('auth_token', 'secret')
  // The company name is expected even with a limit of 1 and a search for 'x'.
  const keys = (await shop.invoke('db:list', { table: 'settings', search: 'x', limit: 1 })).map(({ key }) => key)
  expect(keys).toContain('company_name')
  expect(keys).not.toContain('auth_token')
})

test('a product is changed by the catalog’s rules and keeps what the change does not name', async () => {
  const coffee = await insert('products', { name: 'Café', price: 12.9, barcode: '7891000100011', ncm: '09012100' })
  // Names are compared without case or accents, so 'cafe' collides with 'Café'.
  await expect(insert('products', { name: 'cafe', price: 1 })).rejects.toThrow('Já existe o produto “Café”')
  await expect(insert('products', { name: 'Chá', barcode: '7891000100011' })).rejects.toThrow('“Café”')
  // The change leaves out both the NCM and the barcode. The NCM stays as stored, but the barcode
  // is emptied, because a product's codes are taken from the change alone.
  const changed = await shop.invoke('db:update', {
    table: 'products',
    id: coffee.id,
    data: { name: 'Café', price: 13 },
  })
  expect(changed).toMatchObject({ price: 13, ncm: '09012100', barcode: null, sku: '' })
  expect(shop.pushes.map(({ channel }) => channel)).toContain('catalog:updated')
  // The price is found in the form a person types it, with a comma and two decimals.
  expect(await shop.invoke('db:list', { table: 'products', search: '13,00' })).toMatchObject([{ name: 'Café' }])

  const tea = await insert('products', { name: 'Chá', price: 5 })
  // Both originals have an empty SKU, so the copies' SKUs begin with the suffix and can differ
  // only in their 13 digits. Copies start inactive.
  await shop.invoke('db:bulk', { table: 'products', ids: [coffee.id, tea.id], action: 'duplicate' })
  const copies = shop.db.prepare('SELECT name, sku, active FROM products WHERE id > ? ORDER BY id').all(tea.id)
  expect(copies).toEqual([
    { name: 'Café (cópia)', sku: expect.stringMatching(/^-COPIA-\d{13}$/), active: 0 },
    { name: 'Chá (cópia)', sku: expect.stringMatching(/^-COPIA-\d{13}$/), active: 0 },
  ])
})

test('pages stay within what there is', async () => {
  // With 10 to a page, 25 products make three pages, the last holding five.
  for (let number = 1; number <= 25; number++) await insert('products', { name: `Item ${number}`, price: 1 })
  const page = (request: object) => shop.invoke('db:page', { table: 'products', ...request })
  const last = await page({ page: 9, pageSize: 10, requestId: 7 })
  expect(last).toMatchObject({ page: 3, pages: 3, from: 21, to: 25, total: 25, requestId: '7', codeConflictCount: 0 })
  // The numbers within names are sorted by value. Sorted as plain text, the last five would be
  // Item 5 to Item 9.
  expect(last.rows.map(({ name }) => name)).toEqual([21, 22, 23, 24, 25].map(number => `Item ${number}`))
  expect(await page({ pageSize: 500 })).toMatchObject({ pageSize: 100 })
  expect(await page({ search: 'nada' })).toMatchObject({ rows: [], total: 0, page: 1, pages: 1, from: 0, to: 0 })
  // The unit is not among the product filters, so it is ignored and does not hide the one match.
  expect(await page({ search: 'item 12', filters: { unit: 'KG', returnableCandidate: true } })).toMatchObject({
    total: 1,
  })
  // The brand is among them and does narrow the list.
  expect(await page({ filters: { brand: 'Sol' } })).toMatchObject({ total: 0 })
})

test('categories say what stands in them, the subcategories under their own', async () => {
  const drinks = await insert('categories', { name: 'Bebidas' })
  await insert('categories', { name: 'Água', parent_id: drinks.id })
  await insert('categories', { name: 'Açougue' })
  // The lower case and the trailing space must not keep these products out of 'Bebidas'.
  const goods = { category: 'bebidas ', price: 4, cost: 1, stock: 10 }
  await insert('products', { name: 'Água 500', subcategory: 'Água', ...goods })
  await insert('products', { name: 'Suco', ...goods, promotion_enabled: 1, promotion_price: 3 })
  const { rows, summary } = await shop.invoke('db:page', { table: 'categories' })
  // Bebidas is worth 10 × 4 plus 10 × 3 at the promotion price, which is 70. Água holds only the
  // first product, worth 40, and stands after its parent instead of in alphabetical order.
  expect(rows.map(({ name, product_count, stock_sale_value }) => [name, product_count, stock_sale_value])).toEqual([
    ['Açougue', 0, 0],
    ['Bebidas', 2, 70],
    ['Água', 1, 40],
  ])
  // The products of a subcategory are already within its parent, so the total is 70 and not 110.
  expect(summary).toMatchObject({ categories: 2, subcategories: 1, products: 2, stockQuantity: 20, stockSaleValue: 70 })
  // Only one name contains the search, yet two rows are expected.
  expect(await shop.invoke('db:list', { table: 'categories', search: 'BEBI', limit: 5 })).toHaveLength(2)

  // From here on only what changed is added up anew.
  const standing = async () =>
    (await shop.invoke('db:list', { table: 'categories' }))
      .map(({ name, product_count, stock_quantity }) => `${name} ${product_count}/${stock_quantity}`)
      .join(', ')
  shop.db.exec("UPDATE products SET stock = 3 WHERE name = 'Suco'")
  // The category changes inside a transaction that is rolled back, so the sums must not keep the
  // move. Bebidas stays at 10 + 3 = 13.
  const undone = shop.db.transaction(() => {
    shop.db.exec("UPDATE products SET category = 'Açougue' WHERE name = 'Suco'")
    throw new Error('undone')
  })
  expect(undone).toThrow('undone')
  expect(await standing()).toBe('Açougue 0/0, Bebidas 2/13, Água 1/10')
  shop.db.exec("UPDATE products SET category = 'Açougue' WHERE name = 'Suco'")
  expect(await standing()).toBe('Açougue 1/3, Bebidas 1/10, Água 1/10')
  // A second connection deletes the product, so the sums must also notice changes that shop.db did
  // not make.
  const other = new PdvDatabase(state.databasePath)
  other.exec("DELETE FROM products WHERE name = 'Suco'")
  other.close()
  expect(await standing()).toBe('Açougue 0/0, Bebidas 1/10, Água 1/10')
})

test('a supplier leaves the catalog, what was bought from it stays', async () => {
  const { id } = await insert('suppliers', { name: 'Atacado' })
  const { id: product } = await insert('products', { name: 'Café', price: 1, supplier_id: id })
  // Written directly, because the insert channel refuses purchases.
  shop.db.exec(
    `INSERT INTO purchases (supplier_id, entry_date, created_at, updated_at) VALUES (${id}, '2026-01-01', '', '')`,
  )
  const asked = await shop.invoke('entities:delete-impact', { table: 'suppliers', id })
  expect(asked).toMatchObject({ ids: [id], linked: { purchases: 1, accounts: 0, products: 1 } })
  await shop.invoke('db:remove', { table: 'suppliers', id, pin: ritaPin })
  expect(await shop.invoke('db:list', { table: 'suppliers' })).toEqual([])
  // The product loses its link to the supplier, while the purchase keeps the id as a record of
  // where the goods came from.
  expect(shop.db.prepare('SELECT supplier_id FROM products WHERE id = ?').pluck().get(product)).toBeNull()
  expect(shop.db.prepare('SELECT supplier_id FROM purchases').pluck().get()).toBe(id)
})
