import { listOf } from '../../common/fields'
import type { preparationTickets } from '../database/schema/service'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { isBeingPrepared } from '../online-orders/away'
import type { DocumentsAway } from '../stock/away/documents'
import { cookedMeal } from './ordered'

/** Where the cart became an order, that order says what is out, whatever becomes of the ticket. */
const unpaid = `IIF(online_order_id IS NULL, payment_status = 'pending' AND status <> 'cancelled', payment_status <> 'paid')`

/** Whoever hasn't paid for a meal by then never will: its cart was given up. */
const longestMs = 48 * 3_600_000

/** Meals that are cooked before they are paid. */
export const mealsAway: DocumentsAway = {
  kind: cookedMeal,
  where: 'em preparo',
  open: () =>
    statement<number>(state.db, `SELECT id FROM preparation_tickets WHERE ${unpaid} AND created_at > ?`)
      .pluck()
      .all(new Date(Date.parse(now()) - longestMs).toISOString()),
  lines: id =>
    statement<Pick<RowOf<typeof preparationTickets>, 'items_json' | 'created_at' | 'online_order_id'>>(
      state.db,
      `SELECT items_json, created_at, online_order_id FROM preparation_tickets WHERE ${unpaid} AND id = ?`,
    )
      .all(id)
      .filter(({ online_order_id }) => !online_order_id || isBeingPrepared(online_order_id))
      .flatMap(({ items_json, created_at }) => listOf(items_json).map(item => ({ ...item, left_at: created_at }))),
}
