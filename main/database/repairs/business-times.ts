import { businessTimestampParts, normalizeBusinessTimezone } from '../../../common/dates'
import { businessTimezone } from '../../frame/clock'
import { state } from '../../frame/state'
import type { Db } from '../connection'

/** Sales whose day and time are missing or another zone's. */
export const lacksBusinessTime = `COALESCE(business_date, '') = '' OR COALESCE(business_time, '') = ''
  OR COALESCE(business_timezone, '') <> @zone`

/** Writes the shop's wall-clock day and time into its sales, from the moment at which each was made. */
export function rebuildBusinessTimestamps(
  zone: string = businessTimezone(),
  all = false,
): { updated: number; timezone: string } {
  const timezone = normalizeBusinessTimezone(zone)
  if (!state.databaseOpen) return { updated: 0, timezone }
  const { db } = state
  installShopClock(db)
  const { changes } = db
    .prepare(
      `UPDATE sales SET business_date = SUBSTR(shop.clock, 1, 10), business_time = SUBSTR(shop.clock, 12),
         business_timezone = @zone
       FROM (SELECT id, shop_clock(created_at, @zone) AS clock FROM sales WHERE @all OR ${lacksBusinessTime}) shop
       WHERE shop.id = sales.id`,
    )
    .run({ zone: timezone, all: all ? 1 : 0 })
  return { updated: changes, timezone }
}

/**
 * Lets statements ask for "2026-03-04 15:06:07" in a zone. The clocks of Brazil change on full hours only, so one look
 * at the calendar serves all sales of an hour.
 */
export function installShopClock(db: Db): void {
  const hours = new Map<string, string>()
  db.function('shop_clock', { deterministic: true }, (moment: unknown, zone: unknown) => {
    const text = String(moment ?? '')
    const exact = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d+)?Z$/.test(text)
    const asked = exact ? `${text.slice(0, 13)}:00:00Z` : text
    let clock = exact ? hours.get(asked + zone) : undefined
    if (clock === undefined) {
      const { date, time } = businessTimestampParts(asked, zone)
      clock = date && `${date} ${time}`
      if (exact) hours.set(asked + zone, clock)
    }
    return exact ? clock.slice(0, 13) + text.slice(13, 19) : clock
  })
}
