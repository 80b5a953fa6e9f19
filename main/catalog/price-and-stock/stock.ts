import { products } from '../../database/schema/catalog'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { retirePendingStockMovements } from '../../stock/absolute-stock'
import type { ProductRow } from '../product-rows'
import { differs, inSizes, soldInSizes } from './sizes'

/**
 * Puts a stock that was counted or typed in the place of the old one, here and in the cloud. That of a product with sizes
 * is their sum and refuses any other. Answers how many movements will not be sent any more.
 */
export function setStock(
  product: Pick<ProductRow, 'id' | 'name' | 'stock'>,
  stock: number,
  stamp: string,
  /** What is used of an opened package. */
  inUse?: number,
): number {
  if (differs(stock, product.stock) && soldInSizes(product.id))
    throw new Error(
      `${product.name}: o estoque é a soma das variações. Informe o saldo de cada tamanho/cor no cadastro ou use Entrada de estoque. Nenhum produto foi alterado.`,
    )
  const opened = inUse === undefined ? {} : { stock_in_use: inUse }
  updateRow(state.db, products, product.id, { stock, ...opened, cloud_stock_force: 1, updated_at: stamp })
  return retirePendingStockMovements([product.id], stamp)
}

export type StockMove = {
  stamp: string
  variantId?: number | null | undefined
  /** What is used of an opened package afterwards. */
  inUse?: number | undefined
}

/** What the product has now, and the size whose stock moved with it. */
export type Moved = { stock: number; variantId: number | null }

/**
 * Takes from the stock (below 0) or gives back to it. Where no size is named it is the first one: there is only one, or
 * there was none when the goods were sold. Nothing is answered for a product that is gone.
 */
export function moveStock(productId: number, by: number, { stamp, variantId, inUse }: StockMove): Moved | undefined {
  const { db } = state
  const size = variantId || firstSize(productId)
  const { changes } = size
    ? statement(
        db,
        'UPDATE product_variants SET stock = ROUND(stock + ?, 9), updated_at = ? WHERE id = ? AND product_id = ?',
      ).run(by, stamp, size, productId)
    : { changes: 0 }
  const left = statement<{ stock: number }>(
    db,
    `UPDATE products SET updated_at = @stamp, stock_in_use = COALESCE(@inUse, stock_in_use),
       stock = CASE WHEN ${inSizes}
         THEN (SELECT round(sum(stock), 9) FROM product_variants WHERE product_id = products.id AND active = 1)
         ELSE ROUND(stock + @by, 9) END
     WHERE id = @productId RETURNING stock`,
  ).get({ stamp, inUse: inUse ?? null, by, productId })
  return left && { stock: left.stock, variantId: changes ? size : null }
}

/** When the whole catalog is cleared. */
export function emptyStock(): void {
  for (const table of ['products', 'product_variants'])
    statement(state.db, `UPDATE ${table} SET stock = 0 WHERE stock <> 0`).run()
}

const firstSize = (productId: number): number | null =>
  statement<{ id: number }>(
    state.db,
    `SELECT size.id FROM product_variants AS size CROSS JOIN products ON products.id = size.product_id
     WHERE size.product_id = ? AND size.active = 1 AND ${inSizes} ORDER BY size.sort_order, size.id LIMIT 1`,
  ).get(productId)?.id ?? null
