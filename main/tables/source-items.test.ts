/*
 * Runs source item matching through the shop's channels against a shop opened anew for each test.
 * The first test feeds in stored lines and checks which product each finds and by which mark; the
 * second reads a tab twice to see its row relinked once.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { stockProduct } from '../sale/sale-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: '1234' })
})
afterEach(() => shop.close())

test('a stored line finds its product of today, and never a similar one', async () => {
  // Switched off and deleted, so its id alone settles nothing and the line's name or sku must lead
  // to the bread.
  const gone = stockProduct({ name: 'Pão de Queijo', barcode: '789', active: 0, deleted_at: 'x' })
  const bread = stockProduct({ name: 'PAO DE QUEIJO', sku: 'PQ' })
  // Two products share this name, so 'Suco' alone stays ambiguous, while sku 'S' picks the first.
  const [one, other] = [stockProduct({ name: 'Suco', sku: 'S' }), stockProduct({ name: 'Suco', sku: 's2' })]
  const items = [
    { product_id: bread, name: 'Outro nome' },
    { product_id: gone, item_name: 'Pão de Queijo' },
    { product_id: gone, product_sku: 'pq' },
    { product_id: 999, name: 'Suco' },
    { name: 'Suco', sku: 'S' },
    { name: 'Bolo' },
  ]
  const found = await shop.invoke('pos:resolve-source-items', { items })
  expect(found.map(item => [item.catalog_match_status, item.catalog_product?.id])).toEqual([
    ['tableProductId', bread],
    ['foldedName', bread],
    ['sku', bread],
    ['ambiguous:name', undefined],
    ['sku', one],
    ['missing', undefined],
  ])
  expect(found[1]).toMatchObject({ item_name: 'Pão de Queijo', product_local_id: bread, sku: 'PQ' })
  expect(other).toBeGreaterThan(one)
  // Lines past the 500th are dropped without an error: 600 go in, 500 come back.
  const many = { items: Array.from({ length: 600 }, () => ({ name: 'Bolo' })) }
  expect(await shop.invoke('pos:resolve-source-items', many)).toHaveLength(500)
})

test('a tab follows its products; a second look writes nothing', async () => {
  const gone = stockProduct({ name: 'Café', active: 0 })
  const coffee = stockProduct({ name: 'Cafe', sku: 'C' })
  shop.db.exec(`INSERT INTO restaurant_tables (id, code, name, created_at, updated_at) VALUES (1, '1', 'Mesa 1', '', '');
    INSERT INTO restaurant_table_items (table_id, product_id, item_name, unit_price, total, created_at, updated_at)
    VALUES (1, ${gone}, 'Café', 5, 5, '', '')`)
  const detail = () => shop.invoke('delivery:table:detail', { id: 1 })
  expect((await detail()).items).toMatchObject([{ product_id: coffee, name: 'Cafe', product_sku: 'C', price: 5 }])
  const changes = shop.db.prepare('SELECT total_changes()').pluck()
  // SQLite counts changed rows per connection, so an equal count after the second read proves that
  // it wrote nothing.
  const before = changes.get()
  await detail()
  expect(changes.get()).toBe(before)
})
