import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { afterCatalogChange } from '../after-change'
import { limitOpenedPackages } from '../price-and-stock/opened-packages'

const type = "LOWER(COALESCE(product_type, 'product'))"
const unit = "UPPER(COALESCE(unit, ''))"
/** Not a sack or roll that is sold closed too: that one only holds kilos or metres. */
const measured = (name: string) => `${unit} = '${name}' AND COALESCE(fraction_sale_enabled, 0) <> 1`
const noRecipe = { package_quantity: '1', recipe_enabled: '0', recipe_items_json: "'[]'" }
const noScale = { scale_code: "''", scale_label_value_type: "'auto'", scale_label_profile: "''" }

type Repair = { set: Record<string, string>; where: string }

/** What an earlier version, an import or another computer may have stored otherwise than the till reads it. */
const repairs: Repair[] = [
  { set: { barcode: 'NULL' }, where: "TRIM(barcode) = ''" },
  {
    set: { product_type: "'weight'", unit: "'KG'", package_unit: "'KG'", ...noRecipe },
    where: `${type} = 'weight' OR (${measured('KG')} AND ${type} NOT IN ('service', 'meter', 'kit'))`,
  },
  {
    set: { product_type: "'meter'", unit: "'M'", package_unit: "'M'", ...noRecipe, ...noScale },
    where: `${type} = 'meter' OR (${measured('M')} AND ${type} NOT IN ('service', 'weight'))`,
  },
  { set: { unit: "'UN'", ...noScale }, where: `${type} NOT IN ('weight', 'meter') AND ${measured('G')}` },
  { set: { package_quantity: '1' }, where: 'COALESCE(package_quantity, 0) <= 0' },
  {
    set: { package_unit: `CASE WHEN ${unit} IN ('KG', 'G', 'M') THEN ${unit} ELSE 'UN' END` },
    where: "TRIM(COALESCE(package_unit, '')) = ''",
  },
  { set: { recipe_items_json: "'[]'" }, where: "TRIM(COALESCE(recipe_items_json, '')) = ''" },
  {
    set: { recipe_enabled: '0', recipe_cost: '0', recipe_items_json: "'[]'", recipe_stock_mode: "'auto'" },
    where: `recipe_enabled = 1 AND ${type} NOT IN ('kit', 'service')
      AND LOWER(TRIM(recipe_items_json)) IN ('', '[]', 'null')`,
  },
  { set: { stock_in_use: '0' }, where: 'COALESCE(stock_in_use, -1) < 0' },
  { set: { recipe_stock_mode: "'auto'" }, where: "COALESCE(recipe_stock_mode, '') NOT IN ('auto', 'manual')" },
  { set: { recipe_allow_negative: '1' }, where: 'recipe_allow_negative IS NULL' },
]

/** Only what is otherwise is written, or every start would write the whole catalog anew. */
const statements = repairs.map(({ set, where }) => {
  const values = Object.entries(set)
  return `UPDATE products SET ${values.map(([column, value]) => `${column} = ${value}`).join(', ')}
    WHERE id BETWEEN ? AND ? AND (${where})
      AND (${values.map(([column, value]) => `${column} IS NOT ${value}`).join(' OR ')}) RETURNING id`
})

const lastId = (db: Db): number => db.prepare<[], number>('SELECT COALESCE(max(id), 0) FROM products').pluck().get()!

/** Puts a database's products right before anything is sold from it. */
export function repairProducts(db: Db): void {
  repairBetween(db, 0, lastId(db))
}

const atOnce = 100

/** Other computers' products arrive while the shop is open, so they are all looked at after every start. */
export function* repairProductsLater(db: Db): Generator {
  const last = lastId(db)
  for (let from = 1; from <= last; from += atOnce) {
    const ids = db.transaction(() => repairBetween(db, from, from + atOnce - 1))()
    if (ids.length) afterCatalogChange({ ids, reason: 'da revisão dos produtos', source: 'products-repair' })
    yield
  }
}

/** The same for products that were just written otherwise than by the editor. */
export function repairBetween(db: Db, from: number, to: number): number[] {
  const changed = statements.flatMap(sql =>
    statement<{ id: number }>(db, sql)
      .all(from, to)
      .map(({ id }) => id),
  )
  return [...new Set([...changed, ...limitOpenedPackages(db, from, to)])]
}
