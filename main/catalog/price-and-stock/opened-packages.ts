import { amountInBase, productPackageInfo, recipeStockInUseBase, usedOfPackage } from '../../../common/pricing/package'
import { decimals } from '../../../common/pricing/rounding'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { noteStockCount } from '../../stock/absolute-stock'
import { type ProductRow, productById } from '../product-rows'
import { activeRecipeComponentIds } from '../recipes'
import { setStock } from './stock'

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

/**
 * Where a product is measured in another way from now on, the same amount is gone of its open package. What is counted by
 * its content has no open package any more: there it is poured out of the stock.
 */
export function keepOpenedPackage(before: ProductRow, stamp: string): void {
  const used = recipeStockInUseBase(before)
  if (!used) return
  const [was, now] = [productPackageInfo(before), productById(before.id)!]
  const info = productPackageInfo(now)
  if (was.baseUnit === info.baseUnit && was.directStock === info.directStock) return
  // Millilitres say nothing about pieces.
  const amount = amountInBase(used, was.baseUnit, info) ?? 0
  const stock = info.directStock ? decimals(now.stock - amount / info.capacityBase, 6) : now.stock
  setStock(now, stock, stamp, info.directStock ? 0 : usedOfPackage({ ...now, stock_in_use: amount }))
  const reason = 'Embalagem aberta somada ao estoque avulso'
  if (stock !== now.stock) noteStockCount({ product: now, newStock: stock, reason, stamp })
}
