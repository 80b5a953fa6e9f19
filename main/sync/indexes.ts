import type { Db } from '../database/connection'
import { installCatalogSyncIndexes } from './catalog/indexes'
import { installPhotoIndexes } from './catalog/photos/indexes'

/** The sales that the cloud does not have yet are counted several times a minute, in a shop with years of them. */
export function installSyncIndexes(db: Db): void {
  db.exec("CREATE INDEX IF NOT EXISTS idx_sales_unsent ON sales (id) WHERE COALESCE(synced_at, '') = ''")
  installCatalogSyncIndexes(db)
  installPhotoIndexes(db)
}
