import type { Db } from '../../database/connection'

/*
 * The Host looks for changes every few seconds in a catalog of any size. Each of these conditions names the few rows that
 * matter, and a query finds them by using it word by word.
 */

/** What the cloud may not have as it is here. A photo with an address of its own needs no upload. */
export const unsentProduct = `(cloud_revision = 0 OR cloud_stock_force = 1 OR COALESCE(cloud_payload_hash, '') = ''
  OR COALESCE(cloud_synced_at, '') = '' OR updated_at > cloud_synced_at OR cloud_image_remove_pending = 1
  OR (COALESCE(image_path, '') <> '' AND SUBSTR(image_path, 1, 4) <> 'http' AND COALESCE(cloud_image_url, '') = ''
    AND COALESCE(deleted_at, '') = ''))`

/** No key, or none that other computers would understand. */
export const withoutKey = "(LENGTH(COALESCE(cloud_sync_key, '')) <> 64 OR cloud_sync_key GLOB '*[^0-9a-f]*')"

/** What the shop sells: the Host counts it with each exchange. */
export const onSale = "active = 1 AND COALESCE(deleted_at, '') = ''"

export const variantWithoutKey = "TRIM(COALESCE(cloud_sync_key, '')) = ''"

export function installCatalogSyncIndexes(db: Db): void {
  db.exec(`CREATE INDEX IF NOT EXISTS catalog_unsent ON products (id) WHERE ${unsentProduct};
    CREATE INDEX IF NOT EXISTS catalog_without_key ON products (id) WHERE ${withoutKey};
    CREATE INDEX IF NOT EXISTS catalog_variants_without_key ON product_variants (id) WHERE ${variantWithoutKey}`)
}
