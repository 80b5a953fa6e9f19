/*
 * Reads orders from the database and builds the full picture that screens and tickets get. An id
 * passes through orderRow, which throws where it finds nothing, and orderDetail then adds items,
 * route and events to the row. Code that changes an order calls checkVersion on the row it has
 * read, before its first write.
 */
import { storedRecord } from '../../../../common/json'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { DeliveryCustomer, DeliveryItem, DeliveryOrderDetail, DeliveryOrderRow, DeliveryRoute } from '../records'
import { identifier } from '../values'
import { assertIdle } from './at-work'
import { endOrdersOfCancelledSales } from './older-files'

/** As it is printed. */
export const orderNumber = (id: number): string => `G${String(id).padStart(6, '0')}`

export function orderRow(id: unknown): DeliveryOrderRow {
  // Comes before the SELECT, so that the row given back already has whatever this call changes.
  endOrdersOfCancelledSales()
  const row = statement<DeliveryOrderRow>(state.db, 'SELECT * FROM gas_orders522 WHERE id = ?').get(identifier(id))
  if (!row) throw new Error('Pedido não encontrado nesta empresa.')
  return row
}

export const deliveryOrder = (id: unknown): DeliveryOrderDetail => orderDetail(orderRow(id))

/**
 * Runs two queries for a row and a third where it has a route, so a caller that maps over a list
 * should limit its length first, as customerDeliveries does with 30.
 */
export function orderDetail(row: DeliveryOrderRow): DeliveryOrderDetail {
  const { db } = state
  return {
    ...row,
    number: orderNumber(row.id),
    customer: storedRecord<DeliveryCustomer>(row.customer_json) as DeliveryCustomer,
    items: statement<DeliveryItem>(db, 'SELECT * FROM gas_order_items522 WHERE order_id = ? ORDER BY id').all(row.id),
    route: row.route_id
      ? (statement<DeliveryRoute>(db, 'SELECT * FROM gas_routes522 WHERE id = ?').get(row.route_id) ?? null)
      : null,
    events: statement<DeliveryOrderDetail['events'][number]>(
      db,
      'SELECT * FROM gas_events522 WHERE order_id = ? ORDER BY id DESC LIMIT 50',
    ).all(row.id),
  }
}

/** Whoever changes an order has seen it as it is now, and nobody else is at it. */
export function checkVersion({ id, version }: Pick<DeliveryOrderRow, 'id' | 'version'>, seen: unknown): void {
  // A version left out becomes NaN, which equals no number, so such a change is refused too.
  if (Number(seen) !== version) throw new Error('Este pedido foi atualizado. Abra novamente antes de alterar.')
  assertIdle(id)
}

/** What one customer had delivered, the latest first. */
export const customerDeliveries = (customerId: unknown): DeliveryOrderDetail[] =>
  statement<DeliveryOrderRow>(state.db, 'SELECT * FROM gas_orders522 WHERE customer_id = ? ORDER BY id DESC LIMIT 30')
    .all(identifier(customerId))
    .map(orderDetail)
