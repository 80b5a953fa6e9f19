import { cleanCatalogKey } from '../../../../common/catalog/identity'
import type { Fields } from '../../../../common/fields'
import type { ProductRow } from '../../../catalog/product-rows'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { textIn } from './fields'

/** What this computer has of what the cloud's rows speak about. */

export type KnownProduct = Pick<ProductRow, 'id' | 'name' | 'unit' | 'cost' | 'stock' | 'cloud_sync_key'>

export function productByKey(key: string): KnownProduct | undefined {
  const catalogKey = cleanCatalogKey(key)
  if (!catalogKey) return undefined
  return statement<KnownProduct>(
    state.db,
    "SELECT id, name, unit, cost, stock, cloud_sync_key FROM products WHERE cloud_sync_key = ? AND COALESCE(cloud_sync_key, '') <> ''",
  ).get(catalogKey)
}

export const saleIdOf = (row: Fields): number | null =>
  statement<{ id: number }>(state.db, "SELECT id FROM sales WHERE sync_uuid = ? AND sync_uuid <> ''").get(
    textIn(row, 'sale_sync_uuid', 'sale_uuid'),
  )?.id ?? null

/**
 * Records that changed here while the cloud did not know of it yet: its answer is older than they are. So are containers
 * that such a return has brought back.
 */
export function changedHere(): ReadonlySet<string> {
  return new Set(
    statement<string>(
      state.db,
      `WITH unsent AS (SELECT DISTINCT return_sync_uuid AS uuid FROM product_return_outbox
         WHERE status IN ('pending', 'failed') AND return_sync_uuid <> '')
       SELECT uuid FROM unsent UNION
       SELECT c.sync_uuid FROM unsent JOIN product_returns r ON r.sync_uuid = unsent.uuid
         JOIN product_return_items i ON i.return_id = r.id JOIN customer_returnables c ON c.id = i.returnable_id`,
    )
      .pluck()
      .all(),
  )
}
