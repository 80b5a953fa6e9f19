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

/** Told of every count, with the size that was counted, inside its transaction. Filled at the start by the program. */
export const countListeners: ((productId: number, variantId: number | null, stamp: string) => void)[] = []

export function tellCount(productId: number, variantId: number | null, stamp: string): void {
  for (const listener of countListeners) listener(productId, variantId, stamp)
}

const counts = new Map<number, number>()

/**
 * How often a product was counted since the program started. When the cloud confirms a stock that was sent, this tells
 * whether it is still the latest count; a sale in between doesn't matter.
 */
export const stockCounts = (productId: number): number => counts.get(productId) ?? 0

/** Answers how many movements will not be sent. Runs inside the transaction that writes the new stock. */
export function retirePendingStockMovements(productIds: readonly number[], stamp: string): number {
  for (const id of productIds) counts.set(id, stockCounts(id) + 1)
  return statement(
    state.db,
    `UPDATE stock_adjustments SET sync_eligible = 0, synced_at = ?
     WHERE product_id IN (SELECT value FROM json_each(?)) AND COALESCE(sync_eligible, 1) = 1
       AND COALESCE(synced_at, '') = ''`,
  ).run(stamp, JSON.stringify(productIds)).changes
}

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
