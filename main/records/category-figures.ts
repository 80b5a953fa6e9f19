import type { Db } from '../database/connection'
import { statement } from '../database/statements'

const none = {
  product_count: 0,
  stock_quantity: 0,
  stock_sale_value: 0,
  stock_cost_value: 0,
  storefront_product_count: 0,
}
export type CategoryFigures = typeof none

/** The products on sale that carry the same two names. */
export type CategoryGroup = CategoryFigures & { category: string | null; subcategory: string | null }

/** Services have no stock, whatever their records say. */
const summedUp = (source: string) =>
  `SELECT category, subcategory, count(*) AS product_count, sum(published) AS storefront_product_count,
     sum(counted) AS stock_quantity, sum(counted * cost) AS stock_cost_value, sum(counted * price) AS stock_sale_value
   FROM (SELECT category, subcategory, storefront_published = 1 AS published, cost,
           CASE WHEN promotion_enabled = 1 AND promotion_price > 0 THEN promotion_price ELSE price END AS price,
           CASE product_type WHEN 'service' THEN 0 ELSE stock END AS counted
         FROM products ${source} AND active = 1 AND COALESCE(deleted_at, '') = '')
   GROUP BY category, subcategory`

/** In the order of the file: the way over an index looks each of the wide rows up by itself. */
const wholeCatalog = summedUp('NOT INDEXED WHERE TRUE')
const oneCategory = summedUp('WHERE category IS ?')

type Known = { version: number; seq: number; groups: Map<string | null, CategoryGroup[]> }
const known = new WeakMap<Db, Known>()

/** Above this many changed categories, as after an import, adding up everything is quicker. */
const mostSingleCategories = 12

/**
 * What stands in each category. Adding up a large catalog takes longer than anybody should wait for after each sale, so
 * only the categories whose products changed since the last time are added up anew.
 */
export function categoryGroups(db: Db): CategoryGroup[] {
  // What is read here may yet be taken back.
  if (db.inTransaction) return statement<CategoryGroup>(db, wholeCatalog).all()
  if (!known.has(db)) watchProducts(db)
  // Another connection's writes are noted nowhere here.
  const version = statement<{ data_version: number }>(db, 'PRAGMA data_version').get()!.data_version
  let current = known.get(db)
  const changed = statement<{ seq: number; category: string | null }>(
    db,
    'SELECT seq, category FROM changed_categories WHERE seq > ? ORDER BY seq',
  ).all(current?.seq ?? 0)
  const seq = changed.at(-1)?.seq ?? current?.seq ?? 0
  if (current?.version !== version || changed.length > mostSingleCategories) {
    current = { version, seq, groups: new Map() }
    for (const group of statement<CategoryGroup>(db, wholeCatalog).all())
      current.groups.set(group.category, [...(current.groups.get(group.category) ?? []), group])
    known.set(db, current)
  } else {
    for (const { category } of changed)
      current.groups.set(category, statement<CategoryGroup>(db, oneCategory).all(category))
    current.seq = seq
  }
  return [...current.groups.values()].flat()
}

/**
 * The notes lie in this connection's own memory: a sale writes nothing more to the disk for them. The newest one is never
 * deleted, so that numbers only grow. AUTOINCREMENT would see to that, too, but its table would hide the one in which the
 * company's file keeps the last numbers of products, quotes and all others.
 */
function watchProducts(db: Db): void {
  const older = (row: string) => `DELETE FROM changed_categories WHERE category IS ${row}.category
    AND seq < (SELECT max(seq) FROM changed_categories WHERE category IS ${row}.category);`
  const note = (...rows: string[]) =>
    `BEGIN INSERT INTO changed_categories (category) ${rows.map(row => `SELECT ${row}.category`).join(' UNION ')};
       ${rows.map(older).join(' ')} END`
  db.exec(`
    CREATE TEMP TABLE IF NOT EXISTS changed_categories (seq INTEGER PRIMARY KEY, category TEXT);
    CREATE TEMP TRIGGER IF NOT EXISTS category_gains AFTER INSERT ON main.products ${note('NEW')};
    CREATE TEMP TRIGGER IF NOT EXISTS category_loses AFTER DELETE ON main.products ${note('OLD')};
    CREATE TEMP TRIGGER IF NOT EXISTS category_changes AFTER UPDATE OF category, subcategory, product_type, stock, cost, price,
      promotion_enabled, promotion_price, storefront_published, active, deleted_at ON main.products
      ${note('OLD', 'NEW')};`)
}

export function totalOf(groups: readonly CategoryFigures[]): CategoryFigures {
  const sum = { ...none }
  for (const group of groups) for (const key of Object.keys(sum) as (keyof CategoryFigures)[]) sum[key] += group[key]
  return sum
}
