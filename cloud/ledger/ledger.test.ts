/*
 * Checks the stock ledger from outside: a Host uploads products, a till and the Host send sales
 * and movements, and the expected stock is read from the company's state or from the answer. The
 * small builders below make the rows that the sync routes take, and their `fields` override what
 * they fill in. Each test starts a cloud of its own, and its numbers follow from the exact order
 * of uploads, pulls and sales.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { twoComputers } from '../computer'
import type { Json } from '../state'

let { cloud, company, host, till }: Awaited<ReturnType<typeof twoComputers>> = {} as never
beforeEach(async () => {
  ;({ cloud, company, host, till } = await twoComputers({ https: false }))
})
afterEach(() => cloud.close())

const rice = 'a'.repeat(64)
const shirt = 'b'.repeat(64)
const [small, large] = ['1'.repeat(64), '2'.repeat(64)]
/**
 * The base revision is read when the item is built, and is 0 for a product that the catalog lacks.
 * Build it right before its upload: one built earlier may be refused as stale.
 */
const item = (catalogKey: string, product: Json, fields: Json = {}) => ({
  catalogKey,
  baseRevision: company.catalog.get(catalogKey)?.revision ?? 0,
  stockMode: 'replace',
  product: { name: catalogKey[0], stock: 10, variants: [], ...product },
  ...fields,
})
const upload = (products: Json[], fields: Json = {}) => host.post('/api/sync/catalog/push', { products, ...fields })
const stockOf = (key: string) => company.catalog.get(key)!.product.stock

const line = (itemKey: string, quantity: number, catalogKey = rice, fields: Json = {}) => ({
  ...{ itemKey, catalogKey, quantity },
  ...fields,
})
/**
 * The key is the line's key with `:stock` behind it, which is how the ledger finds the line that a
 * movement belongs to. A sale passes a negative delta.
 */
const movement = (itemKey: string, delta: number, catalogKey = rice, fields: Json = {}) => ({
  ...{ movementKey: `${itemKey}:stock`, itemKey, catalogKey, measure: 'stock', delta },
  ...fields,
})
/**
 * Sending the same uuid again edits that sale instead of adding another.
 */
const sell = (from: typeof till, uuid: string, itemKey: string, quantity: number, fields: Json = {}) => {
  const inventory = { syncUuid: uuid, items: [line(itemKey, quantity)], stockMovements: [movement(itemKey, -quantity)] }
  return from.post('/api/sync/push', { inventorySales: [{ ...inventory, ...fields }] })
}

test('an edited sale gives back the lines that it no longer has, and a cancelled one all of them', async () => {
  await upload([item(rice, {}), item(shirt, {})])
  await sell(till, 's', 'old', 3)
  const edited = await sell(till, 's', 'new', 1)
  // Two movements count as applied: the 3 of line `old` come back and the 1 of line `new` goes
  // out, so 10 - 3 + 3 - 1 leaves 9.
  expect(edited).toMatchObject({ catalogStock: { acceptedSales: ['s'], applied: 2, pullFromRevision: 3 } })
  expect(stockOf(rice)).toBe(9)

  // The product has left the till's catalog: the line is among the sale's own alone, and is sold all the same.
  const gone = { items: [], stockMovements: [] }
  const sales = [{ syncUuid: 's', items: [{ itemKey: 'new' }] }]
  await till.post('/api/sync/push', { sales, inventorySales: [{ syncUuid: 's', ...gone }] })
  expect(stockOf(rice)).toBe(9)
  await sell(till, 's', 'new', 1, { status: 'cancelled' })
  expect(stockOf(rice)).toBe(10)
})

test('a Host that sends its whole catalog anew keeps what the others sold since it read theirs', async () => {
  await upload([item(rice, {})])
  await sell(till, 's1', 'i1', 1)
  // This pull tells the cloud what the Host knows: the till's first sale, but not the second,
  // which follows.
  await host.get('/api/sync/catalog/pull', { since: '0' })
  await sell(till, 's2', 'i2', 2)
  expect(await host.post('/api/sync/catalog/host-stage')).toMatchObject({ currentRevision: 3 })
  await sell(host, 's3', 'i3', 4)
  // What the Host has is without its own sale and the first of the till's.
  const anew = { ...item(rice, { stock: 5 }), baseRevision: 0 }
  // The Host's 5 is 10 less its own 4 and the till's first 1. The till's later 2 are put on top,
  // which gives 3. The second upload must give 3 again, since the later moves are replayed on the
  // stock sent and not on the stock kept.
  for (let time = 0; time < 2; time++) await upload([anew], { authoritative: true })
  expect(stockOf(rice)).toBe(3)

  // What was counted at the shelf holds as it is.
  await upload([item(rice, { stock: 30 })])
  expect(stockOf(rice)).toBe(30)
})

test('sizes add up to their product, under old codes, new ones, and none', async () => {
  const size = (catalogKey: string, name: string, stock: number) => ({ catalogKey, name, stock, active: 1 })
  await upload([item(shirt, { stock: 9, variants: [size(small, 'P', 4), size(large, 'G', 5)] })])
  // The zeros must not count: with `preserve` the sizes keep their 4 and 5, and only the name of
  // the first changes.
  const renamed = { variants: [size(small, 'Pequena', 0), size(large, 'G', 0)] }
  await upload([item(shirt, renamed, { stockMode: 'preserve' })])

  const moved = (key: string, variantKey: string) => movement(key, -1, shirt, { variantKey })
  // The old name `p` still finds the renamed size, `g` finds its own, and a movement without a
  // code falls to the first active size. That leaves 4 - 2 = 2 and 5 - 1 = 4. No size answers to
  // `gg`, so its -1 is set aside and the product stays at 6.
  const stockMovements = [moved('1', 'name:p'), moved('2', 'name:g'), moved('3', ''), moved('4', 'name:gg')]
  await till.post('/api/sync/push', { stockMovements })
  const known = () => company.catalog.get(shirt)!.product
  expect(known()).toMatchObject({ stock: 6, variants: [{ stock: 2 }, { stock: 4 }] })

  // A size that was sold before the cloud heard of it.
  const grown = { variants: [...renamed.variants, size('3'.repeat(64), 'GG', 7)] }
  // The new size starts with the -1 that was set aside and not with the 7 sent, so the sum is 2 +
  // 4 - 1 = 5.
  await upload([item(shirt, grown, { stockMode: 'preserve' })])
  expect(known()).toMatchObject({ stock: 5, variants: [{ stock: 2 }, { stock: 4 }, { stock: -1 }] })
})

test('a recipe opens a package, as the till does', async () => {
  await upload([item(rice, { stock: 3, stock_in_use: 200, unit: 'UN', package_quantity: 1, package_unit: 'KG' })])
  // A recipe component counts in packages: half of 1 KG is 500 G, which raises `stock_in_use` from
  // 200 to 700 while the stock stays 3.
  const stockMovements = [movement('i', -0.5, rice, { kind: 'recipe_component', baseUnit: 'G' })]
  await till.post('/api/sync/push', { inventorySales: [{ syncUuid: 's', items: [line('i', 1)], stockMovements }] })
  expect(company.catalog.get(rice)!.product).toMatchObject({ stock: 3, stock_in_use: 700 })
})

test('a product that changed in the cloud meanwhile, or takes the code of another, comes back', async () => {
  await upload([item(rice, { barcode: '1' }), item(shirt, { barcode: '2' })])
  // The first upload put rice at revision 1, so a base of 0 is out of date.
  const stale = { ...item(rice, { barcode: '1', name: 'Arroz' }), baseRevision: 0 }
  const taking = item(large, { barcode: '2' })
  expect(await upload([stale, taking])).toMatchObject({
    acceptedCount: 0,
    conflicts: [
      { catalogKey: rice, revision: 1, product: { name: 'a' }, reason: 'base_revision' },
      { catalogKey: large, reason: 'barcode_taken', error: 'Código de barras 2 já pertence ao produto b.' },
    ],
  })
  // Two products that swap their codes take nobody's.
  expect(await upload([item(rice, { barcode: '2' }), item(shirt, { barcode: '1' })])).toMatchObject({
    acceptedCount: 2,
  })
})
