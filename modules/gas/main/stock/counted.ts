import { decimals } from '../../../../common/pricing/rounding'
import { deliveryReservations } from '../../../../main/database/schema/deliveries'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { state } from '../../../../main/frame/state'
import { returnedOf, type SoldItem } from '../../../../main/returns/returned'
import type { SaleRow } from '../../../../main/sale/store/store-sale'
import { moveGoods } from '../../../../main/stock/movement'
import type { DeliveryOrderRow, ReservedLine } from '../records'
import { containersOnTheRoad } from './containers'
import { orderLines } from './reserved'

/*
 * Whoever counts the shelf counts what stands there: not what a driver has on the road, but also what is paid and still
 * waits for one. What a count has seen otherwise than the books is noted by a row of the opposite amount.
 *
 * An unpaid order on the road holds nothing of the counted shelf any more. Its sale will take the goods from the stock all
 * the same, so the order's end, with money or without, puts them back. The sale of a paid order took them before the count,
 * so they leave the stock once more when they leave the shelf.
 */

/** What the sales of paid orders took, line by line, of goods that still stand there. Containers go with what is in them. */
const paidAndWaiting = `
  SELECT o.id AS order_id, i.id AS item_id, i.product_id,
    iif(p.fraction_sale_enabled = 1, 0, COALESCE(i.variant_id, 0)) AS variant_id, i.stock_quantity AS quantity
  FROM gas_orders522 o CROSS JOIN sale_items i ON i.sale_id = o.sale_id CROSS JOIN products p ON p.id = i.product_id
  WHERE o.status = 'waiting' AND NOT EXISTS (SELECT 1 FROM sale_item_recipe_usage WHERE sale_item_id = i.id)
    AND NOT EXISTS (SELECT 1 FROM customer_returnables r WHERE r.sale_id = o.sale_id AND r.return_product_id = p.id)
  UNION ALL
  SELECT o.id, i.id, u.component_product_id, 0, u.quantity_base
  FROM gas_orders522 o CROSS JOIN sale_items i ON i.sale_id = o.sale_id
    CROSS JOIN sale_item_recipe_usage u ON u.sale_item_id = i.id
  WHERE o.status = 'waiting' AND u.package_quantity_base = 1`

const isCounted = 'product_id = @productId AND (@variantId = 0 OR variant_id IN (0, @variantId))'

type WaitingLine = ReservedLine & { order_id: number; item_id: number }

/** Follows a count, in its transaction. What an earlier one has noted of the same shelf is settled by it. */
export function noteCountedShelf(productId: number, variantId: number | null): void {
  const { db } = state
  const shelf = { productId, variantId: variantId ?? 0, order: 0 }
  statement(
    db,
    `DELETE FROM gas_stock_reservations524 WHERE quantity < 0 AND ${isCounted}
       AND order_id IN (SELECT id FROM gas_orders522 WHERE status IN ('waiting', 'in_transit'))`,
  ).run(shelf)
  statement(
    db,
    `INSERT INTO gas_stock_reservations524 (order_id, product_id, variant_id, quantity)
     SELECT order_id, product_id, variant_id, -SUM(quantity) FROM (${orderLines("o.status = 'in_transit'")})
     WHERE ${isCounted} GROUP BY order_id, product_id, variant_id`,
  ).run(shelf)
  for (const { order_id, quantity } of containersOnTheRoad(productId))
    insertRow(db, deliveryReservations, { order_id, product_id: productId, quantity: -quantity })
  const waiting = statement<WaitingLine>(db, `SELECT * FROM (${paidAndWaiting}) WHERE ${isCounted}`).all(shelf)
  for (const { order_id, item_id, product_id, variant_id, quantity } of waiting) {
    const leaves = decimals(quantity * shareLeft(item_id), 6)
    if (leaves > 0) insertRow(db, deliveryReservations, { order_id, product_id, variant_id, quantity: -leaves })
  }
}

/** How much of a sold line its customer still gets: what came back before the driver left goes nowhere. */
function shareLeft(itemId: number): number {
  const { db } = state
  const item = statement<SoldItem>(db, 'SELECT * FROM sale_items WHERE id = ?').get(itemId)!
  const sale = statement<SaleRow>(db, 'SELECT * FROM sales WHERE id = ?').get(item.sale_id)!
  return 1 - returnedOf(sale).get(itemId)! / item.quantity
}

/** An order leaves or ends: what the last count saw otherwise is put right. Answers whose stock it was. */
export function settleCountedShelf({ id, status }: Pick<DeliveryOrderRow, 'id' | 'status'>, stamp: string): number[] {
  const noted = statement<ReservedLine>(
    state.db,
    'DELETE FROM gas_stock_reservations524 WHERE order_id = ? AND quantity < 0 RETURNING *',
  ).all(id)
  const stoodThere = status === 'waiting'
  for (const { product_id, variant_id, quantity } of noted)
    moveGoods(product_id, stoodThere ? quantity : -quantity, {
      reason: stoodThere ? 'Contagem com a mercadoria à espera do entregador' : 'Contagem com a mercadoria na rua',
      stamp,
      variantId: variant_id || null,
    })
  return noted.map(({ product_id }) => product_id)
}
