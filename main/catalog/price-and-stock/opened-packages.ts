import { usedOfPackage } from '../../../common/pricing/package'
import { decimals } from '../../../common/pricing/rounding'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { activeRecipeComponentIds } from '../recipes'

type Opened = { id: number; stock_in_use: number }

/**
 * Puts right what an older file says of opened packages: no more can be used of one than it holds. A combo that takes from
 * it does so itself. Answers whose it was.
 */
export function limitOpenedPackages(db: Db, from: number, to: number): number[] {
  const opened = statement<Opened>(
    db,
    `SELECT id, stock_in_use, unit, package_unit, package_quantity, fraction_sale_enabled FROM products
     WHERE id BETWEEN ? AND ? AND stock_in_use > 0 AND recipe_enabled = 0`,
  ).all(from, to)
  const impossible = opened.filter(product => usedOfPackage(product) !== decimals(product.stock_in_use, 6))
  if (!impossible.length) return []
  const used = activeRecipeComponentIds()
  const others = impossible.filter(({ id }) => !used.has(id))
  const limit = statement(
    db,
    "UPDATE products SET stock_in_use = ?, updated_at = strftime('%Y-%m-%dT%H:%M:%fZ') WHERE id = ?",
  )
  for (const product of others) limit.run(usedOfPackage(product), product.id)
  return others.map(({ id }) => id)
}
