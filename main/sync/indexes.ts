import { installCatalogSyncIndexes } from '../catalog/keys/indexes'
import type { Db } from '../database/connection'
import { installPhotoIndexes } from './catalog/photos/indexes'

/** What is looked for several times a minute, in a shop with years of sales and tens of thousands of products. */
export function installSyncIndexes(db: Db): void {
  db.exec(`CREATE INDEX IF NOT EXISTS idx_sales_unsent ON sales (id) WHERE COALESCE(synced_at, '') = '';
    CREATE INDEX IF NOT EXISTS products_changed_last ON products (active = 1 DESC, updated_at DESC, name)
      WHERE COALESCE(deleted_at, '') = '';
    CREATE INDEX IF NOT EXISTS products_in_containers ON products (id) WHERE return_product_catalog_key <> '';
    CREATE INDEX IF NOT EXISTS idx_audit_logs_corrected_goods ON audit_logs (id) WHERE action = 'sale.items_updated';
    CREATE INDEX IF NOT EXISTS products_deleted_last ON products (updated_at DESC) WHERE NOT COALESCE(deleted_at, '') = '';
    CREATE INDEX IF NOT EXISTS customers_in_order ON customers (active = 1 DESC, name, active)`)
  installCatalogSyncIndexes(db)
  installPhotoIndexes(db)
}
