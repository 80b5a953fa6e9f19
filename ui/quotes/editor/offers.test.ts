/*
 * Follows goods through one whole sale: rows are written straight into the shop's database, found
 * through the till's own search, turned into offers and then quote lines, saved, checked out and
 * sold. The quote's total and the sale's total have to agree, and the stock left at the end shows
 * which size, box or portion the till understood. The shop is opened inside the test and closed
 * after it, so the helpers work only once it has been assigned.
 */
import { afterEach, expect, test } from 'vitest'
import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { quoteItemToCartLine } from '../../checkout/documents/load/lines'
import { emptyQuote } from '../../shell/words/sale/quotes'
import { lineOfOffer, offersOf } from './offers'

let shop: Shop
afterEach(() => shop.close())

/**
 * Fields that are given win over the defaults, so a row can bring its own stock. The keys become
 * both the column names and the named parameters, and the returned row id links variants to their
 * product.
 */
const insert = (table: string, given: Record<string, unknown>): number => {
  const columns = { stock: 100, created_at: '', updated_at: '', ...given }
  const names = Object.keys(columns)
  const sql = `INSERT INTO ${table} (${names.join(', ')}) VALUES (${names.map(name => `@${name}`).join(', ')})`
  return Number(shop.db.prepare(sql).run(columns).lastInsertRowid)
}

const search = async (text: string) =>
  (await shop.invoke('pos:products-page', { search: text, pageSize: 12 })).rows.flatMap(offersOf)

test('every size, box and portion that is offered comes to the till as itself and is sold', async () => {
  shop = await openShop({ login: ritaPin })
  await shop.invoke('cash:open', { openingAmount: 0 })
  const shirt = insert('products', { name: 'Camisa', price: 40 })
  insert('product_variants', { product_id: shirt, name: 'Azul M', price: 50, barcode: '7891000000014' })
  insert('product_variants', { product_id: shirt, name: 'Azul G', price: 0 })
  insert('product_variants', { product_id: shirt, name: 'Fora de linha', price: 9, active: 0 })
  insert('products', {
    name: 'Refresco',
    price: 4,
    sku: 'REF',
    package_quantity: 12,
    sale_package_unit: 'FD',
    sale_package_price: 40,
    fraction_sale_enabled: 1,
    fraction_options_json: JSON.stringify([{ id: 'meia', label: 'Meia dúzia', quantity: 6, price: 21, code: 'M6' }]),
  })
  insert('products', { name: 'Arroz', price: 30, promotion_enabled: 1, promotion_price: 27 })

  const offers = [...(await search('Camisa')), ...(await search('Refresco')), ...(await search('Arroz'))]
  // Azul G has a price of 0 and takes the shirt's 40, the inactive variant is left out, and Arroz
  // keeps its list price of 30 beside the promotional 27.
  expect(offers.map(({ name, unit, listPrice, price }) => [name, unit, listPrice, price])).toEqual([
    ['Camisa • Azul G', 'UN', 40, 40],
    ['Camisa • Azul M', 'UN', 50, 50],
    ['Refresco', 'FD', 40, 40],
    ['Refresco', 'UN', 4, 4],
    ['Refresco • Meia dúzia', 'UN', 21, 21],
    ['Arroz', 'UN', 30, 27],
  ])
  expect((await search('7891000000014')).map(({ name }) => name)).toEqual(['Camisa • Azul M'])

  const { id } = await shop.invoke('quotes:save', {
    ...emptyQuote(),
    id: undefined,
    customerId: null,
    customerName: 'Ana',
    items: offers.map(lineOfOffer),
  })
  const { quote, products } = await shop.invoke('quotes:checkout', { id })
  const items = quote.items.map((item, at) => quoteItemToCartLine(item, at + 1, id, products))
  const sale = {
    quoteId: id,
    items,
    payments: [{ methodCode: 'cash', amount: quote.total, receivedAmount: quote.total }],
  } as unknown as SalePayload
  const sold = (await shop.invoke('sales:create', sale)) as SaleResult
  // One of each offer: 40 + 50 + 40 + 4 + 21 + 27 = 182.
  expect([quote.total, sold.total]).toEqual([182, 182])
  const stock = (name: string) => shop.db.prepare('SELECT stock FROM products WHERE name = ?').pluck().get(name)
  // The box takes 12, the single unit 1 and the half dozen 6, which leaves 81.
  expect(stock('Refresco')).toBe(100 - 12 - 1 - 6)
  // In the order of insertion: one sold of each active size, none of the inactive one.
  expect(shop.db.prepare('SELECT stock FROM product_variants ORDER BY id').pluck().all()).toEqual([99, 99, 100])
})
