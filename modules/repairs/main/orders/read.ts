/*
 * Looks up service orders by id and shapes them for display. `orderRow` and `knownOrder` give the
 * raw row with the device's stored code in it, so they are for internal work; `orderDetail` and
 * `knownDetail` pass through `shownOrders`, which leaves only a flag that a code exists. The
 * `known` functions throw where the others answer undefined or null.
 */
import { idOf } from '../../../../common/fields'
import { storedList } from '../../../../common/json'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { annotate } from '../money/returned'
import type { CheckEntry, RepairEvent, RepairOrder, RepairOrderRow, ShownOrder } from '../records'

export const orderRow = (id: unknown): RepairOrderRow | undefined =>
  statement<RepairOrderRow>(state.db, 'SELECT * FROM technical_service_orders WHERE id = ?').get(idOf(id))

export function knownOrder(id: unknown): RepairOrderRow {
  const row = orderRow(id)
  if (!row) throw new Error('Ordem de serviço não encontrada.')
  return row
}

/** Without the device's code, which nobody needs to see a list. */
export const shownOrders = (rows: readonly RepairOrderRow[]): ShownOrder[] =>
  annotate(rows).map(({ device_password, agreed_discount: _, ...row }) =>
    Object.assign(row, { has_device_password: device_password !== '' }),
  )

export function orderDetail(id: unknown): RepairOrder | null {
  const row = orderRow(id)
  if (!row) return null
  const { db } = state
  // An item with a variant shows that variant's stock, any other the product's. The left joins
  // keep free items and goods that have left the catalog, with a null stock. Items come in the
  // order of their ids, events with the newest first.
  return {
    ...shownOrders([row])[0]!,
    checklist: storedList<CheckEntry>(row.checklist_json),
    items: statement<RepairOrder['items'][number]>(
      db,
      `SELECT i.*, CASE WHEN i.variant_id > 0 THEN v.stock ELSE p.stock END AS stock_available
       FROM technical_service_order_items i
         LEFT JOIN products p ON p.id = i.product_id
         LEFT JOIN product_variants v ON v.id = i.variant_id AND v.product_id = i.product_id
       WHERE i.order_id = ? ORDER BY i.id`,
    ).all(row.id),
    events: statement<RepairEvent>(
      db,
      'SELECT * FROM technical_service_order_events WHERE order_id = ? ORDER BY id DESC',
    ).all(row.id),
  }
}

export function knownDetail(id: unknown): RepairOrder {
  const order = orderDetail(id)
  if (!order) throw new Error('Ordem de serviço não encontrada.')
  return order
}
