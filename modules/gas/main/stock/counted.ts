import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { moveGoods } from '../../../../main/stock/movement'
import type { ReservedLine } from '../records'
import { orderLines } from './reserved'

/*
 * Whoever counts the shelf counts what stands there, and not what a driver has on the road. What an order holds of it is
 * lifted by a row of the opposite amount: the shelf is free to be sold. Its sale will take the goods from the stock all the
 * same, so the order's end, with money or without, puts them back.
 */

/** Follows a count, in its transaction. */
export function noteCountedShelf(productId: number, variantId: number | null): void {
  statement(
    state.db,
    `INSERT INTO gas_stock_reservations524 (order_id, product_id, variant_id, quantity)
     SELECT order_id, product_id, variant_id, -SUM(quantity) FROM (${orderLines("o.status = 'in_transit'")})
     WHERE product_id = @productId AND (@variantId = 0 OR variant_id IN (0, @variantId))
     GROUP BY order_id, product_id, variant_id HAVING SUM(quantity) > 0`,
  ).run({ productId, variantId: variantId ?? 0, order: 0 })
}

/** An order has ended: what it had on the road during a count was no part of the stock. */
export function settleCountedShelf(orderId: number, stamp: string): void {
  const away = statement<ReservedLine>(
    state.db,
    'DELETE FROM gas_stock_reservations524 WHERE order_id = ? AND quantity < 0 RETURNING *',
  ).all(orderId)
  for (const { product_id, variant_id, quantity } of away)
    moveGoods(product_id, -quantity, {
      reason: 'Contagem com a mercadoria na rua',
      stamp,
      variantId: variant_id || null,
    })
}
