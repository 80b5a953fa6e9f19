import { textOf } from '../../common/fields'
import { decimals } from '../../common/pricing/rounding'
import type { productBatches } from '../database/schema/stock'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'

type Batch = RowOf<typeof productBatches>
export type BatchAllocation = { batchId: number; lotCode: string; quantity: number; expirationDate: string }

/** Takes a quantity out of the lots of one size, the earliest expiry first. Lots that do not cover it stop nothing. */
export function takeFromLots(
  productId: number,
  variantId: number | null,
  quantity: number,
  stamp: string,
  condition = 'TRUE',
): { lot: Batch; taken: number }[] {
  const { db } = state
  const lots = statement<Batch>(
    db,
    `SELECT * FROM product_batches
     WHERE product_id = ? AND status = 'active' AND available_quantity > 0 AND COALESCE(variant_id, 0) = ? AND ${condition}
     ORDER BY COALESCE(expiration_date, '') = '', expiration_date, purchase_date, id`,
  ).all(productId, variantId ?? 0)
  const portions: { lot: Batch; taken: number }[] = []
  let left = quantity
  for (const lot of lots) {
    if (left <= 0) break
    const taken = Math.min(left, lot.available_quantity)
    statement(
      db,
      `UPDATE product_batches SET available_quantity = ROUND(available_quantity - @taken, 9), updated_at = @stamp,
         status = CASE WHEN ROUND(available_quantity - @taken, 9) <= 0 THEN 'depleted' ELSE status END WHERE id = @id`,
    ).run({ taken, stamp, id: lot.id })
    portions.push({ lot, taken })
    left = decimals(left - taken, 6)
  }
  return portions
}

const controlled = 'EXISTS (SELECT 1 FROM products WHERE id = product_id AND lot_control = 1)'

/** Takes a sold quantity out of the product's lots, and notes of which, so that a cancellation gives it back. */
export const allocateProductBatches = (
  productId: number,
  quantity: number,
  saleItemId: number,
  stamp = now(),
  variantId: number | null = null,
): BatchAllocation[] =>
  takeFromLots(productId, variantId, quantity, stamp, controlled).map(({ lot, taken }) => {
    statement(
      state.db,
      'INSERT INTO sale_item_batches (sale_item_id, batch_id, quantity, created_at) VALUES (?, ?, ?, ?)',
    ).run(saleItemId, lot.id, taken, stamp)
    return {
      batchId: lot.id,
      lotCode: lot.lot_code,
      quantity: taken,
      expirationDate: textOf(lot.expiration_date),
    }
  })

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
