/*
 * Keeps count of how many containers of a debt have come back, and derives its status from that
 * count. A return raises the count and a cancelled return lowers it, so a debt can move from
 * `pending` over `partial` to `returned` and back again. Each change also marks the row as unsent.
 */
import { decimals } from '../../../common/pricing/rounding'
import { customerReturnables } from '../../database/schema/customers'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import type { CustomerReturnable } from '../records'

/**
 * Quantities are rounded to six places, so a difference up to this size counts as none.
 */
const tolerance = 0.000001

export const containersById = (id: number): CustomerReturnable | undefined =>
  statement<CustomerReturnable>(state.db, 'SELECT * FROM customer_returnables WHERE id = ?').get(id)

export const isOwed = ({ status }: CustomerReturnable): boolean => status === 'pending' || status === 'partial'

/** Containers came back with a return. Part of its transaction. */
export function countContainersIn(owed: CustomerReturnable, quantity: number, returnId: number, stamp: string): void {
  const { quantity_expected: expected, quantity_returned: before } = owed
  // Capped at what was owed: with 3 expected and 2 back, another 2 give 3, not 4. The surplus is
  // not kept.
  const returned = Math.min(expected, decimals(before + quantity, 6))
  const all = returned + tolerance >= expected
  updateRow(state.db, customerReturnables, owed.id!, {
    quantity_returned: returned,
    status: all ? 'returned' : 'partial',
    last_return_id: returnId,
    returned_at: all ? stamp : null,
    ...unsent,
    updated_at: stamp,
  })
}

/** The return that brought them was cancelled: the customer owes them again. */
export function countContainersOut(id: number, quantity: number, stamp: string): void {
  // A cancelled debt stays closed, even if a return that once counted for it is undone.
  const owed = containersById(id)
  if (!owed || owed.status === 'cancelled') return
  // Undoing 1 of 3 returned leaves 2 and `partial`. Undoing all 3 leaves 0 and `pending`.
  const returned = Math.max(0, decimals(owed.quantity_returned - quantity, 6))
  updateRow(state.db, customerReturnables, id, {
    quantity_returned: returned,
    status: returned > tolerance ? 'partial' : 'pending',
    last_return_id: null,
    returned_at: null,
    ...unsent,
    updated_at: stamp,
  })
}

/**
 * Spread into both updates, so no change of the count is left marked as sent. It may stand below
 * the functions because they read it when called, after the module has loaded.
 */
const unsent = { sync_status: 'pending', sync_error: '', synced_at: null }
