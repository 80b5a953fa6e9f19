/*
 * Checks against a real shop database that saving a variant on a table's line fills its columns
 * from whichever fields name it, and that saving a line without one clears them again.
 */
import { afterEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { restaurantTableItems, restaurantTables } from '../database/schema/service'
import { insertRow } from '../database/write-row'
import { saveTableVariant521 } from './item-variant'

let shop: Shop
afterEach(() => shop.close())

test('a line of a table keeps what names its variant elsewhere', async () => {
  shop = await openShop()
  const stamps = { created_at: '', updated_at: '' }
  const table_id = insertRow(shop.db, restaurantTables, { name: 'Mesa 1', ...stamps })
  const id = insertRow(shop.db, restaurantTableItems, { table_id, item_name: 'Suco', ...stamps })
  // The line's own id is 0, so the id has to come from the selected variant; the sku comes from
  // the line itself.
  saveTableVariant521(id, {
    variant_id: 0,
    selected_variant: { id: 7, name: 'G', cloud_sync_key: 'k' },
    variant_sku: 'S',
  })
  // Reads afresh on each call, so the same helper serves before and after the clearing. No filter
  // is needed with a single row.
  const saved = () => shop.db.prepare('SELECT * FROM restaurant_table_items').get()
  const variant = {
    variant_id: 7,
    variant_name: 'G',
    variant_cloud_sync_key: 'k',
    variant_sku: 'S',
    variant_barcode: '',
  }
  expect(saved()).toMatchObject(variant)
  // An empty line is not "no change": it wipes the variant saved before.
  saveTableVariant521(id, {})
  expect(saved()).toMatchObject({ variant_id: null, variant_name: '', variant_cloud_sync_key: '' })
})
