import { businessTimestampParts, normalizeBusinessTimezone } from '../../common/dates'
import { businessTimezone } from '../frame/clock'
import { state } from '../frame/state'
import { statement } from './statements'

/**
 * Writes the shop's wall-clock day and time into its sales, from the moment at which each was made. Without `all` only
 * those that lack them or carry another zone's are written, and only those after a given id are looked at.
 */
export function rebuildBusinessTimestamps(
  zone: string = businessTimezone(),
  all = false,
  afterId = 0,
): { updated: number; timezone: string } {
  const timezone = normalizeBusinessTimezone(zone)
  if (!state.databaseOpen) return { updated: 0, timezone }
  const { db } = state
  return db.transaction(() => {
    const sales = statement<{ id: number; created_at: string }>(
      db,
      `SELECT id, created_at FROM sales
       WHERE id > ? AND (? OR COALESCE(business_date, '') = '' OR COALESCE(business_time, '') = ''
         OR COALESCE(business_timezone, '') <> ?)`,
    ).all(afterId, all ? 1 : 0, timezone)
    const stamp = statement(
      db,
      'UPDATE sales SET business_date = ?, business_time = ?, business_timezone = ? WHERE id = ?',
    )
    for (const sale of sales) {
      const { date, time } = businessTimestampParts(sale.created_at, timezone)
      stamp.run(date, time, timezone, sale.id)
    }
    return { updated: sales.length, timezone }
  })()
}
