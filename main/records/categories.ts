/*
 * Lists the categories with the figures of their products, and sums up the whole catalog. Products
 * are matched to categories by name, not by id, using the groups from categoryGroups. Each call
 * works from the present rows and keeps nothing itself.
 */
import { foldSearchText } from '../../common/text'
import { type CategoryRow, normalizeCategoryOrder } from '../catalog/categories'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { type CategoryFigures, type CategoryGroup, categoryGroups, totalOf } from './category-figures'

export type ListedCategory = CategoryRow & CategoryFigures & { parent_name: string | null; subcategory_count: number }

const plain = (name: string | null | undefined) => (name ?? '').trim().toLowerCase()

/** Every category with what stands in it, the main ones by name and each followed by its subcategories. */
export function listedCategories(search = ''): ListedCategory[] {
  normalizeCategoryOrder()
  const all = statement<CategoryRow>(state.db, 'SELECT * FROM categories ORDER BY id').all()
  // Deleted categories are included, so a subcategory still finds the name of a deleted parent.
  const names = new Map(all.map(({ id, name }) => [id, name]))
  const rows = all.filter(({ deleted_at }) => !deleted_at)
  const byCategory = new Map<string, CategoryGroup[]>()
  for (const group of categoryGroups(state.db)) {
    // Names that differ only in case or outer spaces share a key, so their groups are collected,
    // not overwritten.
    const key = plain(group.category)
    byCategory.set(key, [...(byCategory.get(key) ?? []), group])
  }
  const term = foldSearchText(search)
  return rows
    .map(row => {
      const parent = row.parent_id ? (names.get(row.parent_id) ?? null) : null
      const under = byCategory.get(plain(parent ?? row.name)) ?? []
      // A main category counts everything under its name, subcategories included; a subcategory
      // counts only its own share.
      const own = parent === null ? under : under.filter(group => plain(group.subcategory) === plain(row.name))
      const subcategory_count = rows.filter(other => other.parent_id === row.id).length
      // The '0' puts a main category ahead of its subcategories, which share the first part and
      // carry '1'.
      const order = [foldSearchText(parent ?? row.name), row.parent_id ? '1' : '0', foldSearchText(row.name)]
      return { order, row: { ...row, parent_name: parent, ...totalOf(own), subcategory_count } }
    })
    .filter(({ row }) => [row.name, row.description, row.parent_name].some(text => foldSearchText(text).includes(term)))
    .sort((one, other) => {
      const at = one.order.findIndex((part, index) => part !== other.order[index])
      return at < 0 ? one.row.id - other.row.id : one.order[at]! < other.order[at]! ? -1 : 1
    })
    .map(({ row }) => row)
}

export function categorySummary() {
  const rows = statement<{ main: number }>(
    state.db,
    "SELECT parent_id IS NULL AS main FROM categories WHERE COALESCE(deleted_at, '') = ''",
  ).all()
  const categories = rows.filter(({ main }) => main).length
  // Adds up all groups, even those whose category name isn't in the list.
  const all = totalOf(categoryGroups(state.db))
  return {
    categories,
    subcategories: rows.length - categories,
    products: all.product_count,
    stockQuantity: all.stock_quantity,
    stockSaleValue: all.stock_sale_value,
  }
}
