/*
 * Reads the selected products and turns them into label lines, a group at a time. It is a
 * generator, so whoever runs it can let other work in at each yield; the lines come only as its
 * return value, once all groups are done.
 */
import type { LabelRow } from '../../../common/printing/labels'
import { decorateProductRows } from '../../catalog/decorate'
import { productsByIds } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { labelRows } from './rows'

/** As many as are read within one turn. */
const groupSize = 20

/** The lines of these products, by name; those of inactive ones, too. */
export function* labelProductRows(ids: readonly number[]): Generator<void, LabelRow[]> {
  // The ids travel as one JSON text, so the statement is the same for any number of them. A
  // product is found once however often it is named.
  const found = statement<{ id: number }>(
    state.db,
    `SELECT id FROM products WHERE id IN (SELECT value FROM json_each(?)) AND COALESCE(deleted_at, '') = ''
     ORDER BY natural_sort_key, id`,
  )
    .all(JSON.stringify(ids))
    .map(({ id }) => id)
  const rows: LabelRow[] = []
  for (let at = 0; at < found.length; at += groupSize) {
    const group = found.slice(at, at + groupSize)
    const products = productsByIds(group)
    // Looked up by id in the order of the group, which keeps the order by name.
    for (const product of decorateProductRows(group.map(id => products.get(id)))) rows.push(...labelRows(product))
    yield
  }
  // Compares counts, so the ids must be distinct: a repeated one would look like a deleted
  // product.
  if (found.length < ids.length)
    throw new Error('Um produto selecionado foi excluído ou não existe mais. Atualize a seleção.')
  return rows
}
