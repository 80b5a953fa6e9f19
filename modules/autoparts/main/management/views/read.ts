/*
 * Finds the rows of a named view and hands them out page by page. A request becomes one object of
 * bound values, then goes one of two ways: long lists are ordered as bare numbers and only the
 * shown rows are read in full, while summed lists are read whole and cut in memory. Both give the
 * same pair of a total and a reader, so callers need not know which kind a view is.
 */
import { foldSearchText } from '../../../../../common/text'
import { statement } from '../../../../../main/database/statements'
import { businessInstants } from '../../../../../main/frame/clock'
import { reportDb } from '../../../../../main/returns/report-db'
import { allowedCatalogTypes } from '../../vehicles/preferences'
import type { AbcRow, FleetRow, ViewName, ViewRows } from '../records'
import { byRevenue, soldIn, withSales } from './abc'
import { holding, type Period } from './asked'
import { type ListView, lists } from './lists'
import { type SumView, sums, withCoverage } from './sums'

export const viewNames = [...Object.keys(lists), ...Object.keys(sums)] as ViewName[]

/**
 * The total counts what matched before any cut. For a long list, full rows are read only when
 * `rows` is called, so a caller that wants the count alone spares that query.
 */
type Found<Row> = { total: number; rows(limit: number, offset: number): Row[] }

/** The rows of a view in which a text stands, of which the asker reads as many as are shown. */
export function findRows<Name extends ViewName>(name: Name, period: Period, search = ''): Found<ViewRows[Name]> {
  const types = JSON.stringify(allowedCatalogTypes())
  const instants = businessInstants(period.start, period.end)
  const asked: Asked = { ...period, ...instants, types, text: foldSearchText(search) }
  const found = name in lists ? listed(name as keyof typeof lists, asked) : summed(name as keyof typeof sums, asked)
  return found as Found<ViewRows[Name]>
}

/**
 * `start` and `end` are days of the shop, `from` and `until` the instants between which they lie; `types` are the catalogs
 * that the company has chosen.
 */
type Asked = Period & { from: string; until: string; types: string; text: string }

function listed(name: keyof typeof lists, asked: Asked): Found<unknown> {
  const { id, from, where, columns, searched, order }: ListView = lists[name]
  const inOrder = statement<number>(
    reportDb(),
    `SELECT ${id} FROM ${from} WHERE ${where} AND ${holding(asked.text, searched)} ORDER BY ${order}`,
  )
    .pluck()
    .all(asked) as number[]
  // Sales are added up for this one view only, as its order depends on them.
  const sold = name === 'abc' ? soldIn(asked) : null
  const ids = sold ? byRevenue(inOrder, sold) : inOrder
  // `CROSS JOIN` makes SQLite walk the shown numbers first, and `shown.key`, the place in the
  // array, restores their order.
  const read = (shown: readonly number[]) =>
    statement(
      reportDb(),
      `SELECT ${columns} FROM json_each(?) shown CROSS JOIN ${from} WHERE ${id} = shown.value ORDER BY shown.key`,
    ).all(JSON.stringify(shown))
  return {
    total: ids.length,
    rows(limit, offset) {
      // An infinite limit simply slices to the end.
      const rows = read(ids.slice(offset, offset + limit))
      return sold ? withSales(rows as AbcRow[], sold) : rows
    },
  }
}

function summed(name: keyof typeof sums, asked: Asked): Found<unknown> {
  const { rows, searched, order }: SumView = sums[name]
  const all = statement(
    reportDb(),
    `SELECT * FROM (${rows}) WHERE ${holding(asked.text, searched)} ORDER BY ${order}`,
  ).all(asked)
  return {
    total: all.length,
    rows(limit, offset) {
      const shown = all.slice(offset, offset + limit)
      return name === 'customerVehicles' ? withCoverage(shown as FleetRow[]) : shown
    },
  }
}
