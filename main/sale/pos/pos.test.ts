/*
 * Drives the till's product channels through a shop opened afresh for each test and compares their
 * answers. Products get their ids in the order in which they are stocked, which is why some tests
 * write 1, 3 or 5 where others use a variable. Several tests change the database by SQL, past the
 * channels, to see that the search index, the ranking and the cached pages follow all the same.
 * The order of steps within a test matters: an earlier search builds the index and caches the page
 * that a later one must not get back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { sharedCatalogKeyForProduct } from '../../catalog/keys/keys'
import { productById } from '../../catalog/product-rows'
import { getSetting } from '../../frame/settings'
import { cash, openTill, stockProduct, stockVariant } from '../sale-fixtures'
import { warmSearchIndex } from './search-index'

let shop: Shop
let juice: number
let shirt: number
let blue: number
let rum: number

beforeEach(async () => {
  shop = await openTill()
  stockProduct({ name: 'Pão francês', sku: '77', category: 'Padaria', favorite: 1 })
  stockProduct({ name: 'Item 10', barcode: '1-2345' })
  // Without punctuation its unit barcode is 12345, the same as the barcode of "Item 10" above.
  // That makes the one code which two products share.
  stockProduct({ name: 'Item 2', barcode: '789-1000.0001-4', sale_unit_barcode: '12-345' })
  juice = stockProduct({
    name: 'Suco de caju',
    fraction_sale_enabled: 1,
    package_quantity: 12,
    sale_unit_barcode: '111',
    sale_package_barcode: '222',
  })
  shirt = stockProduct({ name: 'Camisa polo', price: 49.9 })
  blue = stockVariant({ product_id: shirt, name: 'Azul', barcode: '333', price: 59.9, stock: 7 })
  rum = stockProduct({
    name: 'Rum',
    fraction_sale_enabled: 1,
    unit: 'L',
    package_unit: 'L',
    fraction_options_json: '[{"id":"d","label":"Dose","quantity":50,"unit":"ML","price":9,"code":"D-5"}]',
  })
  // Matches "pao" as well but is inactive, so no search, code or count may bring it up.
  stockProduct({ name: 'Pão velho', active: 0, barcode: '444' })
})
afterEach(() => shop.close())

test('a code finds its one product, however it is written and whatever it stands for', async () => {
  const find = (query: string) => shop.invoke('pos:product-find', { query, exactOnly: true })
  expect(await find('0077')).toMatchObject({ name: 'Pão francês', effective_price: 10 })
  // One zero more than the barcode of "Item 2", which is 789100000014 without its punctuation.
  // Only punctuation may be ignored, not a digit.
  expect(await find('7891000000014')).toBeNull()
  expect(await find('789100000014')).toMatchObject({ name: 'Item 2' })
  expect(await find('222')).toMatchObject({ id: juice, fraction_sale_mode: 'package' })
  expect(await find('111')).toMatchObject({ id: juice, fraction_sale_mode: 'unit' })
  // The barcode belongs to the variant, so the answer is the shirt with the variant's own price
  // and stock: 59.9 instead of 49.9.
  expect(await find('333')).toMatchObject({ id: shirt, selected_variant_id: blue, price: 59.9, stock: 7 })
  // The portion's code was stored as "D-5"; case does not matter, and the portion's price comes
  // along.
  expect(await find('d-5')).toMatchObject({ id: rum, fraction_sale_mode: 'preset', fraction_preset_price: 9 })
  // Shared by two products, of one that is not for sale, of nobody, empty.
  expect(await Promise.all(['12345', '444', '999', ' '].map(find))).toEqual([null, null, null, null])
  expect(await shop.invoke('pos:product-find', { query: 'pao' })).toMatchObject({ name: 'Pão francês' })
})

test('a part of a code finds nothing to sell, a part of a name does', async () => {
  const found = async (query: string) => (await shop.invoke('pos:product-find', { query }))?.name
  // Each of these stands in the code of some product, so the index does match it. The match is
  // dropped because the words before the codes do not hold it.
  expect(await Promise.all(['00014', '7891000', '2345', 'D-'].map(found))).toEqual(Array(4).fill(undefined))
  // "Item 2" comes before "Item 10" in the grid and has "10" in its barcode, yet the name must
  // decide. "azul" is the name of a variant and finds the product it belongs to.
  expect(await Promise.all(['item 1', '10', 'azul'].map(found))).toEqual(['Item 10', 'Item 10', 'Camisa polo'])
})

const names = async (request: object) =>
  (await shop.invoke('pos:products-page', { pageSize: 30, ...request })).rows.map(row => row.name)

test('the grid searches every word without accents and follows the catalog at once', async () => {
  expect(await names({ search: 'caju SUCO' })).toEqual(['Suco de caju'])
  expect(await names({ search: 'azul' })).toEqual(['Camisa polo'])
  expect(await names({ search: 'pao', category: 'Padaria' })).toEqual(['Pão francês'])
  expect(await names({ search: 'item' })).toEqual(['Item 2', 'Item 10'])
  // A full code makes the answer exact: one row, without a search by words.
  expect(await shop.invoke('pos:products-page', { search: '77' })).toMatchObject({ total: 1, exact: true })

  shop.db.prepare('UPDATE products SET name = ? WHERE id = ?').run('Item 3', juice)
  shop.db.prepare('UPDATE products SET active = 0 WHERE barcode = ?').run('1-2345')
  // The same request was answered a moment ago, so the old page must not be served again. The
  // renamed juice has to move to its new place in the order, and "Item 10", now inactive, has to
  // go.
  expect(await names({ search: 'item' })).toEqual(['Item 2', 'Item 3'])
})

test('a change is found however it was written, and a product that was never sold stays behind those that were', async () => {
  // Builds the index first, so that the search for "manga" has to work from the recorded changes
  // and not from a full read.
  expect(await names({ search: 'caju' })).toEqual(['Suco de caju'])
  // The policy of this statement takes the place of every policy within its triggers.
  for (const name of ['Suco de uva', 'Suco de manga'])
    shop.db.prepare('UPDATE OR IGNORE products SET name = ? WHERE id = ?').run(name, juice)
  expect(await names({ search: 'manga' })).toEqual(['Suco de manga'])

  // In floating point 0.1 + 0.2 is not exactly 0.3, so adding both and taking them back can leave
  // a tiny remainder. With one, the cancelled Rum would rank before products that were never sold.
  // The juice keeps its sales and leads; behind it the favourite comes before the natural order.
  for (const id of [rum, juice])
    for (const quantity of [0.1, 0.2])
      await shop.invoke('sales:create', { items: [{ id, quantity }], payments: [cash(10 * quantity)] })
  shop.db.exec(
    `UPDATE sales SET status = 'cancelled' WHERE id IN (SELECT sale_id FROM sale_items WHERE product_id = ${rum})`,
  )
  expect((await names({ sort: 'best_sellers' })).slice(0, 3)).toEqual(['Suco de manga', 'Pão francês', 'Camisa polo'])
})

test('two products with one code are both shown, and neither is sold for the other', async () => {
  const twin = { name: 'Rum velho', sku: '88' }
  // Leading zeros do not count, so "088" and "88" are one code. With these triggers gone, the
  // table takes both products.
  shop.db.exec('DROP TRIGGER product_code_sku_insert_r406; DROP TRIGGER catalog_identity_products_insert422')
  stockProduct({ name: 'Rum novo', sku: '088' })
  stockProduct(twin)
  await expect(shop.invoke('pos:product-find', { query: '88' })).rejects.toThrow(
    'Código 88 repetido: Rum novo, Rum velho.',
  )
  expect(await names({ search: '88' })).toEqual(['Rum novo', 'Rum velho'])
})

test('the grid pages in natural order, by choice and by what sells best, with today’s stock', async () => {
  const all = ['Camisa polo', 'Item 2', 'Item 10', 'Pão francês', 'Rum', 'Suco de caju']
  expect(await names({})).toEqual(all)
  // Six products at four a page make two pages, so page 9 becomes page 2 and shows the last two.
  expect(await names({ page: 9, pageSize: 4 })).toEqual(['Rum', 'Suco de caju'])
  expect(await names({ sort: 'custom' })).toEqual(['Pão francês'])

  const sell = (id: number, quantity: number) =>
    shop.invoke('sales:create', { items: [{ id, quantity }], payments: [cash(10 * quantity)] })
  await sell(juice, 2)
  // Product 3 is "Item 2", the third one stocked.
  await sell(3, 5)
  // The two that were sold come first by quantity. The others all stand at zero: the favourite
  // leads, then the natural order decides.
  const best = ['Item 2', 'Suco de caju', 'Pão francês', 'Camisa polo', 'Item 10', 'Rum']
  expect(await names({ sort: 'best_sellers' })).toEqual(best)
  expect(await names({ sort: 'best_sellers', pageSize: 2, page: 2 })).toEqual(best.slice(2, 4))
  const [first] = (await shop.invoke('pos:products-page', { sort: 'best_sellers' })).rows
  expect(first).toMatchObject({ stock: 95, sales_quantity: 5 })

  shop.db.exec("UPDATE sales SET status = 'cancelled'")
  // With every sale cancelled all quantities are back at zero, and the favourite is first again.
  expect(await shop.invoke('pos:products-page', { sort: 'best_sellers', pageSize: 1 })).toMatchObject({
    rows: [{ name: 'Pão francês', sales_quantity: 0 }],
  })
})

test('after the clock was set back the grid’s prices are those of the new hour', async () => {
  const hour = async () => {
    const [first] = (await shop.invoke('pos:products-page', {})).rows
    return first!.price_schedule_context533.quotes[0]!.minute
  }
  const before = await hour()
  // Only the date is faked, so timers and promises go on working. The page cached by the first
  // call is now dated an hour ahead of the clock and must not pass for fresh.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 3_600_000 })
  try {
    expect(await hour()).toBeLessThan(before)
  } finally {
    vi.useRealTimers()
  }
})

test('the till opens with what it needs', async () => {
  const open = await shop.invoke('pos:bootstrap', {})
  expect(open).toMatchObject({ allowNegativeStock: true, cashStatus: { quick: true }, fiscal: { production: false } })
  expect(open.products).toHaveLength(6)
  expect(open.categories).toEqual([{ id: 'product-category:Padaria', name: 'Padaria', active: 1 }])
  expect(open.paymentMethods.filter(method => method.kind === 'pix').map(method => method.code)).toEqual(['pix_manual'])

  // An index that was warmed up must give the same order as one that a search reads for itself.
  await warmSearchIndex()
  expect(await names({ search: 'item' })).toEqual(['Item 2', 'Item 10'])
})

test('a product is edited at the till by who may, and a typed stock replaces what was still to be sent', async () => {
  const edit = (data: object, productId = 1) => shop.invoke('pos:product-quick-update', { productId, data })
  await expect(edit({ price: 11 })).rejects.toThrow('Seu funcionário não tem permissão para alterar este cadastro.')
  shop.login(ritaPin)
  // A movement still waiting to be sent. The typed stock of 5 is the whole balance, so this 3 must
  // not be added to it later; it is counted as retired.
  shop.db.exec("INSERT INTO stock_adjustments (product_id, quantity, created_at) VALUES (1, 3, '')")
  expect(await edit({ price: '11.499', stock: 5 })).toMatchObject({
    product: { price: 11.5, stock: 5 },
    stockMode: 'absolute',
    retiredPendingStockMovements: 1,
  })
  expect(productById(1)).toMatchObject({ cloud_stock_force: 1, name: 'Pão francês' })
  // The cloud must not give a barcode back that was taken off here.
  await edit({ barcode: '111222' })
  await edit({ barcode: '' })
  const cleared = `catalog_barcode_clear:${sharedCatalogKeyForProduct(productById(1)!)}` as const
  expect(getSetting(cleared)).toBe('111222')
  // Without an id the edit goes to product 1. Product 2 is "Item 10", which asks for a name that
  // differs from product 1's only in case and accents; product 5 is the shirt, whose stock belongs
  // to its variants.
  for (const [data, message, id] of [
    [{ name: ' ' }, 'Informe o nome do produto.'],
    [{ price: 0 }, 'Informe um preço de venda maior que zero.'],
    [{ cost: 'x' }, 'Informe um custo válido.'],
    [{ barcode: '333' }, 'Este código de barras já pertence à variação “Azul” do produto “Camisa polo”.'],
    [{ name: 'pao FRANCES' }, 'já identifica o produto “Pão francês”.', 2],
    [{ stock: 1 }, 'Este produto possui variações.', 5],
  ] as const)
    await expect(edit(data, id)).rejects.toThrow(message)
})
