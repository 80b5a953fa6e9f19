import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { sharedCatalogKeyForProduct } from '../../catalog/keys/keys'
import {
  ensureSharedCatalogKeys,
  ensureVariantCloudSyncKeys,
  releaseProductCloudKeyForCanonical,
} from '../../catalog/keys/product-binding'
import { productById } from '../../catalog/product-rows'
import { setSetting } from '../../frame/settings'
import { sha256 } from '../../frame/sha256'
import { inTurns } from '../../frame/turns'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { localizeSharedCatalogRecipePayload, reconcileSharedCatalogRecipeIdentities } from './recipes'
import { compactProductTombstones } from './tombstones'

let shop: Shop
beforeEach(async () => {
  shop = await openShop()
})
afterEach(() => shop.close())

test.each([
  [{ cloud_sync_key: 'A'.repeat(64), id: 1 }, 'a'.repeat(64)],
  [{ id: 1, barcode: '789' }, sha256('host-product-id:1')],
  [{ barcode: 'AB12', sku: 'x' }, sha256('barcode:AB12')],
  [{ sku: 'AB-12' }, sha256('sku:ab 12')],
  [{ name: ' Café-Moído ', category: 'Bebidas', unit: 'KG' }, sha256('identity:cafe moido|bebidas|kg')],
])('%o has a key of its own', (product, key) => {
  expect(sharedCatalogKeyForProduct(product)).toBe(key)
})

test('every product and variant gets a key that no other one has, and a key goes to whom it truly names', async () => {
  const first = stockProduct({ name: 'Pão' })
  const second = stockProduct({ name: 'Bolo' })
  shop.db.prepare('UPDATE products SET cloud_sync_key = ? WHERE id = ?').run(sha256(`host-product-id:${second}`), first)
  const loud = stockProduct({ name: 'Café', cloud_sync_key: 'AB'.repeat(32), cloud_revision: 3 })
  const gone = stockProduct({ name: 'Velho', deleted_at: '2026' })
  for (const name of ['P', 'P']) stockVariant({ product_id: first, name })
  expect([await ensureSharedCatalogKeys(), await ensureVariantCloudSyncKeys()]).toEqual([2, 2])
  expect([await ensureSharedCatalogKeys(), await ensureVariantCloudSyncKeys()]).toEqual([0, 0])
  expect(productById(second)!.cloud_sync_key).toBe(sha256(`${sha256(`host-product-id:${second}`)}|local:${second}|1`))
  expect([productById(loud)!.cloud_sync_key, productById(gone)!.cloud_sync_key]).toEqual(['ab'.repeat(32), ''])

  expect(releaseProductCloudKeyForCanonical('AB'.repeat(32), first)).toEqual({ changed: 1, ids: [loud] })
  expect(productById(loud)).toMatchObject({ cloud_sync_key: '', cloud_revision: 0, cloud_stock_force: 1, stock: 100 })
  expect(releaseProductCloudKeyForCanonical('ab', 0).changed).toBe(0)
})

const part = (more: object) => ({ componentName: 'Pão', componentUnit: 'UN', quantity: 2, unit: 'UN', ...more })
const recipeOf = (row: { recipe_items_json?: unknown }) => JSON.parse(String(row.recipe_items_json))

test('a combo that arrives before its parts finds them once they are there', () => {
  setSetting('device_role', 'terminal')
  const key = 'c'.repeat(64)
  const received = {
    recipe_enabled: 1,
    recipe_items_json: JSON.stringify([part({ componentCatalogKey: key, componentProductId: 1 })]),
  }
  const namesake = stockProduct({ name: 'Outro' })
  const stored = localizeSharedCatalogRecipePayload(received)
  expect(recipeOf(stored)).toMatchObject([{ componentCatalogKey: key, legacyComponentProductId: 1 }])
  const combo = stockProduct({ name: 'Cesta', recipe_enabled: 1, recipe_items_json: String(stored.recipe_items_json) })
  expect(reconcileSharedCatalogRecipeIdentities()).toBe(0)
  const bread = stockProduct({ name: 'Pão francês', cloud_sync_key: key })
  expect(reconcileSharedCatalogRecipeIdentities()).toBe(1)
  expect(recipeOf(productById(combo)!)).toMatchObject([{ componentProductId: bread, componentName: 'Pão francês' }])

  // Who merely takes the name of a part doesn't take its place.
  shop.db.prepare("UPDATE products SET cloud_sync_key = '' WHERE id = ?").run(bread)
  shop.db.prepare("UPDATE products SET name = 'Pão francês' WHERE id = ?").run(namesake)
  const own = JSON.stringify([{ componentProductId: bread, componentName: 'Pão francês', quantity: 1, unit: 'UN' }])
  shop.db.prepare('UPDATE products SET recipe_items_json = ? WHERE id = ?').run(own, combo)
  expect(reconcileSharedCatalogRecipeIdentities()).toBe(0)
})

test('numbers alone never take the place of a recipe that the Host has', () => {
  const id = stockProduct({ name: 'Pão' })
  const local = { recipe_items_json: JSON.stringify([part({ componentProductId: id })]) }
  const received = { recipe_enabled: 1, recipe_items_json: '[{"componentProductId":77,"quantity":1}]' }
  expect(localizeSharedCatalogRecipePayload(received, local).recipe_items_json).toBe(local.recipe_items_json)
  setSetting('device_role', 'terminal')
  expect(recipeOf(localizeSharedCatalogRecipePayload(received, local))).toMatchObject([
    { legacyComponentProductId: 77 },
  ])
})

test('of a thousand deleted products those stay that something names or whose deletion is still to be told', async () => {
  const gone = { deleted_at: '2026', active: 0 }
  const told = { cloud_revision: 4, cloud_payload_hash: 'x', cloud_synced_at: '2027' }
  const key = (at: number) => String(at).padStart(64, '0')
  for (let at = 0; at < 1000; at++) stockProduct({ ...gone, ...told, name: `Velho ${at}`, cloud_sync_key: key(at) })
  const container = stockProduct({ ...gone, ...told, name: 'Garrafa' })
  stockProduct({ name: 'Cerveja', return_product_id: container })
  stockProduct({ ...gone, name: 'Por contar', cloud_revision: 4, cloud_sync_key: key(2000) })
  for (const at of [2001, 2002]) stockProduct({ ...gone, name: 'Repetido', cloud_sync_key: key(at) })
  stockProduct({ ...gone, name: 'Sem chave' })
  const sold = stockProduct({ ...gone, ...told, name: 'Vendido' })
  shop.db
    .prepare(
      "INSERT INTO stock_adjustments (product_id, quantity, previous_stock, new_stock, reason, created_at) VALUES (?, 1, 0, 1, '', '')",
    )
    .run(sold)
  await inTurns(compactProductTombstones(shop.db) as Generator<unknown, void>)
  expect(shop.db.prepare('SELECT name FROM products ORDER BY id').pluck().all()).toEqual([
    'Garrafa',
    'Cerveja',
    'Por contar',
    'Repetido',
    'Vendido',
  ])
  expect(shop.db.pragma('foreign_keys', { simple: true })).toBe(1)
})
