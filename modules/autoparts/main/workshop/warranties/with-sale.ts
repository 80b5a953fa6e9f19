import { partWarranties } from '../../../../../main/database/schema/autoparts'
import type { stockAdjustments } from '../../../../../main/database/schema/stock'
import type { RowOf } from '../../../../../main/database/schema/table'
import { statement } from '../../../../../main/database/statements'
import { state } from '../../../../../main/frame/state'
import { moveGoods } from '../../../../../main/stock/movement'
import type { WarrantyRow } from '../../records'
import { movementKey } from './put-back'

/*
 * A part that its warranty has put back into the stock comes back once more when its sale is returned or cancelled. On the
 * shelf it lies once.
 */

/**
 * Takes out of the stock what a sale and its claims have brought back beyond what was sold, and puts it in again where a
 * return is cancelled: that one is named here, for it still stands. Part of the caller's transaction.
 */
export function countPartsOnce(saleId: number, stamp: string, cancelledReturn = 0): void {
  const claims = statement<WarrantyRow>(
    state.db,
    `SELECT * FROM ${partWarranties.name} WHERE sale_id = ? AND stock_returned_at IS NOT NULL ORDER BY id DESC`,
  ).all(saleId)
  const claimed = new Map<number | null, number>()
  for (const { product_id, quantity } of claims) claimed.set(product_id, (claimed.get(product_id) ?? 0) + quantity)
  const tooMany = new Map(
    [...claimed].map(([product, claimed]) => [product, beyondSold({ saleId, product, claimed, cancelledReturn })]),
  )
  for (const claim of claims) {
    const left = tooMany.get(claim.product_id)!
    const taken = Math.min(claim.quantity, left)
    tooMany.set(claim.product_id, left - taken)
    takeOut(claim, taken / claim.quantity, stamp)
  }
}

type Asked = { saleId: number; product: number | null; claimed: number; cancelledReturn: number }

function beyondSold({ claimed, ...asked }: Asked): number {
  const { sold, back } = statement<{ sold: number; back: number }>(
    state.db,
    `SELECT sold, iif((SELECT status FROM sales WHERE id = @saleId) = 'cancelled', sold, back) AS back
     FROM (SELECT TOTAL(COALESCE(NULLIF(stock_quantity, 0), quantity)) AS sold FROM sale_items
           WHERE sale_id = @saleId AND product_id = @product),
       (SELECT TOTAL(i.stock_delta) AS back FROM product_returns r JOIN product_return_items i ON i.return_id = r.id
        WHERE r.sale_id = @saleId AND r.status = 'active' AND r.id <> @cancelledReturn AND i.product_id = @product)`,
  ).get(asked)!
  return Math.max(0, Math.min(claimed, back, back + claimed - sold))
}

type Movement = Pick<RowOf<typeof stockAdjustments>, 'product_id' | 'variant_id' | 'quantity'> & { steps: number }

/** What a claim has moved under keys that begin so, by product. Of a kit that are its parts as they were then. */
const movedUnder = (key: string): Movement[] =>
  statement<Movement>(
    state.db,
    `SELECT product_id, variant_id, SUM(quantity) AS quantity, COUNT(*) AS steps FROM stock_adjustments
     WHERE sync_key >= @key AND sync_key < @key || '~' AND sync_key <> '' GROUP BY product_id`,
  ).all({ key })

function takeOut(claim: WarrantyRow, share: number, stamp: string): void {
  const key = movementKey(claim)
  const before = new Map(movedUnder(`once-${key}`).map(movement => [movement.product_id, movement]))
  for (const { product_id, variant_id, quantity } of movedUnder(key)) {
    const { quantity: taken, steps } = before.get(product_id) ?? { quantity: 0, steps: 0 }
    const by = -quantity * share - taken
    if (Math.abs(by) < 0.000001) continue
    moveGoods(product_id, by, {
      variantId: variant_id,
      reason: `Garantia ${claim.protocol}: peça que também voltou com a venda`,
      syncKey: `once-${key}${product_id}:${steps + 1}`,
      stamp,
    })
  }
}
