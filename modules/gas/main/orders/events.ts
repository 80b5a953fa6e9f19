/*
 * Adds one row to the delivery history, under the name of the operator at that moment.
 */
import { deliveryEvents } from '../../../../main/database/schema/deliveries'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'

type About = { orderId?: number | null; routeId?: number | null; details?: string }

/** The history of an order, for whoever asks later who did what. */
export function noteEvent(
  action: string,
  { orderId = null, routeId = null, details = '' }: About,
  stamp = now(),
): void {
  // Details are cut to 1000 characters. Callers that update an order pass their own stamp, so both
  // rows show the same time.
  insertRow(state.db, deliveryEvents, {
    order_id: orderId,
    route_id: routeId,
    action,
    details: details.slice(0, 1000),
    operator_name: state.currentOperator?.name ?? '',
    created_at: stamp,
  })
}
