import type { SalesQuery } from '../../../main/sales-history/list/types'
import { todayLocal } from '../../shell/words/dates'

/** Which sales are looked at: all of them, those of the own open register, or of every open one of the company. */
export type SalesViewScope = 'history' | 'current_cash' | 'open_cash'
export type SalesPeriod = 'today' | 'week' | 'month' | 'year' | 'all' | 'custom'

/** What the list is asked for. Each choice but a page leads to the first one. */
export type SalesFilters = {
  scope: SalesViewScope
  search: string
  period: SalesPeriod
  /** Of the last dates that were chosen; they hold for "custom" alone. */
  dateFrom: string
  dateTo: string
  source: 'all' | 'pdv' | 'online'
  payment: 'all' | 'paid' | 'pending'
  paymentMethod: string
  status: 'all' | 'completed' | 'cancelled'
  device: string
  register: string
  operator: string
  shift: string
  page: number
  pageSize: number
}

const places = { device: '', register: '', operator: '', shift: '' } satisfies Partial<SalesFilters>

const nothing = {
  search: '',
  period: 'all',
  source: 'all',
  payment: 'all',
  paymentMethod: '',
  status: 'all',
  ...places,
} satisfies Partial<SalesFilters>

export const bothDates = (day: string) => ({ dateFrom: day, dateTo: day })

const scopeKey = 'quorvo:sales-view-scope504'
export const isScope = (scope: unknown): scope is SalesViewScope =>
  scope === 'history' || scope === 'current_cash' || scope === 'open_cash'

/** The bare word, as it has always been kept. Where nothing can be kept, everything is shown next time. */
export function keepScope(scope: SalesViewScope): void {
  try {
    localStorage.setItem(scopeKey, scope)
  } catch {}
}

function keptScope(): SalesViewScope {
  try {
    const kept = localStorage.getItem(scopeKey)
    return isScope(kept) ? kept : 'history'
  } catch {
    return 'history'
  }
}

export const firstFilters = (): SalesFilters => ({
  ...nothing,
  ...bothDates(todayLocal()),
  scope: keptScope(),
  page: 1,
  pageSize: 20,
})

/** Today is the day on which it is asked: the screen may stand open over midnight. */
export function salesRequest(filters: SalesFilters): SalesQuery {
  const { scope, period, dateFrom, dateTo, ...others } = filters
  const dates =
    period === 'today'
      ? { period: 'custom', ...bothDates(todayLocal()) }
      : { period, ...(period === 'custom' ? { dateFrom, dateTo } : bothDates('')) }
  return { ...others, ...dates, salesScope: scope }
}

/** Everything again, whatever was looked at. The chosen dates are kept for the next time. */
export const showAll = (): Partial<SalesFilters> => ({ ...nothing, scope: 'history' })

/** No filter any more, in the view that one is in. */
export const withoutFilters = (): Partial<SalesFilters> => ({ ...nothing, ...bothDates(todayLocal()) })

/** How many filters are set. Where the view itself says where a sale was made, that is none. */
export const countFilters = (filters: SalesFilters): number =>
  Object.entries(nothing).filter(
    ([name, value]) =>
      filters[name as keyof typeof nothing] !== value && (name !== 'source' || filters.scope === 'history'),
  ).length

/** A register's sales were made at the counter, at one place: other choices would only hide them. */
export const toScope = (scope: SalesViewScope): Partial<SalesFilters> =>
  scope === 'history' ? { scope, period: 'all', source: 'all' } : { scope, source: 'pdv', ...places }

export const toDay = (day: string): Partial<SalesFilters> => ({ period: 'custom', ...bothDates(day) })

/** The other end moves along where it would come to lie on the wrong side. */
export const fromDate = ({ dateTo }: SalesFilters, day: string): Partial<SalesFilters> => ({
  period: 'custom',
  dateFrom: day,
  dateTo: dateTo && dateTo < day ? day : dateTo,
})
export const untilDate = ({ dateFrom }: SalesFilters, day: string): Partial<SalesFilters> => ({
  period: 'custom',
  dateTo: day,
  dateFrom: dateFrom && dateFrom > day ? day : dateFrom,
})

/** What the date fields show. */
export function chosenDates({ period, dateFrom, dateTo }: SalesFilters) {
  if (period !== 'custom') return { day: '', from: '', to: '' }
  return { day: dateFrom === dateTo ? dateFrom : '', from: dateFrom, to: dateTo }
}
