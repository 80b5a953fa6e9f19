/*
 * Sends the whole list of local categories to the online store, but only when it differs from the
 * list last confirmed. A hash of that list is kept in the settings for the comparison.
 */
import { isSet, textOf } from '../../../common/fields'
import type { CategoryRow } from '../../catalog/categories'
import { statement } from '../../database/statements'
import { getSetting, setSetting } from '../../frame/settings'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { confirmed } from '../../server/outcome'
import { serverRequest } from '../../server/request'

const storefrontCategories = () =>
  statement<CategoryRow>(
    state.db,
    `SELECT * FROM categories WHERE COALESCE(deleted_at, '') = '' ORDER BY pdv_fold(name), name COLLATE NOCASE, id`,
  )
    .all()
    .map((row, at) => ({
      localId: String(row.id),
      name: textOf(row.name),
      description: textOf(row.description),
      color: textOf(row.color) || '#2563eb',
      icon: textOf(row.icon) || 'folder',
      sortOrder: (at + 1) * 10,
      visible: isSet(row.storefront_visible ?? 1) && isSet(row.active ?? 1),
      kitchenRoute: isSet(row.kitchen_route ?? 1),
      active: isSet(row.active ?? 1),
      updatedAt: textOf(row.updated_at),
    }))
    .filter(({ name }) => name)

/** The store has exactly these categories afterwards. Answers how many, or 0 where it has them already. */
export async function tellCategories(): Promise<number> {
  const categories = storefrontCategories()
  // The hash includes updatedAt, so a newer date alone is enough to send the list again.
  const version = sha256(JSON.stringify(categories))
  if (getSetting('storefront_told_categories') === version) return 0
  const { count } = confirmed(
    await serverRequest('/api/storefront/categories/sync', {
      ...{ method: 'POST', body: { categories, replaceAll: true }, timeout: 45_000, retries: 0 },
    }),
  )
  // Stored only after the answer is confirmed; if the request throws, the next call sends the list
  // again.
  setSetting('storefront_told_categories', version)
  return Number(count ?? categories.length) || 0
}
