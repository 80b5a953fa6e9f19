import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { containersFor, linkedReturnProduct } from '../../../../main/returns/containers/product'
import type { SaleLine } from '../../../../main/sale/sale-line'
import { agreedItems, agreedLines } from '../money/agreed-lines'
import { orderDetail } from '../orders/read'
import type { DeliveryOrderRow } from '../records'

type Container = { order_id: number; quantity: number }

/**
 * How many containers of a kind drivers have with them that nobody has paid yet. An order holds none of them, but its sale
 * takes them from the stock: those that the customer pays for, and those that will be owed.
 */
export function containersOnTheRoad(productId: number): Container[] {
  const orders = statement<DeliveryOrderRow>(
    state.db,
    `SELECT * FROM gas_orders522 o WHERE o.status = 'in_transit' AND +o.sale_id IS NULL AND EXISTS (
       SELECT 1 FROM gas_order_items522 i LEFT JOIN products p ON p.id = i.product_id
       WHERE i.order_id = o.id AND (i.product_id = @productId
         OR (p.returnable_enabled = 1 AND COALESCE(p.return_product_id, 0) IN (0, @productId))))`,
  ).all({ productId })
  return orders.flatMap(order => {
    const lines = agreedLines(agreedItems(orderDetail(order)))
    const quantity = lines.reduce((sum, line) => sum + containersOf(line, lines, productId), 0)
    return quantity ? [{ order_id: order.id, quantity }] : []
  })
}

function containersOf(line: SaleLine, lines: readonly SaleLine[], productId: number): number {
  if (line.returnable_charge) return line.id === productId ? line.quantity : 0
  const isCharged = lines.some(
    charge => charge.returnable_charge && charge.returnable_source_line_key === line.line_key,
  )
  if (!line.returnable_enabled || isCharged || linkedReturnProduct(line)?.id !== productId) return 0
  return containersFor(line.quantity, line.return_quantity)
}
