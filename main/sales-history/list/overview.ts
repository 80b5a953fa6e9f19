/*
 * Adds up the figures per day into what stands around the sales list: the summary, the points of
 * the chart and the takings of each cash session. The same summing serves all three, first over
 * everything, then over each period and each session, so they follow one way of counting and
 * rounding. Only the breakdown by session goes to the database, for the names and state of the
 * sessions.
 */
import { roundCurrency } from '../../../common/money'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import type { DayFigures } from './figures'
import type { CashBreakdownRow, SalesRange, SalesSeriesPoint, SalesSummary } from './types'

/**
 * Each name here is summed, rounded and put into the summary under the same name.
 */
const measures = ['sold', 'received', 'pending', 'profit'] as const

export function summaryOf(local: readonly DayFigures[], online: readonly DayFigures[]): SalesSummary {
  const all = [...local, ...online]
  const sum = (rows: readonly DayFigures[], field: 'count' | (typeof measures)[number]) =>
    rows.reduce((total, row) => total + row[field], 0)
  // Rounded once, after adding, so that the rounding of single days does not pile up.
  const money = Object.fromEntries(measures.map(field => [field, roundCurrency(sum(all, field))]))
  // The cast is needed because Object.fromEntries loses the names of the keys; the compiler will
  // not notice a measure that is missing.
  return { count: sum(all, 'count'), pdv: sum(local, 'count'), online: sum(online, 'count'), ...money } as SalesSummary
}

/** By day, or by month where a day would be too thin to see. */
export function seriesOf(
  local: readonly DayFigures[],
  online: readonly DayFigures[],
  { groupedBy }: SalesRange,
): SalesSeriesPoint[] {
  const byMonth = groupedBy === 'month'
  const periods = new Map<string, { local: DayFigures[]; online: DayFigures[] }>()
  const put = (kind: 'local' | 'online') => (row: DayFigures) => {
    // '2024-03-15' becomes '2024-03' by month. Both forms sort by time as plain text.
    const key = byMonth ? row.day.slice(0, 7) : row.day
    const period = periods.get(key) ?? { local: [], online: [] }
    period[kind].push(row)
    periods.set(key, period)
  }
  local.forEach(put('local'))
  online.forEach(put('online'))
  // The negative slice keeps the newest 36 months or 62 days. Only periods with figures count, as
  // empty ones are not filled in.
  return [...periods]
    .sort(([one], [other]) => (one < other ? -1 : 1))
    .slice(byMonth ? -36 : -62)
    .map(([key, period]) => {
      const { pending: _, ...figures } = summaryOf(period.local, period.online)
      return { key, ...figures }
    })
}

type Session = Omit<CashBreakdownRow, 'sale_count' | 'sold' | 'profit'>

/** What each cash session brought in, the best one first. */
export function cashBreakdownOf(db: Db, local: readonly DayFigures[]): CashBreakdownRow[] {
  const sessions = new Map<number, DayFigures[]>()
  for (const row of local) {
    const known = sessions.get(row.session)
    if (known) known.push(row)
    else sessions.set(row.session, [row])
  }
  const rows = statement<Session>(
    db,
    `SELECT id AS cash_session_id, COALESCE(NULLIF(device_name, ''), 'Este computador') AS device_name,
       COALESCE(NULLIF(register_code, ''), 'Principal') AS register_code,
       COALESCE(NULLIF(operator_name, ''), 'Operador') AS operator_name, opened_at, status AS cash_status
     FROM cash_sessions WHERE id IN (SELECT value FROM json_each(?))`,
  ).all(JSON.stringify([...sessions.keys()]))
  const known = new Map(rows.map(row => [row.cash_session_id, row]))
  return [...sessions]
    .map(([id, days]) => {
      const { count, sold, profit = 0 } = summaryOf(days, [])
      return { ...(known.get(id) ?? withoutSession), sale_count: count, sold, profit }
    })
    .sort((one, other) => other.sold - one.sold || (one.opened_at < other.opened_at ? 1 : -1))
}

const withoutSession: Session = {
  cash_session_id: 0,
  device_name: 'Este computador',
  register_code: 'Principal',
  operator_name: 'Operador',
  opened_at: '',
  cash_status: 'closed',
}
