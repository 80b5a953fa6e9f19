import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { bumpDataRevision } from '../frame/data-revision'
import { state } from '../frame/state'

/** A store that came by itself begins with the whole catalog. Whoever asked for one chooses what it shows. */
export function publishAllProducts(): void {
  const { changes } = statement(
    state.db,
    `UPDATE products SET storefront_published = 1, updated_at = ?
     WHERE active = 1 AND coalesce(deleted_at, '') = '' AND coalesce(product_type, 'product') <> 'service'
       AND coalesce(storefront_published, 0) <> 1`,
  ).run(now())
  if (changes) bumpDataRevision('storefront-entitlement')
}
