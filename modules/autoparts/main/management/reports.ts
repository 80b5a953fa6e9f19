import { calendarDay } from '../../../../common/dates'
import { type Fields, textOf } from '../../../../common/fields'
import { ownReach } from '../../../../main/computer/register'
import { statement } from '../../../../main/database/statements'
import { businessDate } from '../../../../main/frame/clock'
import { onePage } from '../../../../main/frame/paging'
import { reportDb } from '../../../../main/returns/report-db'
import type { PartsReports, RelationFigures, ViewName, ViewPage, ViewRows, ViewSummary } from './records'
import { always, type Period } from './views/asked'
import { goodsFigures } from './views/goods'
import { findRows, viewNames } from './views/read'

/** How many rows each view has, and what lies in the store. */
export function partsViewSummary(_: Fields = {}): ViewSummary {
  const summary = goodsFigures()
  const { products, unlinked_products: unlinked } = summary
  // What was counted already is not looked for again.
  const counted: Partial<ViewSummary['counts']> = { stock: products, abc: products, unlinked }
  const counts = viewNames.map(name => [name, counted[name] ?? findRows(name, always).total])
  return { summary, counts: Object.fromEntries(counts), dataScopeLabel: ownReach() }
}

const longestSearch = 140

/** One page of a view. One that nobody knows is the stock. */
export function partsViewPage(request: Fields = {}): ViewPage {
  const view = viewNames.find(name => name === request.view) ?? 'stock'
  const { total, rows } = findRows(view, always, textOf(request.search).slice(0, longestSearch))
  return { ...onePage<ViewRows[ViewName]>(total, request, rows), view } as ViewPage
}

/** Without days, the month up to today; a beginning after the end changes places with it. */
function periodOf({ dateFrom, dateTo }: Fields): Period {
  const end = calendarDay(dateTo) || businessDate()
  const start = calendarDay(dateFrom) || `${end.slice(0, 8)}01`
  return start > end ? { start: end, end: start } : { start, end }
}

/** Every list of the shop's reports, each cut where nobody reads on. */
export function partsReports(request: Fields = {}): PartsReports {
  const period = periodOf(request)
  const first = <Name extends ViewName>(name: Name, limit = Number.POSITIVE_INFINITY): ViewRows[Name][] =>
    findRows(name, period).rows(limit, 0)
  return {
    products: first('stock', 1500),
    sales: first('vehicles', 1000),
    summary: goodsFigures(),
    makes: first('makes', 300),
    unlinked: first('unlinked', 1000),
    abc: first('abc', 1500),
    workOrders: first('workshop'),
    warranties: first('warranties'),
    relations: relationFigures(),
    customerVehicles: first('customerVehicles', 500),
    stockLocations: first('locations'),
    supplierPrices: first('supplierPrices', 3000),
    purchases: first('purchases', 500),
    inventoryCounts: first('inventory', 1000),
    dataScopeLabel: ownReach(),
  }
}

const relationFigures = () =>
  statement<RelationFigures>(
    reportDb(),
    `SELECT relation_type, COUNT(*) AS count, COUNT(DISTINCT product_id) AS products
     FROM autoparts_product_relations WHERE active = 1 GROUP BY relation_type ORDER BY count DESC, relation_type`,
  ).all()
