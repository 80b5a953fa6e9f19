import { afterCatalogChange } from '../../../../../main/catalog/after-change'
import { deviceRoleState } from '../../../../../main/computer/role'
import { partWarranties } from '../../../../../main/database/schema/autoparts'
import { hostCopyOf } from '../../../../../main/database/schema/history-names'
import type { stockAdjustments } from '../../../../../main/database/schema/stock'
import type { RowOf } from '../../../../../main/database/schema/table'
import { statement } from '../../../../../main/database/statements'
import { now } from '../../../../../main/frame/clock'
import { state } from '../../../../../main/frame/state'
import { moveGoods } from '../../../../../main/stock/movement'
import type { WarrantyRow } from '../../records'
import { type ClaimedSale, leftOfSale, wasTakenOff } from './left-of-sale'
import { movementKey } from './put-back'

/*
 * A part that was sold once lies on the shelf once, whoever brings it back: claims, returns, the cancellation of its sale
 * or a correction.
 */

export const saleOfClaim = ({ sale_id, other_sale_number }: WarrantyRow): ClaimedSale =>
  sale_id ?? other_sale_number ?? ''

/**
 * Leaves in the stock what the claims of a sale may have put there: what was sold, less what came back with the sale itself.
 * The older claim goes first. A return that is being cancelled still stands, and is named here. Part of the caller's
 * transaction; answers whose stock has moved.
 */
export function countPartsOnce(sale: ClaimedSale, stamp: string, cancelledReturn = 0): number[] {
  const named = typeof sale === 'number' ? 'sale_id' : 'sale_id IS NULL AND other_sale_number'
  const claims = sale
    ? statement<WarrantyRow>(
        state.db,
        `SELECT * FROM ${partWarranties.name} WHERE ${named} = ? AND stock_returned_at IS NOT NULL ORDER BY id`,
      ).all(sale)
    : []
  if (!claims.length) return []
  const left = leftOfSale(sale, cancelledReturn)
  return claims.flatMap(claim => {
    const corrected = new Map(movedUnder(`once-${movementKey(claim)}`).map(moved => [moved.product_id, moved]))
    return movedUnder(movementKey(claim)).flatMap(({ product_id, variant_id, quantity }) => {
      // Of a part that the receipt doesn't know nobody can say how many there are.
      const stays = Math.min(quantity, left.get(product_id) ?? (wasTakenOff(sale, product_id) ? 0 : quantity))
      if (left.has(product_id)) left.set(product_id, left.get(product_id)! - stays)
      const { total, steps } = corrected.get(product_id) ?? { total: 0, steps: 0 }
      const by = stays - quantity - total
      if (Math.abs(by) < 0.000001) return []
      moveGoods(product_id, by, {
        variantId: variant_id,
        reason: `Garantia ${claim.protocol}: peça que já tinha voltado`,
        syncKey: `once-${movementKey(claim)}${product_id}:${steps + 1}`,
        stamp,
      })
      return product_id
    })
  })
}

/**
 * Other registers take their sales back, and this computer hears of it later. What nobody has touched for a week stays: the
 * shelf may have been counted since.
 */
export function countPartsElsewhere(): void {
  if (!deviceRoleState().isHost) return
  const sales = statement<string>(
    state.db,
    `SELECT DISTINCT w.other_sale_number FROM ${partWarranties.name} w
       CROSS JOIN ${hostCopyOf('sales')} s ON s.number = w.other_sale_number
     WHERE w.sale_id IS NULL AND w.other_sale_number <> '' AND w.stock_returned_at IS NOT NULL AND s.updated_at >= ?`,
  )
    .pluck()
    .all(new Date(Date.now() - 7 * 86_400_000).toISOString())
  const ids = state.db.transaction(() => sales.flatMap(sale => countPartsOnce(sale, now())))()
  if (ids.length) afterCatalogChange({ ids, reason: 'da devolução de produtos', source: 'warranty-returned' })
}

type Movement = Pick<RowOf<typeof stockAdjustments>, 'product_id' | 'variant_id' | 'quantity'> & {
  total: number
  steps: number
}

/** What was moved last under keys that begin so, by product: of a kit its parts, and whatever the claim says by now. */
const movedUnder = (key: string): Movement[] =>
  statement<Movement>(
    state.db,
    `SELECT product_id, variant_id, quantity, TOTAL(quantity) AS total, COUNT(*) AS steps, MAX(id) FROM stock_adjustments
     WHERE sync_key >= @key AND sync_key < @key || '~' AND sync_key <> '' GROUP BY product_id`,
  ).all({ key })
