import { randomUUID } from 'node:crypto'
import { decimals } from '../../common/pricing/rounding'
import { stockAdjustments } from '../database/schema/stock'
import { statement } from '../database/statements'
import { insertRow } from '../database/write-row'
import { state } from '../frame/state'

/*
 * A stock that was counted or typed replaces the old one, here and in the cloud. What was still to be sent of the old
 * one is then never sent, and the note of the count is history only: either would move the new stock once more.
 */

/** Answers how many movements will not be sent. Runs inside the transaction that writes the new stock. */
export const retirePendingStockMovements = (productIds: readonly number[], stamp: string): number =>
  statement(
    state.db,
    `UPDATE stock_adjustments SET sync_eligible = 0, synced_at = ?
     WHERE product_id IN (SELECT value FROM json_each(?)) AND COALESCE(sync_eligible, 1) = 1
       AND COALESCE(synced_at, '') = ''`,
  ).run(stamp, JSON.stringify(productIds)).changes

type Count = {
  product: { id: number; stock: number }
  newStock: number
  reason: string
  stamp: string
  userId?: number | null
}

export const noteStockCount = ({ product, newStock, reason, stamp, userId }: Count): number =>
  insertRow(state.db, stockAdjustments, {
    product_id: product.id,
    quantity: decimals(newStock - product.stock, 6),
    previous_stock: product.stock,
    new_stock: newStock,
    reason,
    user_id: userId ?? null,
    created_at: stamp,
    sync_key: `stock-count:${randomUUID()}`,
    sync_eligible: 0,
    synced_at: stamp,
  })
