/*
 * Sends a driver out with a set of waiting orders, and reads such a route back with its orders.
 * All orders are checked before anything is written; then the route, the orders and their events
 * are stored in one transaction. The rest of the program hears of changed stock after the commit.
 * A request that has its route already gets that route again.
 */
import type { Fields } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { afterCatalogChange } from '../../../../main/catalog/after-change'
import { deliveryOrders, deliveryRoutes } from '../../../../main/database/schema/deliveries'
import { statement } from '../../../../main/database/statements'
import { insertRow, updateRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { assertDeliveriesHere } from '../access'
import { noteEvent } from '../orders/events'
import { checkVersion, orderDetail, orderRow } from '../orders/read'
import type { DeliveryOrderRow, DeliveryRoute, DeliveryRouteDetail } from '../records'
import { settleCountedShelf } from '../stock/counted'
import { identifier, shortText } from '../values'
import { driverById } from './drivers'

export function deliveryRoute(id: unknown): DeliveryRouteDetail {
  const { db } = state
  const route = statement<DeliveryRoute>(db, 'SELECT * FROM gas_routes522 WHERE id = ?').get(identifier(id))
  if (!route) throw new Error('Saída não encontrada.')
  const orders = statement<DeliveryOrderRow>(db, 'SELECT * FROM gas_orders522 WHERE route_id = ? ORDER BY id')
  return { ...route, orders: orders.all(route.id).map(orderDetail) }
}

/** One driver leaves with a set of orders. What is paid at once has to be paid before it leaves. */
export function dispatch({ requestId: request, driverId, orders: chosen, notes }: Fields): DeliveryRouteDetail {
  // Anything but a list becomes an empty one, which the check for 1 to 100 orders refuses further
  // down.
  const asked = Array.isArray(chosen) ? chosen.map(recordOf) : []
  assertDeliveriesHere(...asked.map(({ id }) => id))
  const { db } = state
  const requestId = shortText(request, 80)
  if (!requestId) throw new Error('Identificação da saída ausente.')
  // Has to come before the orders are checked: after the first time they are no longer waiting,
  // and a repeated request would fail instead of getting its route.
  const known = statement<number>(db, 'SELECT id FROM gas_routes522 WHERE request_id = ?').pluck().get(requestId)
  if (known) return deliveryRoute(known)
  const driver = driverById(identifier(driverId))
  if (!driver?.active) throw new Error('Selecione um entregador ativo.')
  if (asked.length < 1 || asked.length > 100) throw new Error('Selecione os pedidos para esta saída.')
  // Keyed by the id of the row that was read, so an order named twice is noticed. The rows are
  // kept for the writes below, which need their versions.
  const leaving = new Map<number, DeliveryOrderRow>()
  for (const { id, version } of asked) {
    const order = orderRow(id)
    if (leaving.has(order.id)) throw new Error('Pedido repetido na saída.')
    checkVersion(order, version)
    if (order.status !== 'waiting') throw new Error('Um pedido selecionado já saiu ou foi cancelado. Atualize a lista.')
    // An order to be paid on delivery may leave without a sale; one to be paid now needs its sale
    // first.
    if (order.payment_timing === 'now' && !order.sale_id)
      throw new Error('Confirme o pagamento na hora antes de despachar este pedido.')
    leaving.set(order.id, order)
  }

  const stamp = now()
  const { id: driver_id, name: driver_name, vehicle, plate } = driver
  // Filled inside the transaction but used after it, so a rollback announces nothing.
  const counted: number[] = []
  const routeId = db.transaction(() => {
    // Name, vehicle and plate are copied from the driver, so the route and the reports keep them
    // as they were on leaving, whatever is changed in the driver's record later.
    const route_id = insertRow(db, deliveryRoutes, {
      request_id: requestId,
      driver_id,
      driver_name,
      vehicle,
      plate,
      notes: shortText(notes, 500),
      created_at: stamp,
    })
    for (const order of leaving.values()) {
      const { id, version } = order
      // Gets the order as it was read, before the update below puts it on the road.
      counted.push(...settleCountedShelf(order, stamp))
      // The raised version makes a screen that still shows the order as waiting fail in
      // checkVersion.
      updateRow(db, deliveryOrders, id, {
        status: 'in_transit',
        route_id,
        driver_id,
        dispatched_at: stamp,
        updated_at: stamp,
        version: version + 1,
      })
      // Gives "João • ABC1D23", or just "João" where there is no plate.
      const details = [driver_name, plate].filter(Boolean).join(' • ')
      noteEvent('Saiu para entrega', { orderId: id, routeId: route_id, details }, stamp)
    }
    return route_id
  })()
  if (counted.length)
    afterCatalogChange({ ids: counted, reason: 'dos clientes e vendas de entregas', source: 'gas-delivery' })
  // Read anew, so the orders come back with their new status, version and event.
  return deliveryRoute(routeId)
}
