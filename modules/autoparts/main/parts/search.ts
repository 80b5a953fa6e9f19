import { idOf, textOf } from '../../../../common/fields'
import { searchProductIds } from '../../../../main/catalog/search'
import { statement } from '../../../../main/database/statements'
import { asksForPage, onePage, type Page, type PageRequest } from '../../../../main/frame/paging'
import { state } from '../../../../main/frame/state'
import type { FoundPart } from '../records'
import { foundParts } from './found'

export type PartSearch = PageRequest & { query?: string; limit?: number }

const usualRows = 100
const [leastRows, mostRows] = [10, 500]

/** Parts by name and by every code that is known of them. Without words it lists them all. */
export function searchParts(request: PartSearch = {}): FoundPart[] | Page<FoundPart> {
  const query = textOf(request.query).slice(0, 140)
  const ids = query ? searchProductIds(query) : null
  const read = (limit: number, offset: number) => foundParts(inOrder(ids, limit, offset))
  if (!asksForPage(request)) return read(Math.min(mostRows, Math.max(leastRows, idOf(request.limit) || usualRows)), 0)
  return onePage(countOf(ids), request, read)
}

/** A short word finds half the shop: the products are gone through in their order until the page is full. */
const inOrder = (ids: readonly number[] | null, limit: number, offset: number): number[] =>
  statement<number>(
    state.db,
    `SELECT id FROM products INDEXED BY idx_products_active_natural_sort
     WHERE active = 1 AND COALESCE(deleted_at, '') = '' ${ids ? 'AND +id IN (SELECT value FROM json_each(@ids))' : ''}
     ORDER BY natural_sort_key, id LIMIT @limit OFFSET @offset`,
  )
    .pluck()
    .all({ limit, offset, ...(ids && { ids: JSON.stringify(ids) }) }) as number[]

/** Of those found, and of all, some are not sold any more. */
function countOf(ids: readonly number[] | null): number {
  const read = (sql: string) => statement<number>(state.db, sql).pluck()
  if (!ids) return read('SELECT count(*) FROM pos_ranking WHERE for_sale = 1').get() as number
  const gone = new Set(read('SELECT product_id FROM pos_ranking WHERE for_sale = 0').all())
  return gone.size ? ids.filter(id => !gone.has(id)).length : ids.length
}
