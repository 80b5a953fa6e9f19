/*
 * Runs the catalog push against a test shop with a simulated cloud, opened anew for each test. The
 * first test follows products from their first upload through a change of stock to a cleared
 * barcode; the second edits one while its request is under way. Both look at the rows and at the
 * next batch, since that is where a wrong acknowledgement would show.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../../tests/shop'
import { productById } from '../../../catalog/product-rows'
import { setSetting } from '../../../frame/settings'
import { tenantRequestContext } from '../../../frame/tenant-context'
import { stockProduct, stockVariant } from '../../../sale/sale-fixtures'
import { buildSharedCatalogBatch, pushSharedCatalogBatch } from './push-products'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
})
afterEach(() => shop.close())

const push = async (ids: number[]) => pushSharedCatalogBatch(await buildSharedCatalogBatch(ids), tenantRequestContext())
const recipe = (id: number) =>
  JSON.stringify([{ componentProductId: id, componentName: 'Pão', quantity: 1.5, unit: 'UN' }])

test('what the cloud has is sent again only after a change; stock alone is none', async () => {
  const id = stockProduct({ name: 'Pão', barcode: '789' })
  stockVariant({ product_id: id, name: 'Grande' })
  const combo = stockProduct({ name: 'Café completo', recipe_enabled: 1, recipe_items_json: recipe(id) })
  // Its recipe names a product 999 that the shop lacks, so it is left out of the batch: three ids
  // go in, two are accepted, and there is no conflict.
  const orphan = stockProduct({ name: 'Velho', recipe_enabled: 1, recipe_items_json: recipe(999) })
  const all = [id, combo, orphan]
  expect(await push(all)).toMatchObject({ acceptedCount: 2, applied: 2, conflicts: [] })
  const { catalog } = shop.cloud.state.companies[0]!
  const key = productById(id)!.cloud_sync_key!
  const sent = catalog.get(productById(combo)!.cloud_sync_key!)!.product
  // Components travel under their catalog key, as local ids mean nothing to the cloud.
  expect(JSON.parse(String(sent.recipe_items_json))).toMatchObject([{ componentCatalogKey: key, quantity: 1.5 }])
  expect(JSON.parse(String(sent.storefront_combo_items_json))).toMatchObject([{ code: key, description: '1,5 UN' }])

  // Stock and date change in every row, but the hash that decides doesn't move, so the batch is
  // empty.
  shop.db.prepare("UPDATE products SET stock = 3, updated_at = '2099'").run()
  expect(await buildSharedCatalogBatch(all)).toEqual([])
  setSetting(`catalog_barcode_clear:${key}`, '789')
  shop.db.prepare('UPDATE products SET barcode = NULL WHERE id = ?').run(id)
  const [built] = await buildSharedCatalogBatch(all)
  // The first push was acknowledged, so the stock is now preserved; the old barcode goes along for
  // the cloud to clear.
  expect(built!.item).toMatchObject({ catalogKey: key, stockMode: 'preserve', clearBarcode: '789' })
})

test('a product that is edited while it is on its way goes out again', async () => {
  const id = stockProduct({ name: 'Pão' })
  shop.cloud.when('/api/sync/catalog/push', { late: 50 })
  // Not awaited yet: the batch is already built, and the late answer leaves time for the edit
  // below.
  const pushed = pushSharedCatalogBatch(await buildSharedCatalogBatch([id]), tenantRequestContext())
  shop.db.prepare("UPDATE products SET name = 'Pão francês' WHERE id = ?").run(id)
  expect(await pushed).toMatchObject({ acceptedCount: 1, applied: 0 })
  // The cloud's revision is taken over, but the empty sync date keeps the product pending. Had the
  // answer been applied in full, the new name would never go up.
  expect(productById(id)).toMatchObject({ name: 'Pão francês', cloud_revision: 1, cloud_synced_at: '' })
  expect(await buildSharedCatalogBatch([id])).toHaveLength(1)
})
