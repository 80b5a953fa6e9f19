import { localIsoDate, todayLocal } from '../../shell/words/dates'
import { onShopClock } from '../../shell/words/shop-clock'

export type OrderFilters = { channel: string; from: string; to: string; status: string; search: string; page: number }

const nightMs = 6 * 3_600_000

/** Today's orders; in the small hours those of the evening, too, which may still wait for somebody. */
export const firstFilters = (channel: string): OrderFilters => ({
  ...{ channel, status: '', search: '', page: 1 },
  from: localIsoDate(onShopClock(Date.now() - nightMs)),
  to: todayLocal(),
})

/** Who follows today's orders follows them past midnight: new ones join what is still on its way. */
export const pastMidnight = (filters: OrderFilters, dayBefore: string): OrderFilters =>
  filters.to === dayBefore ? { ...filters, to: todayLocal() } : filters
