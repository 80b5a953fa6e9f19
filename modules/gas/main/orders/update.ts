/*
 * Changes the customer data and the notes of an order that is waiting or on the road, and leaves
 * its items and prices alone. The row is read, its version and status are checked, and the
 * address, the order and its event are then written together or not at all.
 */
import type { Fields } from '../../../../common/fields'
import { deliveryOrders } from '../../../../main/database/schema/deliveries'
import { updateRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { assertDeliveriesHere } from '../access'
import { deliveriesChanged } from '../changed'
import { customerData, rememberAddress } from '../customers/data'
import type { DeliveryOrderDetail } from '../records'
import { shortText } from '../values'
import { noteEvent } from './events'
import { checkVersion, deliveryOrder, orderRow } from './read'

/** Another address or a note, also while the driver is on the road. */
export function updateDelivery({ id, version, customer: given, notes }: Fields): DeliveryOrderDetail {
  assertDeliveriesHere(id)
  const order = orderRow(id)
  checkVersion(order, version)
  if (order.status !== 'waiting' && order.status !== 'in_transit')
    throw new Error('Pedido concluído ou cancelado não pode ser alterado.')
  const customer = customerData(given as Fields)
  const stamp = now()
  const moved = state.db.transaction(() => {
    // Whoever was deleted since still gets what is on the road.
    const isNewAddress = order.customer_id !== null && rememberAddress(order.customer_id, customer)
    // The id goes in first, so the order's record keeps its link to the customer; without a
    // customer_id it is left out. The raised version makes copies read earlier fail in
    // checkVersion.
    updateRow(state.db, deliveryOrders, order.id, {
      customer_json: JSON.stringify({ ...(order.customer_id && { id: order.customer_id }), ...customer }),
      notes: shortText(notes, 1000),
      updated_at: stamp,
      version: order.version + 1,
    })
    const details = 'Reimprima a via de entrega e avise o entregador.'
    noteEvent('Dados da entrega atualizados', { orderId: order.id, details }, stamp)
    return isNewAddress
  })()
  // True where rememberAddress said so, and false for an order without a customer, for which it is
  // not called.
  if (moved) deliveriesChanged()
  return deliveryOrder(order.id)
}
