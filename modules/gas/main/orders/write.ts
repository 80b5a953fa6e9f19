import { deliveryOrders } from '../../../../main/database/schema/deliveries'
import { statement } from '../../../../main/database/statements'
import { insertRow, updateRow } from '../../../../main/database/write-row'
import { state } from '../../../../main/frame/state'
import type { DeliveryOrderRow } from '../records'

/** The order that a request has already made; a cancelled one does not count. */
export const orderOfRequest = (requestId: string): DeliveryOrderRow | undefined =>
  statement<DeliveryOrderRow>(
    state.db,
    "SELECT * FROM gas_orders522 WHERE request_id = ? AND status <> 'cancelled'",
  ).get(requestId)

/** Changes an order, or makes the one that a request asks for; gives its id. */
export function writeOrder(
  row: Partial<DeliveryOrderRow>,
  order: Pick<DeliveryOrderRow, 'id' | 'version'> | string,
  stamp: string,
): number {
  const { db, currentOperator } = state
  if (typeof order === 'string') {
    // A cancelled order gives its request free for the one that replaces it.
    statement(
      db,
      "UPDATE gas_orders522 SET request_id = request_id || '#' || id WHERE request_id = ? AND status = 'cancelled'",
    ).run(order)
    return insertRow(db, deliveryOrders, {
      ...row,
      request_id: order,
      created_at: stamp,
      updated_at: stamp,
      created_by: currentOperator?.id ?? null,
    })
  }
  updateRow(db, deliveryOrders, order.id, { ...row, updated_at: stamp, version: order.version + 1 })
  return order.id
}
