/*
 * Answers the board's questions about the room: all tables, those in service, a glance with
 * counts, or one searched page. Each list first joins duplicates and furnishes a new restaurant,
 * so reading it can write. A page is then filtered, ranked and cut in memory, while its summary is
 * taken from all the tables before any filter.
 */
import { type Fields, idOf, textOf } from '../../../common/fields'
import { foldSearchText } from '../../../common/text'
import { activeBusinessProfile } from '../../business/profile'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { openItems } from '../open-bill'
import { inService, openTableRows } from '../rows'
import { lackingDishes } from '../tab/kitchen-book'
import type { OpenTableRow, RestaurantTable } from '../types'
import { repairDuplicateRestaurantTablesR2121 } from './duplicates'
import { ensureDefaultRestaurantTablesR2121 } from './furnish'
import { wholeBetween } from './numbers'

/** Every active table, once the room is in order. */
function tablesInOrder(): OpenTableRow[] {
  // Duplicates go first, because furnishing counts active tables: two that share a number must
  // count as one.
  repairDuplicateRestaurantTablesR2121()
  ensureDefaultRestaurantTablesR2121()
  return openTableRows()
}

export const tablesInService = (): OpenTableRow[] => tablesInOrder().filter(inService)

/** Those that somebody has opened; the counts go by that alone. */
export function tablesAtAGlance() {
  const restaurantTables = tablesInOrder()
  const availableTables = restaurantTables.filter(({ status }) => status === 'available').length
  return {
    profile: activeBusinessProfile(),
    stats: { availableTables, occupiedTables: restaurantTables.length - availableTables },
    restaurantTables,
    revision: getSetting('data_revision') || '0',
  }
}

/** With what only the board tells of it. */
export type BoardTable = OpenTableRow & {
  /** Dishes that the kitchen doesn't have on paper. */
  kitchen_lacking: number
}

export type TablePage = {
  rows: BoardTable[]
  total: number
  page: number
  pages: number
  pageSize: number
  from: number
  to: number
  /** All active tables, whatever is searched for. */
  summary: { total: number; occupied: number; available: number; androidOpen: number; openValue: number }
  /** As it was asked: a screen drops the answer to an older question. */
  requestId: string
}

type Asked = { page?: unknown; pageSize?: unknown; view?: unknown; search?: unknown; requestId?: unknown }

const openedByPhone = ({ opened_source }: RestaurantTable) => textOf(opened_source).toLowerCase() === 'android'

/**
 * Keyed by the view that a screen asks for; a name not found here shows every table.
 */
const views: Record<string, (table: OpenTableRow) => boolean> = {
  open: inService,
  app: table => inService(table) && openedByPhone(table),
  free: table => !inService(table),
}

const absent = (value: unknown) => value === undefined || value === null

/** The whole room, or one page of it with those in service first. */
export function listTables(asked: Asked = {}): OpenTableRow[] | TablePage {
  const tables = tablesInOrder()
  // Without a page or a page size the whole room is returned, and neither search nor view is
  // applied.
  if (absent(asked.page) && absent(asked.pageSize)) return tables

  const search = foldSearchText(asked.search)
  // An empty search is contained in any text, so it lets every table through.
  const holds = ({ name, code, customer_name }: OpenTableRow) =>
    [name, code, customer_name].some(text => foldSearchText(text).includes(search))
  const isNamed = ({ name, code }: OpenTableRow) => [name, code].some(text => foldSearchText(text) === search)
  // Only own keys count; a name such as constructor would otherwise find an inherited function.
  const view = Object.hasOwn(views, textOf(asked.view)) ? views[textOf(asked.view)]! : () => true
  const found = tables.filter(table => view(table) && holds(table))
  // Whoever types "1" means that table, however many guests sit at 10 to 19.
  const rank = (table: OpenTableRow) => (search && isNamed(table) ? 0 : inService(table) ? 1 : 2)
  // The sort is stable, so tables of equal rank keep the order in which they were read.
  const sorted = [...found].sort((one, other) => rank(one) - rank(other))

  const pageSize = wholeBetween(1, 100, asked.pageSize, 20)
  const total = found.length
  const pages = Math.max(1, Math.ceil(total / pageSize))
  // There is at least one page, so this range holds even when nothing is found, and a page past
  // the end becomes the last one.
  const page = wholeBetween(1, pages, asked.page, 1)
  const offset = (page - 1) * pageSize
  // The kitchen's figure reads the items of a table, so it is worked out only for this page, and
  // only where there are items.
  const rows = sorted
    .slice(offset, offset + pageSize)
    .map(table => ({ ...table, kitchen_lacking: table.item_count ? lackingDishes(openItems(table.id)) : 0 }))
  // The fourth page of 8 among 30 tables has an offset of 24 and runs from 25 to 30. When nothing
  // is found both ends are 0.
  return {
    ...{ rows, total, page, pages, pageSize },
    ...{ from: total && offset + 1, to: Math.min(total, offset + rows.length) },
    summary: summaryOf(tables),
    requestId: textOf(asked.requestId),
  }
}

function summaryOf(tables: readonly OpenTableRow[]): TablePage['summary'] {
  const occupied = tables.filter(inService)
  return {
    total: tables.length,
    occupied: occupied.length,
    available: tables.length - occupied.length,
    androidOpen: occupied.filter(openedByPhone).length,
    openValue: occupied.reduce((sum, { remaining }) => sum + remaining, 0),
  }
}

/**
 * An archived table gives null, just like an unknown id.
 */
export const readTable = ({ id }: Fields = {}): RestaurantTable | null =>
  statement<RestaurantTable>(state.db, 'SELECT * FROM restaurant_tables WHERE id = ? AND active = 1').get(idOf(id)) ??
  null
