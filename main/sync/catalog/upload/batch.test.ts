/*
 * Checks what the catalog upload sends, when it sends it again and what it writes back to the
 * local rows. Each test opens a shop with a simulated cloud, puts products straight into the
 * database, builds a batch and mostly sends it, then compares the cloud's catalog with the local
 * row. Building alone shows what would go out next, so an empty batch means that the cloud is up
 * to date.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShopWithPhotos, sha256, webp } from '../../../../tests/photo-shop'
import { openShop, ritaPin, type Shop } from '../../../../tests/shop'
import { bulkUpdateProducts } from '../../../catalog/bulk/update'
import { productById } from '../../../catalog/product-rows'
import { tenantAssetDirectory } from '../../../database/companies/active-account'
import { setSetting } from '../../../frame/settings'
import { stockProduct, stockVariant } from '../../../sale/sale-fixtures'
import { sharedCatalogMetadataHash, sharedCatalogRecordOf } from '../payload'
import { buildSharedCatalogBatch } from './batch'
import { sendCatalogBatch } from './send'
import { syncSharedCatalog } from './sync'

/**
 * Kept outside the tests so that one of them can put another shop in its place and afterEach still
 * closes the right one.
 */
let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
})
afterEach(() => shop.close())

/**
 * Builds without sending, so it can be asked repeatedly what is due; push below also hands the
 * batch to the cloud.
 */
const built = async (productIds: number[]) => (await buildSharedCatalogBatch(300, 0, { productIds })).batch
const push = async (productIds: number[]) => sendCatalogBatch(await buildSharedCatalogBatch(300, 0, { productIds }))
const recipe = (id: number, name = 'Pão') =>
  JSON.stringify([{ componentProductId: id, componentName: name, quantity: 1.5, unit: 'UN' }])

test('what the cloud has is sent again only after a change; stock alone is none', async () => {
  const id = stockProduct({ name: 'Pão', barcode: '789' })
  stockVariant({ product_id: id, name: 'Grande' })
  const combo = stockProduct({ name: 'Café completo', recipe_enabled: 1, recipe_items_json: recipe(id) })
  // No product has the id 999, so this combo has a part without a key and cannot travel: of three
  // products only two are accepted.
  const orphan = stockProduct({ name: 'Velho', recipe_enabled: 1, recipe_items_json: recipe(999, 'Sumiu') })
  const all = [id, combo, orphan]
  expect(await push(all)).toMatchObject({ acceptedCount: 2, conflicts: [], unanswered: 0 })
  const { catalog } = shop.cloud.state.companies[0]!
  const key = productById(id)!.cloud_sync_key!
  // The number that the Host's people type is the product's code at every till.
  expect(catalog.get(key)!.product.sku).toBe(String(id))
  expect(productById(id)!.sku).toBe('')
  const sent = catalog.get(productById(combo)!.cloud_sync_key!)!.product
  expect(JSON.parse(String(sent.recipe_items_json))).toMatchObject([{ componentCatalogKey: key, quantity: 1.5 }])
  expect(JSON.parse(String(sent.storefront_combo_items_json))).toMatchObject([{ code: key, description: '1,5 UN' }])

  // Touches all rows, with a date far ahead, so that they look freshly edited; the batch must
  // still be empty because only the stock differs.
  shop.db.prepare("UPDATE products SET stock = 3, updated_at = '2099'").run()
  expect(await built(all)).toEqual([])
  // The barcode that was taken away is remembered under the product's key, and the next item
  // carries it as clearBarcode.
  setSetting(`catalog_barcode_clear:${key}`, '789')
  shop.db.prepare('UPDATE products SET barcode = NULL WHERE id = ?').run(id)
  const [changed] = await built(all)
  expect(changed!.item).toMatchObject({ catalogKey: key, stockMode: 'preserve', clearBarcode: '789' })
})

test('what is changed after the clock was set back reaches the cloud, too', async () => {
  const id = stockProduct({ name: 'Pão', price: 5 })
  await syncSharedCatalog()
  // Only Date is faked, one hour back; real timers keep running, so the sync can still wait and
  // finish. The edit is thus stamped earlier than the sync before it.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 3_600_000 })
  try {
    bulkUpdateProducts({ ids: [id], changes: { price: 6 } })
    // No ids are given here, so the sync has to find the edited product by itself.
    await syncSharedCatalog()
  } finally {
    vi.useRealTimers()
  }
  const { catalog } = shop.cloud.state.companies[0]!
  expect(catalog.get(productById(id)!.cloud_sync_key!)!.product.price).toBe(6)
})

test('a product that is edited while it is on its way goes out again', async () => {
  const id = stockProduct({ name: 'Pão' })
  // The late answer leaves a gap between the request and its acceptance, in which the edit below
  // falls.
  shop.cloud.when('/api/sync/catalog/push', { late: 300 })
  // Not awaited yet: the row has to change while the push is still open.
  const pushed = buildSharedCatalogBatch(300, 0, { productIds: [id] }).then(made => sendCatalogBatch(made))
  await vi.waitFor(() => expect(shop.cloud.calls.at(-1)?.route).toBe('/api/sync/catalog/push'), 5000)
  shop.db.prepare("UPDATE products SET name = 'Pão francês' WHERE id = ?").run(id)
  expect(await pushed).toMatchObject({ acceptedCount: 1 })
  // The revision is taken over from the answer, but cloud_synced_at stays empty because the
  // accepted content is no longer what the row holds. That keeps the product due.
  expect(productById(id)).toMatchObject({ name: 'Pão francês', cloud_revision: 1, cloud_synced_at: '' })
  expect(await built([id])).toHaveLength(1)
})

test('a record that comes back has the hash that it left with', async () => {
  // Values that are easily written differently on the way: outer spaces, quotes,
  // 0.30000000000000004, a number in exponent form, a line separator and a backslash.
  const id = stockProduct({ name: ' Pão "doce" ½ ', price: 0.1 + 0.2, stock_in_use: 1e-7, notes: 'a\u2028b\\' })
  // JavaScript lists integer-like keys first, so these come out as 2, 10, z, cor whatever order
  // they were written in.
  const attributes = { z: 1, 10: 'dez', 2: 'dois', cor: 'Azul' }
  // The sort orders are 5, 4 and 3, the reverse of the order of insertion, and the last variant
  // has no name.
  for (const [sort_order, name] of ['Médio', 'Grande', ''].entries())
    stockVariant({ product_id: id, name, sort_order: 5 - sort_order, attributes_json: JSON.stringify(attributes) })
  await push([id])
  const product = productById(id)!
  const here = sharedCatalogMetadataHash(sharedCatalogRecordOf(product))
  expect(product.cloud_payload_hash).toBe(here)
  const hashWith = (change: object) => sharedCatalogMetadataHash(sharedCatalogRecordOf({ ...product, ...change }))
  // Stock is no part of this hash, so a sale does not make the record look changed; stock_in_use
  // and min_stock are part of it.
  expect(hashWith({ stock: 4 })).toBe(here)
  expect(hashWith({ stock_in_use: 4 })).not.toBe(here)
  expect(hashWith({ min_stock: 4 })).not.toBe(here)
})

test('photos go up with their product, a few at a time, and again when their file changes', async () => {
  // The shop from beforeEach is closed first, since the variable is about to point to another one.
  await shop.close()
  const withPhotos = await openShopWithPhotos()
  shop = withPhotos.shop
  const photo = (name: string, seed: number) => {
    const folder = tenantAssetDirectory('product-images')
    mkdirSync(folder, { recursive: true })
    const path = join(folder, `${name}.webp`)
    writeFileSync(path, webp(4, 3, seed))
    return path
  }
  const id = stockProduct({ name: 'Pão', image_path: photo('pao', 1) })
  stockVariant({ product_id: id, name: 'Grande', image_path: photo('grande', 2) })
  stockProduct({ name: 'Bolo', image_path: photo('bolo', 3) })
  const send = async () => {
    // At most two photos go in a round. The first product uses up both, its own and its variant's,
    // so the second waits for the next round although 120 products would fit.
    const made = await buildSharedCatalogBatch(120, 2)
    if (made.batch.length) await sendCatalogBatch(made)
    return [made.batch.length, made.uploadCount]
  }
  expect([await send(), await send(), await send()]).toEqual([
    [1, 2],
    [1, 1],
    [0, 0],
  ])
  const [row] = withPhotos.cloud.state.companies[0]!.catalog.values()
  expect(row).toMatchObject({
    imageSha256: sha256(webp(4, 3, 1)),
    product: { variants: [{ imageSha256: sha256(webp(4, 3, 2)) }] },
  })
  // The path stays the same and only the content differs. One upload is expected, so the product's
  // own unchanged photo is not sent along.
  photo('grande', 4)
  shop.db.exec("UPDATE product_variants SET updated_at = '2099'")
  expect([await send(), await send()]).toEqual([
    [1, 1],
    [0, 0],
  ])
  // afterEach closes only the shop, so this cloud is closed here.
  await withPhotos.cloud.close()
})
