import { textOf } from '../../common/fields'
import { decimals } from '../../common/pricing/rounding'
import type { productBatches } from '../database/schema/stock'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'

type Batch = RowOf<typeof productBatches>
export type BatchAllocation = { batchId: number; lotCode: string; quantity: number; expirationDate: string }

/** Takes a sold quantity out of the product's lots, the earliest expiry first. Lots that do not cover it stop nothing. */
export function allocateProductBatches(
  productId: number,
  quantity: number,
  saleItemId: number,
  stamp = now(),
  variantId: number | null = null,
): BatchAllocation[] {
  const { db } = state
  const batches = statement<Batch>(
    db,
    `SELECT * FROM product_batches
     WHERE product_id = ? AND status = 'active' AND available_quantity > 0 AND COALESCE(variant_id, 0) = ?
       AND EXISTS (SELECT 1 FROM products WHERE id = product_id AND lot_control = 1)
     ORDER BY COALESCE(expiration_date, '') = '', expiration_date, purchase_date, id`,
  ).all(productId, variantId ?? 0)

  const allocations: BatchAllocation[] = []
  let left = quantity
  for (const batch of batches) {
    if (left <= 0) break
    const taken = Math.min(left, batch.available_quantity)
    statement(
      db,
      `UPDATE product_batches SET available_quantity = ROUND(available_quantity - @taken, 9), updated_at = @stamp,
         status = CASE WHEN ROUND(available_quantity - @taken, 9) <= 0 THEN 'depleted' ELSE status END WHERE id = @id`,
    ).run({ taken, stamp, id: batch.id })
    statement(
      db,
      'INSERT INTO sale_item_batches (sale_item_id, batch_id, quantity, created_at) VALUES (?, ?, ?, ?)',
    ).run(saleItemId, batch.id, taken, stamp)
    allocations.push({
      batchId: batch.id,
      lotCode: batch.lot_code,
      quantity: taken,
      expirationDate: textOf(batch.expiration_date),
    })
    left = decimals(left - taken, 3)
  }
  return allocations
}

type Taken = { id: number; sale_item_id: number; batch_id: number; quantity: number; created_at: string }

/** Gives a sold line's quantities back to its lots. Once per line: the rows stay, so a second call gives them twice. */
export function restoreSaleItemBatches(saleItemId: number, stamp = now()): Taken[] {
  const { db } = state
  const taken = statement<Taken>(db, 'SELECT * FROM sale_item_batches WHERE sale_item_id = ? ORDER BY id').all(
    saleItemId,
  )
  for (const { batch_id, quantity } of taken)
    statement(
      db,
      `UPDATE product_batches SET available_quantity = ROUND(available_quantity + ?, 9), status = 'active', updated_at = ?
       WHERE id = ?`,
    ).run(quantity, stamp, batch_id)
  return taken
}

/** The product is counted in a smaller unit from now on, `factor` of which make one of the old. */
export function recountLots(productId: number, factor: number): void {
  const { db } = state
  const ofProduct = '(SELECT id FROM product_batches WHERE product_id = @productId)'
  statement(
    db,
    `UPDATE sale_item_batches SET quantity = ROUND(quantity * @factor, 6) WHERE batch_id IN ${ofProduct}`,
  ).run({ productId, factor })
  statement(
    db,
    `UPDATE product_batches SET quantity = ROUND(quantity * @factor, 6), cost = cost / @factor,
       available_quantity = ROUND(available_quantity * @factor, 6) WHERE product_id = @productId`,
  ).run({ productId, factor })
}
