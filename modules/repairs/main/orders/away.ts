/*
 * Lists the parts that sit in repaired devices nobody has collected or paid for, so that the stock
 * code can tell them from goods on the shelf. `open` finds the orders in SQL by state and
 * `paid_at`, while `lines` asks `isCharged` about a single one, so the two conditions have to be
 * changed together.
 */
import type { Fields } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { DocumentsAway } from '../../../../main/stock/away/documents'
import { isCharged } from '../../common/states'
import type { RepairOrderRow } from '../records'
import { storedItems } from './items'
import { orderRow } from './read'

/** The parts are in the device. */
export const isRepaired = ({ status }: Pick<RepairOrderRow, 'status'>): boolean =>
  status === 'ready' || status === 'delivered'

/** Parts in devices that wait for their owners. */
export const repairsAway: DocumentsAway = {
  kind: 'os',
  where: 'em consertos prontos',
  open: () =>
    statement<number>(
      state.db,
      "SELECT id FROM technical_service_orders WHERE status = 'ready' AND COALESCE(paid_at, '') = ''",
    )
      .pluck()
      .all(),
  // Checks the order again, so an id that is gone, or an order no longer waiting, gives an empty
  // list instead of an error.
  lines(id) {
    const order = orderRow(id)
    if (order?.status !== 'ready' || isCharged(order)) return []
    const left_at = readySince(id)
    return partsOf(id).map(part => ({ ...part, left_at }))
  },
}

/** An order's items as a sale would name them. */
export const partsOf = (orderId: number): Fields[] =>
  storedItems(orderId).map(({ id: _, ...item }) => ({ ...item, id: item.product_id, name: item.description }))

/**
 * An order can become ready more than once, and MAX takes the latest time. Without such an event
 * it still returns one row, holding null.
 */
const readySince = (id: number): string | null =>
  statement<string | null>(
    state.db,
    "SELECT MAX(created_at) FROM technical_service_order_events WHERE order_id = ? AND status = 'ready'",
  )
    .pluck()
    .get(id)!
