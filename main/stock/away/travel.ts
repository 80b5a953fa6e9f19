/*
 * Carries shelf counts from the Host to the other computers. The source reads each count with the
 * catalog keys of its product and size instead of their row ids, and the receiving side looks
 * those keys up in its own database before it hands the count to noteAwayElsewhere.
 */
import { cleanCatalogKey } from '../../../common/catalog/identity'
import { type Fields, listOf, textOf } from '../../../common/fields'
import { productByCatalogKey } from '../../catalog/product-rows'
import { inPieces } from '../../database/in-pieces'
import { shelfCounts } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { OwnLists, Source } from '../../sync/people/master/travel'
import { noteAwayElsewhere } from './counted'

/** Which shelves the Host has counted, and when: each till knows itself what it had out by then. */
export const shelfCountSource: Source = {
  section: 'shelfCounts',
  table: shelfCounts,
  most: 200_000,
  // A size without a key, or whose row is gone, travels as 'unknown'. An empty key would pass for
  // a count of the whole product.
  read: (condition, ...values) =>
    statement<Fields>(
      state.db,
      `SELECT shelf_counts.id, shelf_counts.counted_at, products.cloud_sync_key AS catalogKey,
         CASE WHEN variant_id > 0 THEN COALESCE(NULLIF(size.cloud_sync_key, ''), 'unknown') ELSE '' END AS variantKey
       FROM shelf_counts JOIN products ON products.id = shelf_counts.product_id
         LEFT JOIN product_variants AS size ON size.id = shelf_counts.variant_id
       WHERE ${condition}`,
    ).all(...values),
}

export const shelfCountLists: OwnLists = {
  *takeOver({ shelfCounts: rows }) {
    const counts = listOf(rows)
    yield* inPieces(state.db, counts, hear)
    return { shelfCounts: counts.length }
  },
}

/**
 * An empty variantKey means 0, the product itself. A key that finds no size gives undefined, and
 * the count is dropped rather than noted for the wrong shelf.
 */
function hear({ catalogKey, variantKey, counted_at }: Fields): void {
  const product = productByCatalogKey(cleanCatalogKey(catalogKey))
  const size = textOf(variantKey) && product ? sizeOf(product.id, textOf(variantKey)) : 0
  if (product && size !== undefined) noteAwayElsewhere(product.id, size, textOf(counted_at))
}

const sizeOf = (productId: number, key: string): number | undefined =>
  statement<number>(state.db, 'SELECT id FROM product_variants WHERE product_id = ? AND cloud_sync_key = ?')
    .pluck()
    .get(productId, key) as number | undefined
