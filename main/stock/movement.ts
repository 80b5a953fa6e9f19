import { randomUUID } from 'node:crypto'
import { type Moved, moveStock, type StockMove } from '../catalog/price-and-stock/stock'
import { stockAdjustments } from '../database/schema/stock'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { insertRow } from '../database/write-row'
import { state } from '../frame/state'

export type GoodsMove = StockMove & {
  reason: string
  /** Who moved them, where that is not the person at the till. */
  userId?: number | null | undefined
  /**
   * By which the other computers know the movement, however often it is told. Its row's number says nothing: a disk that is
   * put back as it was last week gives numbers out again.
   */
  syncKey?: string
}

/** The balance of the size that moved, or of the product where none did; and the row that notes it. */
export type GoodsMoved = { id: number; before: number; after: number; variantId: number | null; product: Moved }

/**
 * Puts goods into the stock or takes them out, and notes it, so that the other computers hear of it: deliveries,
 * purchases, replenishing, exchanges. A movement is added there to what they sold meanwhile; only a stock that was counted
 * replaces theirs. Runs inside the caller's transaction; nothing is answered for a product that is gone.
 */
export function moveGoods(
  productId: number,
  by: number,
  { reason, userId, syncKey = `stock-adjustment:${randomUUID()}`, ...move }: GoodsMove,
): GoodsMoved | undefined {
  const product = moveStock(productId, by, move)
  if (!product) return undefined
  const { variantId } = product
  const balances = variantId ? sizeBalances(variantId, by) : { before: product.before, after: product.stock }
  const id = noteMovement({
    product_id: productId,
    variant_id: variantId,
    quantity: by,
    previous_stock: balances.before,
    new_stock: balances.after,
    reason,
    user_id: userId ?? state.currentOperator?.id ?? null,
    created_at: move.stamp,
    sync_key: syncKey,
  })
  return { id, ...balances, variantId, product }
}

function sizeBalances(variantId: number, by: number) {
  return statement<{ before: number; after: number }>(
    state.db,
    'SELECT ROUND(stock - ?, 9) AS before, stock AS after FROM product_variants WHERE id = ?',
  ).get(by, variantId)!
}

type Movement = Pick<
  RowOf<typeof stockAdjustments>,
  'product_id' | 'variant_id' | 'quantity' | 'previous_stock' | 'new_stock' | 'reason' | 'user_id' | 'created_at'
> & { sync_key?: string }

/** Its other columns say that it is still to be sent. */
export const noteMovement = (movement: Movement): number => insertRow(state.db, stockAdjustments, movement)
