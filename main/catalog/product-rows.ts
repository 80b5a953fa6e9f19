import type { products, productVariants } from '../database/schema/catalog'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { state } from '../frame/state'

export type ProductRow = RowOf<typeof products>
export type VariantRow = RowOf<typeof productVariants>

/**
 * Behind another condition that finds few rows. The plus keeps the database from reading an index of all live products
 * instead, which is nearly all there are.
 */
export const forSale = "+active = 1 AND +COALESCE(deleted_at, '') = ''"

export const productById = (id: number): ProductRow | undefined =>
  statement<ProductRow>(state.db, 'SELECT * FROM products WHERE id = ?').get(id)

/** The condition names the index word by word. */
export const productByCatalogKey = (key: string): ProductRow | undefined =>
  statement<ProductRow>(
    state.db,
    "SELECT * FROM products WHERE cloud_sync_key = ? AND COALESCE(cloud_sync_key,'')<>''",
  ).get(key)

/** Rows by id in one query. */
export function productsByIds(ids: Iterable<number>): Map<number, ProductRow> {
  const wanted = [...new Set(ids)].filter(id => id > 0)
  if (!wanted.length) return new Map()
  const rows = statement<ProductRow>(
    state.db,
    'SELECT * FROM products WHERE id IN (SELECT value FROM json_each(?))',
  ).all(JSON.stringify(wanted))
  return new Map(rows.map(row => [row.id, row]))
}

/** Every variant of these products, the active ones first. */
export function variantsByProduct(ids: Iterable<number>): Map<number, VariantRow[]> {
  const wanted = [...new Set(ids)].filter(id => id > 0)
  const found = new Map<number, VariantRow[]>(wanted.map(id => [id, []]))
  if (!wanted.length) return found
  const rows = statement<VariantRow>(
    state.db,
    `SELECT * FROM product_variants WHERE product_id IN (SELECT value FROM json_each(?))
     ORDER BY product_id, active DESC, sort_order, name COLLATE NOCASE, id`,
  ).all(JSON.stringify(wanted))
  for (const row of rows) found.get(row.product_id)?.push(row)
  return found
}

export const variantsOf = (productId: number): VariantRow[] => variantsByProduct([productId]).get(productId) ?? []
