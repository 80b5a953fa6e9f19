import { soundAmount } from '../../../common/money'
import { productVariants } from '../../database/schema/catalog'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { retirePendingStockMovements, tellCount } from '../../stock/absolute-stock'
import type { VariantRow } from '../product-rows'

/*
 * Price, cost and stock of a product that is sold in sizes or colours stand twice: in each size, by which the till sells,
 * and summed up in the product, which lists, searches and reports read. Only the functions of this folder write them:
 * whoever sells, counts, imports or edits says what happened, and here it is known where that belongs.
 *
 * A product sold by the box and loose has one stock; its variants are portions of it. A combo has that of its parts.
 */

/** Of a row of products. */
export const inSizes = `(products.fraction_sale_enabled <> 1 AND products.recipe_enabled <> 1
  AND EXISTS (SELECT 1 FROM product_variants WHERE product_id = products.id AND active = 1))`

/** The stock of all its sizes; null for a product that has a stock of its own. */
export const sizesInStock = (productId: number): number | null =>
  statement<{ stock: number }>(
    state.db,
    `SELECT (SELECT round(sum(stock), 9) FROM product_variants WHERE product_id = products.id AND active = 1) AS stock
     FROM products WHERE id = ? AND ${inSizes}`,
  ).get(productId)?.stock ?? null

export const soldInSizes = (productId: number): boolean => sizesInStock(productId) !== null

export const differs = (one: number, other: number): boolean => Math.abs(one - other) > 0.000001

type Size = Partial<Omit<VariantRow, 'id'>>

function assertSound({ price = 0, cost = 0, stock = 0 }: Size): void {
  for (const figure of [price, cost, stock]) soundAmount(figure)
}

export function addSize(size: Size & { product_id: number }, stamp: string): number {
  assertSound(size)
  const { db } = state
  const product = statement<{ stock: number }>(db, 'SELECT stock FROM products WHERE id = ?')
  const before = product.get(size.product_id)!.stock
  const id = insertRow(db, productVariants, { created_at: stamp, ...size, updated_at: stamp })
  sumUpSizes([size.product_id])
  // An empty place on the shelf is no count: what moved before it is still to be told.
  if (size.stock || differs(product.get(size.product_id)!.stock, before)) recounted(size.product_id, stamp)
  return id
}

/** Changes the named columns. A changed stock was counted. */
export function updateSize(stored: VariantRow, changed: Size, stamp: string): void {
  assertSound(changed)
  updateRow(state.db, productVariants, stored.id, { ...changed, updated_at: stamp })
  if (changed.stock !== undefined && differs(changed.stock, stored.stock) && recounted(stored.product_id, stamp))
    tellCount(stored.product_id, stored.id, stamp)
  sumUpSizes([stored.product_id])
}

/**
 * The cloud gets the new stock itself, so the movements that led to the old one would count twice there. False for a portion:
 * what it shows follows from its product's one stock, and nobody has counted it.
 */
function recounted(productId: number, stamp: string): boolean {
  const { changes } = statement(
    state.db,
    'UPDATE products SET cloud_stock_force = 1 WHERE id = ? AND fraction_sale_enabled <> 1',
  ).run(productId)
  if (changes) retirePendingStockMovements([productId], stamp)
  return changes > 0
}

/**
 * What a product shows of its sizes: all their stock, the lowest price, and the average cost of what is in stock. A size
 * without a price or cost has the product's own, so it says nothing about it.
 */
export function sumUpSizes(productIds: readonly number[]): void {
  statement(
    state.db,
    `UPDATE products SET stock = sizes.stock, price = COALESCE(sizes.price, products.price),
       cost = COALESCE(sizes.average_cost, sizes.first_cost, products.cost)
     FROM (
       SELECT product_id, round(sum(stock), 9) AS stock, min(price) FILTER (WHERE price > 0) AS price,
         round(sum(max(stock, 0) * cost) / nullif(sum(max(stock, 0)) FILTER (WHERE cost > 0), 0), 6) AS average_cost,
         (SELECT cost FROM product_variants WHERE product_id = size.product_id AND active = 1 AND cost > 0
          ORDER BY sort_order, id LIMIT 1) AS first_cost
       FROM product_variants AS size
       WHERE active = 1 AND product_id IN (SELECT value FROM json_each(?)) GROUP BY product_id) AS sizes
     WHERE products.id = sizes.product_id AND ${inSizes}`,
  ).run(JSON.stringify(productIds))
}

/** Before something is sold that takes these products from stock without naming a size. */
export function assertSizesAreClear(productIds: readonly number[], soldAs: string): void {
  const unclear = statement<{ name: string }>(
    state.db,
    `SELECT name FROM products WHERE id IN (SELECT value FROM json_each(?)) AND ${inSizes}
       AND (SELECT count(*) FROM product_variants WHERE product_id = products.id AND active = 1) > 1 LIMIT 1`,
  ).get(JSON.stringify(productIds))
  if (unclear)
    throw new Error(
      `${soldAs} não diz qual tamanho ou cor de “${unclear.name}” usa. Cadastre-o como um produto à parte.`,
    )
}
