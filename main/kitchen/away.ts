import { listOf } from '../../common/fields'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import type { DocumentsAway } from '../stock/away/documents'

const unpaid = "payment_status = 'pending' AND status <> 'cancelled'"

/** Whoever hasn't paid for a meal by then never will: its cart was given up. */
const longestMs = 48 * 3_600_000

/** Meals that are cooked before they are paid. */
export const mealsAway: DocumentsAway = {
  kind: 'preparo',
  where: 'em preparo',
  open: () =>
    statement<number>(state.db, `SELECT id FROM preparation_tickets WHERE ${unpaid} AND created_at > ?`)
      .pluck()
      .all(new Date(Date.parse(now()) - longestMs).toISOString()),
  lines: id =>
    statement<{ items_json: string; created_at: string }>(
      state.db,
      `SELECT items_json, created_at FROM preparation_tickets WHERE ${unpaid} AND id = ?`,
    )
      .all(id)
      .flatMap(({ items_json, created_at }) => listOf(items_json).map(item => ({ ...item, left_at: created_at }))),
}
