import { shiftDate } from '../../common/dates'

/* Where a figure of the first page is found again: the same days, the same rows. */

export const salesOf = (day: string): string => `/vendas?${new URLSearchParams({ day })}`

export const reportOf = (type: string, dateFrom: string, dateTo = dateFrom): string =>
  `/relatorios?${new URLSearchParams({ assistant469: JSON.stringify({ type, dateFrom, dateTo }) })}`

/** The first and the last day of the month in which a day lies, or of a month itself. */
export function monthAround(day: string): [from: string, to: string] {
  const from = `${day.slice(0, 7)}-01`
  return [from, shiftDate(`${shiftDate(from, 31).slice(0, 7)}-01`, -1)]
}

/** What falls due in the month of a day. */
export function dueIn(part: 'payable' | 'receivable', day: string): string {
  const [from, to] = monthAround(day)
  return `/financeiro?${new URLSearchParams({ part, from, to })}`
}

export const earnedBetween = (from: string, to: string): string => `/financeiro?${new URLSearchParams({ from, to })}`
