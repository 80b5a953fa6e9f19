import { statement } from '../database/statements'
import { state } from '../frame/state'

/** A phone's clock and this computer's differ by a little. */
export const sameTimeMs = 5 * 60_000

export type ClosingSale = { id: number; number: string; total: number; ahead: number; created_at: string; live: 0 | 1 }

/**
 * The sale that has closed a table's dishes, whoever sat there since: a till's was made at that very moment, a phone's
 * before it arrived here, by a clock that may be ahead. Null where it isn't known here, undefined where they were taken off
 * the bill.
 */
export function closedBy(itemIds: readonly number[]): ClosingSale | null | undefined {
  const closed = statement<{ table_id: number; served: string; at: string }>(
    state.db,
    `SELECT table_id, min(created_at) AS served, max(updated_at) AS at FROM restaurant_table_items
     WHERE status = 'completed' AND id IN (SELECT value FROM json_each(?)) GROUP BY table_id`,
  ).get(JSON.stringify(itemIds))
  if (!closed) return undefined
  const until = new Date(Date.parse(closed.at) + sameTimeMs).toISOString()
  return (
    statement<ClosingSale>(
      state.db,
      `SELECT id, number, total, table_partial_paid_total AS ahead, created_at,
         status NOT IN ('cancelled', 'refunded') AS live FROM sales
       WHERE table_id = @table_id AND sale_type <> 'table_partial'
         AND ((created_at BETWEEN @served AND @until AND updated_at >= @served) OR updated_at = @at)
       ORDER BY @at IN (created_at, updated_at) DESC, created_at DESC, id DESC LIMIT 1`,
    ).get({ ...closed, until }) ?? null
  )
}
