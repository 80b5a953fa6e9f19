import { onSale, withoutKey } from '../../../catalog/keys/indexes'
import { forSale } from '../../../catalog/product-rows'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { sharedCatalogDeferredActiveCount } from '../download/conflicts'
import { unsendableCombos } from '../recipes'
import { refusedByCloud } from './refused'

export type CatalogStats = {
  total: number
  /** On sale; without the combos that no other computer can get. */
  active: number
  /** Known by a key that all computers share. */
  cloudBound: number
  cloudBoundActive: number
  maxRevision: number
}

/** How many products this computer has, and how many of them the company's other computers can know. */
export function sharedCatalogLocalStats(): CatalogStats {
  if (!state.databaseOpen) return { total: 0, active: 0, cloudBound: 0, cloudBoundActive: 0, maxRevision: 0 }
  // Each of these counts the entries of an index; to look at every product would take ten times as long.
  const counts = statement<CatalogStats>(
    state.db,
    `WITH counts AS (SELECT (SELECT count(*) FROM products) AS total,
       (SELECT count(*) FROM products WHERE ${onSale}) AS active,
       (SELECT count(*) FROM products WHERE ${withoutKey}) AS unbound,
       (SELECT count(*) FROM products WHERE ${withoutKey} AND ${forSale}) AS unboundActive)
     SELECT total, active, total - unbound AS cloudBound, active - unboundActive AS cloudBoundActive,
       (SELECT COALESCE(max(cloud_revision), 0) FROM products) AS maxRevision FROM counts`,
  ).get()!
  const combos = unsendableCombos()
  counts.active -= combos.length
  counts.cloudBoundActive -= combos.filter(({ cloud_sync_key }) => cloud_sync_key?.length === 64).length
  return counts
}

/**
 * How many products on sale the cloud has when nothing waits any more: without those that it refused, with those of its
 * own that wait here for another code. Every count that computers compare is this one.
 */
export function sharedProductCount(): number {
  if (!state.databaseOpen) return 0
  const sold = statement<number>(state.db, `SELECT count(*) FROM products WHERE ${onSale}`).pluck().get() as number
  return sold - unsendableCombos().length - refusedOnSale() + sharedCatalogDeferredActiveCount()
}

function refusedOnSale(): number {
  const refused = refusedByCloud()
  if (!refused.size) return 0
  return statement<number>(
    state.db,
    `SELECT count(*) FROM products WHERE id IN (SELECT value FROM json_each(?)) AND cloud_revision = 0 AND ${forSale}`,
  )
    .pluck()
    .get(JSON.stringify([...refused])) as number
}
