/*
 * Turns a deletion received from the cloud into a soft delete: the row stays, inactive and without
 * barcode or SKU, and its variants are switched off with it. A hash of the emptied product is
 * stored last, so later comparisons start from the deleted state.
 */
import { textOf } from '../../../../../common/fields'
import { type ProductRow, productById } from '../../../../catalog/product-rows'
import { products } from '../../../../database/schema/catalog'
import { statement } from '../../../../database/statements'
import { updateRow } from '../../../../database/write-row'
import { state } from '../../../../frame/state'
import type { RemoteProduct } from '../row'
import type { Applied } from './apply'
import { recordHash } from './local-change'

/** Takes a product out of the catalog that was deleted elsewhere, whatever waits here. What it sold still points to it. */
export function applyTombstone(local: ProductRow, remote: RemoteProduct, stamp: string): Applied {
  const { db } = state
  const { revision, stockRevision } = remote
  const known = revision <= local.cloud_revision && stockRevision <= local.cloud_stock_revision
  // A repeated deletion writes nothing, but both revisions must be covered: with 7 and 3 stored, 7
  // and 4 is still applied. So is one whose row has an empty cloud_synced_at.
  if (known && textOf(local.deleted_at) && local.active === 0 && local.cloud_synced_at) return { applied: false }
  updateRow(db, products, local.id, {
    active: 0,
    storefront_published: 0,
    barcode: null,
    sku: '',
    deleted_at: remote.updatedAt || stamp,
    updated_at: stamp,
    cloud_revision: Math.max(local.cloud_revision, revision),
    cloud_stock_revision: Math.max(local.cloud_stock_revision, stockRevision),
    cloud_synced_at: stamp,
    cloud_stock_force: 0,
  })
  statement(db, 'UPDATE product_variants SET active = 0, barcode = NULL, updated_at = ? WHERE product_id = ?').run(
    stamp,
    local.id,
  )
  // The row is read again because local still holds the values from before the updates.
  updateRow(db, products, local.id, { cloud_payload_hash: recordHash(productById(local.id)!) })
  return { applied: true, id: local.id }
}
