import { soundAmount } from '../../../common/money'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { retirePendingStockMovements, tellCount } from '../../stock/absolute-stock'
import type { ProductRow } from '../product-rows'
import { differs, inSizes, sizesInStock, sumUpSizes } from './sizes'

/** A combo has as many as its parts make, unless the shop keeps it ready-made. */
export const stockFollowsParts = (product: Pick<ProductRow, 'recipe_enabled' | 'recipe_stock_mode'>): boolean =>
  product.recipe_enabled === 1 && product.recipe_stock_mode !== 'manual'

/**
 * Puts a stock that was counted or typed in the place of the old one, here and in the cloud. That of a product with sizes
 * is their sum and refuses any other. Answers how many movements will not be sent any more.
 */
export function setStock(
  product: Pick<ProductRow, 'id' | 'name' | 'stock'>,
  stock: number,
  stamp: string,
  /** What is used of an opened package. Who weighs or measures a shelf has counted that already. */
  inUse?: number,
): number {
  const sum = sizesInStock(product.id)
  if (sum !== null && differs(stock, sum))
    throw new Error(
      `${product.name}: o estoque é a soma das variações. Informe o saldo de cada tamanho/cor no cadastro ou use Entrada de estoque. Nenhum produto foi alterado.`,
    )
  statement(
    state.db,
    `UPDATE products SET stock = @stock, cloud_stock_force = 1, updated_at = @stamp,
       stock_in_use = COALESCE(@inUse, CASE WHEN product_type IN ('weight', 'meter') THEN 0 ELSE stock_in_use END)
     WHERE id = @id`,
  ).run({ id: product.id, stock: soundAmount(stock), stamp, inUse: inUse ?? null })
  tellCount(product.id, null, stamp)
  return retirePendingStockMovements([product.id], stamp)
}

export type StockMove = {
  stamp: string
  variantId?: number | null | undefined
  /** What is used of an opened package afterwards. */
  inUse?: number | undefined
}

/** What the product had and has, and the size whose stock moved with it. */
export type Moved = { before: number; stock: number; variantId: number | null }

/**
 * Puts goods into the stock (a delivery, a return) or takes them out of it, below 0 too (a sale). What moved and why is the
 * caller's to note in `stock_adjustments`. Where no size is named it is the first one: there is only one, or there was
 * none when the goods were sold. Nothing is answered for a product that is gone.
 */
export function moveStock(productId: number, by: number, { stamp, variantId, inUse }: StockMove): Moved | undefined {
  const { db } = state
  const before = stockOf(productId)
  if (before === undefined) return undefined
  const size = variantId || firstSize(productId)
  const moved =
    size &&
    statement(
      db,
      'UPDATE product_variants SET stock = ROUND(stock + ?, 9), updated_at = ? WHERE id = ? AND product_id = ?',
    ).run(by, stamp, size, productId).changes
  statement(
    db,
    `UPDATE products SET stock = ROUND(stock + @by, 9), stock_in_use = COALESCE(@inUse, stock_in_use), updated_at = @stamp
     WHERE id = @productId`,
  ).run({ stamp, inUse: inUse ?? null, by, productId })
  if (size) sumUpSizes([productId])
  return { before, stock: stockOf(productId)!, variantId: moved ? size : null }
}

const stockOf = (productId: number): number | undefined =>
  statement<{ stock: number }>(state.db, 'SELECT stock FROM products WHERE id = ?').get(productId)?.stock

/** When the whole catalog is cleared. */
export function emptyStock(): void {
  const { db } = state
  statement(db, 'UPDATE products SET stock = 0, stock_in_use = 0 WHERE stock <> 0 OR stock_in_use <> 0').run()
  statement(db, 'UPDATE product_variants SET stock = 0 WHERE stock <> 0').run()
}

const firstSize = (productId: number): number | null =>
  statement<{ id: number }>(
    state.db,
    `SELECT size.id FROM product_variants AS size CROSS JOIN products ON products.id = size.product_id
     WHERE size.product_id = ? AND size.active = 1 AND ${inSizes} ORDER BY size.sort_order, size.id LIMIT 1`,
  ).get(productId)?.id ?? null
