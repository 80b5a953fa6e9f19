/*
 * Lists the categories that aren't deleted with their product counts and stock values, and adds
 * the same figures up for the whole catalogue. One grouped query over the products feeds both.
 * Products carry the names of their category and subcategory, not ids, so groups and categories
 * are matched by name.
 */
import { foldSearchText } from '../../../common/text'
import { type CategoryRow, normalizeCategoryOrder } from '../../catalog/categories'
import { state } from '../../frame/state'
import { readCurrent } from '../caches/read-current'
import { statement } from '../statements'

/**
 * The zeros that `total` starts from. Its keys also decide what is added up, so a new figure in
 * the query needs its key here.
 */
const figures = {
  product_count: 0,
  stock_quantity: 0,
  stock_sale_value: 0,
  stock_cost_value: 0,
  storefront_product_count: 0,
}
type Figures = typeof figures
type Group = Figures & { category: string; subcategory: string }

export type ListedCategory = CategoryRow & Figures & { parent_name: string | null; subcategory_count: number }

/** The products on sale under each pair of names. Services have no stock, whatever their records say. */
const groups = (): Group[] =>
  readCurrent(state.db, 'category-figures', () =>
    statement<Group>(
      state.db,
      `SELECT category, subcategory, count(*) AS product_count, sum(storefront_published = 1) AS storefront_product_count,
         sum(counted) AS stock_quantity, sum(counted * cost) AS stock_cost_value,
         sum(counted * CASE WHEN promotion_enabled = 1 AND promotion_price > 0 THEN promotion_price ELSE price END)
           AS stock_sale_value
       FROM (SELECT *, CASE COALESCE(product_type, '') WHEN 'service' THEN 0 ELSE stock END AS counted FROM products
             WHERE active = 1 AND COALESCE(deleted_at, '') = '')
       GROUP BY category, subcategory`,
    ).all(),
  )

/**
 * ' Bebidas' and 'bebidas' meet, but accents still count. A missing name becomes '', as for
 * products without a category.
 */
const plain = (name: string | null | undefined) => (name ?? '').trim().toLowerCase()

function total(of: readonly Group[]): Figures {
  const sum = { ...figures }
  for (const group of of) for (const key of Object.keys(sum) as (keyof Figures)[]) sum[key] += group[key]
  return sum
}

/** Every category with what stands in it, the main ones by name and each followed by its subcategories. */
export function listedCategories(search = ''): ListedCategory[] {
  normalizeCategoryOrder()
  const rows = statement<CategoryRow>(
    state.db,
    "SELECT * FROM categories WHERE COALESCE(deleted_at, '') = '' ORDER BY id",
  ).all()
  // Deleted categories are included, so a subcategory whose parent was deleted still finds its
  // parent's name and its own products.
  const names = new Map(
    statement<CategoryRow>(state.db, 'SELECT * FROM categories')
      .all()
      .map(({ id, name }) => [id, name]),
  )
  const byCategory = new Map<string, Group[]>()
  for (const group of groups()) {
    const key = plain(group.category)
    // SQL may give two spellings of a name as two groups; here they come under one key.
    byCategory.set(key, [...(byCategory.get(key) ?? []), group])
  }
  const term = foldSearchText(search)
  return rows
    .map(row => {
      // A `parent_id` without any row leaves null, and the category then gets its figures by its
      // own name, like a main one.
      const parent = row.parent_id ? (names.get(row.parent_id) ?? null) : null
      const under = byCategory.get(plain(parent ?? row.name)) ?? []
      // A main category includes its subcategories: with 3 products directly in Bebidas and 5 in
      // Sucos, Bebidas shows 8 and Sucos 5. Adding up the listed rows would count those 5 twice.
      const own = parent === null ? under : under.filter(group => plain(group.subcategory) === plain(row.name))
      const subcategory_count = rows.filter(other => other.parent_id === row.id).length
      // Sucos under Bebidas sorts as bebidas, 1, sucos and its parent as bebidas, 0, bebidas,
      // which puts the parent first.
      const order = [foldSearchText(parent ?? row.name), row.parent_id ? '1' : '0', foldSearchText(row.name)]
      return { order, row: { ...row, parent_name: parent, ...total(own), subcategory_count } }
    })
    .filter(({ row }) => [row.name, row.description, row.parent_name].some(text => foldSearchText(text).includes(term)))
    .sort((one, other) => {
      // The first differing part decides; with none, the lower id goes first.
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
  // Taken from the groups rather than the listed rows, so nothing counts twice and products whose
  // category has no row count too.
  const all = total(groups())
  return {
    categories,
    subcategories: rows.length - categories,
    products: all.product_count,
    stockQuantity: all.stock_quantity,
    stockSaleValue: all.stock_sale_value,
  }
}
