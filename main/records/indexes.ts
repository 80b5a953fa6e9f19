import type { Db } from '../database/connection'

/** Counts the catalog, whole or by category, on a narrow list in place of the products' wide rows. */
export function installRecordIndexes(db: Db): void {
  db.exec('CREATE INDEX IF NOT EXISTS idx_products_listed ON products (active, category, deleted_at)')
}
