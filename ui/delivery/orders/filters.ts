import { todayLocal } from '../../shell/words/dates'

export type OrderFilters = { channel: string; from: string; to: string; status: string; search: string; page: number }

export function firstFilters(channel: string): OrderFilters {
  const today = todayLocal()
  return { channel, from: today, to: today, status: '', search: '', page: 1 }
}

/** Who follows today's orders follows them past midnight: new ones join what is still on its way. */
export const pastMidnight = (filters: OrderFilters, dayBefore: string): OrderFilters =>
  filters.to === dayBefore ? { ...filters, to: todayLocal() } : filters
