/*
 * Ends a delivery order, either by a decision made for the delivery or because its sale was
 * cancelled elsewhere. Both ways mark the order through `markCancelled`, which also settles its
 * counted stock, and then close routes with the same time stamp. Only `endOrder` notes an event
 * here.
 */
import { deliveryOrders } from '../../../../main/database/schema/deliveries'
import { updateRow } from '../../../../main/database/write-row'
import { state } from '../../../../main/frame/state'
import type { Decision } from '../../../../main/sale/parts'
import { noteEvent } from '../orders/events'
import type { DeliveryOrderRow } from '../records'
import { closeRoutes } from '../routes/close'
import { settleCountedShelf } from '../stock/counted'

/** Marks a cancelled sale whose reason somebody typed for its delivery. */
export const fromDeliveries = 'gas_delivery'

type Ending = Decision & { withSale: boolean }

export function endOrder(order: DeliveryOrderRow, { by, reason, stamp, withSale }: Ending): void {
  markCancelled(order, reason, stamp)
  // `withSale` only picks the wording; the sale itself isn't touched here.
  const outcome = withSale ? 'Venda cancelada e estoque devolvido.' : 'Reserva liberada; estoque físico preservado.'
  const details = `${reason} · Autorizado por ${by?.name ?? ''} (#${by?.id ?? ''}). ${outcome}`
  noteEvent('Entrega cancelada', { orderId: order.id, routeId: order.route_id, details }, stamp)
  closeRoutes(stamp)
}

/** Its sale was cancelled on the sales screen, or by another computer. */
export function endWithSale(order: DeliveryOrderRow, stamp: string): void {
  // A reason the order already has is kept; the general text only fills a gap.
  markCancelled(order, order.cancel_reason || 'Venda vinculada cancelada ou estornada no PDV', stamp)
  closeRoutes(stamp)
}

/**
 * Raises the version, so a request that read the order earlier no longer matches it.
 */
function markCancelled(order: DeliveryOrderRow, reason: string, stamp: string): void {
  updateRow(state.db, deliveryOrders, order.id, {
    status: 'cancelled',
    payment_state: 'cancelled',
    cancelled_at: stamp,
    cancel_reason: reason,
    updated_at: stamp,
    version: order.version + 1,
  })
  settleCountedShelf(order, stamp)
}
