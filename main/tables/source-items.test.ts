import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { stockProduct } from '../sale/sale-fixtures'
import { collectTableItemReferenceIds, reconcileTableItemReferences, tableItemIdFromLineKey } from './source-items'
import type { TableItem } from './types'

const row = (id: number, item_name = 'Prato', more: Partial<TableItem> = {}) =>
  ({ id, item_name, product_id: 1, notes: '', created_at: `t${id}`, ...more }) as TableItem

test('a line names its stored row in several ways', () => {
  const keys = ['table-item:12', 'TABLE-ROW:12', 'table-row:12:3', 'table-row-12', 'table-item:', null]
  expect(keys.map(tableItemIdFromLineKey)).toEqual([12, 12, 12, 0, 0, 0])
  const lines = [
    { tableItemId: 3, lineKey: 'table-item:4' },
    { table_item_id: 4, returnableSourceTableItemId: '3' },
    {},
  ]
  expect(collectTableItemReferenceIds([...lines, { tableItemId: -1 }, { tableItemId: 2.5 }])).toEqual([3, 4])
})

test('each line continues one stored row; the same dish twice is two rows', () => {
  const dish = { productId: 1, name: ' PRATO ' }
  const continued = (lines: object[], options?: { matchByIdentity: boolean }) =>
    reconcileTableItemReferences(
      lines.map((line): { tableItemId?: unknown } => ({ ...line })),
      [row(5), row(6)],
      options,
    ).map(({ tableItemId }) => tableItemId)
  expect(continued([dish, dish, dish])).toEqual([5, 6, undefined])
  expect(continued([dish, dish], { matchByIdentity: false })).toEqual([undefined, undefined])
  const sentAgain = { ...dish, addedAt: 't6', addedAtProvided: true }
  expect(continued([sentAgain, sentAgain], { matchByIdentity: false })).toEqual([6, undefined])
  expect(continued([{ tableItemId: 6 }, { tableItemId: 6, lineKey: 'table-row:5' }])).toEqual([6, 5])
  expect(
    continued([
      { ...dish, notes: 'sem sal' },
      { ...dish, variant_name: 'G', variant_id: 2 },
    ]),
  ).toEqual([undefined, undefined])

  const lines = [
    { ...dish, addedAtProvided: false },
    { ...dish, addedAt: 'own', addedAtProvided: true },
  ]
  expect(reconcileTableItemReferences(lines, [row(5), row(6)])).toMatchObject([{ addedAt: 't5' }, { addedAt: 'own' }])
})

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: '1234' })
})
afterEach(() => shop.close())

test('a stored line finds its product of today, and never a similar one', async () => {
  const gone = stockProduct({ name: 'Pão de Queijo', barcode: '789', active: 0, deleted_at: 'x' })
  const bread = stockProduct({ name: 'PAO DE QUEIJO', sku: 'PQ' })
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
  const before = changes.get()
  await detail()
  expect(changes.get()).toBe(before)
})
