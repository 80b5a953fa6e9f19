import { textOf } from '../../common/fields'
import { foldSearchText } from '../../common/text'
import { decorateProductRows } from '../catalog/decorate'
import type { ProductRow } from '../catalog/product-rows'
import { searchProductIds } from '../catalog/search'
import { holdsTerm } from '../database/holds-term'
import { statement } from '../database/statements'
import { settingsMap } from '../frame/settings'
import { state } from '../frame/state'
import { publicSettings } from '../settings/page-access'
import { listedCategories } from './categories'
import { type RecordTable, recordTable, withoutPin } from './tables'

export type ListRequest = { table: string; search?: string; limit?: number }
// biome-ignore lint/suspicious/noExplicitAny: the rows of any table, which the screen knows by its columns
export type ListedRow = Record<string, any>

/** Rows for pickers and selects: everything at once, as far as it goes. */
export function listRecords({ table: name, search = '', limit = 500 }: ListRequest): ListedRow[] {
  if (name === 'settings') return Object.entries(publicSettings(settingsMap())).map(([key, value]) => ({ key, value }))
  const entry = recordTable(name)
  const asked = Math.trunc(Number(limit))
  const most = Number.isSafeInteger(asked) ? asked : 500
  if (name === 'categories') return listedCategories(search).slice(0, most < 0 ? undefined : most)
  if (name === 'products') return listProducts(search, most)

  const conditions = []
  if (name === 'customers' || name === 'suppliers')
    conditions.push("COALESCE(active, 1) <> 0 AND COALESCE(deleted_at, '') = ''")
  const term = foldSearchText(search)
  if (term) conditions.push(contains(entry))
  const rows = statement<ListedRow>(
    state.db,
    `SELECT * FROM ${name} ${conditions.length ? `WHERE ${conditions.join(' AND ')}` : ''} ORDER BY id DESC LIMIT @most`,
  ).all({ most, ...(term && { term }) })
  return name === 'users' ? rows.map(withoutPin) : rows
}

/** Folded once for all columns: the search asks every row of a table. */
export const contains = ({ searched = ['id'] }: RecordTable): string => holdsTerm(...searched)

function listProducts(search: string, most: number): ListedRow[] {
  const typed = textOf(search)
  // By its price too: whoever holds a priced article in the hand has nothing else to type.
  const found = typed
    ? `AND (id IN (SELECT value FROM json_each(@found)) OR instr(CAST(price AS TEXT), @typed) > 0
         OR instr(replace(printf('%.2f', price), '.', ','), @typed) > 0)`
    : ''
  const rows = statement<ProductRow>(
    state.db,
    `SELECT * FROM products WHERE COALESCE(deleted_at, '') = '' ${found}
     ORDER BY pdv_fold(name), name COLLATE NOCASE, id LIMIT @most`,
  ).all({ most, ...(typed && { typed, found: JSON.stringify(searchProductIds(typed)) }) })
  return decorateProductRows(rows)
}
