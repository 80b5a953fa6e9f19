import { type Fields, numberOf, textOf } from '../../../common/fields'
import { compareSalesNewest } from '../../../common/selling/newest-first'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { salesFacets } from './facets'
import { type DayFigures, localFigures } from './figures'
import { day, matchingSales, withSession } from './local-filter'
import { localRows } from './local-rows'
import { includesOnlineOrders, onlineFigures, onlineKeys, onlineRows } from './online-orders'
import { cashBreakdownOf, seriesOf, summaryOf } from './overview'
import { pageSizeOf, type SalesFilter, type SalesRestriction, salesFilterOf } from './query'
import { listed } from './states'
import type { SaleListRow, SalesQuery, UnifiedSalesPage } from './types'

type Sources = { db: Db; parts: readonly Db[] }

const countOf = (figures: readonly DayFigures[]) => figures.reduce((sum, { rows }) => sum + rows, 0)

/**
 * One page of the sales of the till and the orders of the shop's site, with the figures of all that the filter finds.
 * Where `db` shows sales of several kinds of tables as one, `parts` are the kinds: each is read with its own indexes, which
 * the database does not use for all of them together.
 */
export function unifiedSalesPage(
  db: Db,
  query: SalesQuery & SalesRestriction = {},
  parts: readonly Db[] = [db],
): UnifiedSalesPage {
  const filter = salesFilterOf(query)
  const local = filter.source === 'online' ? [] : parts.flatMap(part => localFigures(part, filter))
  const online = includesOnlineOrders(filter) ? onlineFigures(db, filter) : []

  const total = countOf(local) + countOf(online)
  const pageSize = pageSizeOf(query)
  const pages = Math.max(1, Math.ceil(total / pageSize))
  const page = Math.min(pages, Math.max(1, Math.trunc(numberOf(query.page))))
  const keys = keysFrom({ db, parts }, filter, { local, online: countOf(online) }, (page - 1) * pageSize, pageSize)

  return {
    rows: rowsWithKeys({ db, parts }, keys),
    ...{ total, page, pageSize, pages },
    summary: summaryOf(local, online),
    series: seriesOf(local, online, filter.range),
    facets: salesFacets(db, filter.range),
    cashBreakdown: cashBreakdownOf(db, local),
    requestId: textOf(query.requestId),
    scope: scopeOf(filter),
    range: filter.range,
  }
}

function scopeOf(filter: SalesFilter): UnifiedSalesPage['scope'] {
  if (filter.openCashOnly) return 'open_cash'
  return filter.operatorId || filter.cashSessionId || filter.requireCashSession ? 'operator_cash' : 'local'
}

/**
 * Which records stand at these places of the list. The figures say how many sales each day has, so that only the days of
 * the page are looked into, however far back they lie.
 */
function keysFrom(
  { db, parts }: Sources,
  filter: SalesFilter,
  found: { local: readonly DayFigures[]; online: number },
  offset: number,
  size: number,
): Fields[] {
  const perDay = new Map<string, number>()
  for (const { day, rows } of found.local) perDay.set(day, (perDay.get(day) ?? 0) + rows)
  // However many orders stand among them, these sales are on earlier pages.
  const surelyBefore = offset - found.online
  let skipped = 0
  let reached = 0
  const days: string[] = []
  for (const [day, rows] of [...perDay].sort(([one], [other]) => (one > other ? -1 : 1))) {
    if (reached >= offset + size) break
    reached += rows
    if (reached <= surelyBefore) skipped = reached
    else days.push(day)
  }
  const online = found.online ? onlineKeys(db, filter, offset + size) : []
  return [...parts.flatMap(part => localKeys(part, filter, days)), ...online]
    .sort(compareSalesNewest)
    .slice(offset - skipped, offset - skipped + size)
}

function localKeys(db: Db, filter: SalesFilter, days: readonly string[]): Fields[] {
  if (!days.length) return []
  const { where, values } = matchingSales(db, filter, true)
  return statement<Fields>(
    db,
    `SELECT s.id, s.business_date, s.business_time, s.created_at FROM ${withSession('sales')}
     WHERE ${day} IN (SELECT value FROM json_each(@days)) AND ${listed('s.status', filter)} AND ${where}`,
  ).all({ ...values, status: filter.status, days: JSON.stringify(days) })
}

function rowsWithKeys({ db, parts }: Sources, keys: readonly Fields[]): SaleListRow[] {
  const ids = keys.map(({ id }) => id)
  const stored = ids.filter(id => typeof id === 'number')
  const orders = ids.filter(id => typeof id === 'string')
  const online = orders.length ? onlineRows(db, orders) : []
  return [...parts.flatMap(part => localRows(part, stored)), ...online].sort(compareSalesNewest)
}
