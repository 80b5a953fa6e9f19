/*
 * Turns a screen's list request into one page of rows plus its place among all matches. Size and
 * page number are clamped first, then the request takes one of three paths: categories are
 * filtered and cut in memory, products go through the catalog's search, order and decoration, and
 * the remaining tables are read by SQL built from the registry entry. The total must be known
 * before the offset, because a page beyond the end is moved back to the last one.
 */
import { type Fields, idOf, numberOf, textOf } from '../../common/fields'
import { foldSearchText } from '../../common/text'
import { storedPermissions } from '../access/operators/pin-hash'
import { productListConditions } from '../catalog/bulk/list'
import { codeConflicts } from '../catalog/codes/duplicates'
import { decorateProductRows } from '../catalog/decorate'
import { decorateProductsWithPurchaseInvoices } from '../catalog/invoice-links'
import { productsByIds } from '../catalog/product-rows'
import { searchProductIds } from '../catalog/search'
import { readByCatalog } from '../database/caches/catalog-revision'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { categorySummary, listedCategories } from './categories'
import { contains, type ListedRow } from './list'
import { type RecordTable, recordTable, withoutPin } from './tables'

export type PageRequest = {
  table: string
  page?: number
  pageSize?: number
  search?: string
  filters?: Fields
  requestId?: unknown
}

export type RecordPage = {
  rows: ListedRow[]
  total: number
  page: number
  pages: number
  pageSize: number
  /** Places of the first and last row among all, from 1; 0 when there is none. */
  from: number
  to: number
  /** As the request named itself: a screen shows only the answer to its last one. */
  requestId: string
  summary?: ReturnType<typeof categorySummary>
  /** Products that share a code with another one. */
  codeConflictCount?: number
}

/** One page of a screen's list. A page beyond the last one is the last one. */
export function pageRecords({
  table: name,
  page = 1,
  pageSize = 20,
  search = '',
  filters,
  requestId,
}: PageRequest): RecordPage {
  const entry = recordTable(name)
  // A size of 0 becomes 20, -5 becomes 1 and 500 becomes 100.
  const size = Math.min(100, Math.max(1, Math.trunc(numberOf(pageSize) || 20)))
  const asked = Math.max(1, Math.trunc(numberOf(page)) || 1)
  const chosen = filters ?? {}
  // With 25 rows, a size of 10 and page 9 asked for, there are 3 pages, page 3 is shown, the
  // offset is 20, and the rows run from 21 to 25. With no rows there is still one page, from 0 to
  // 0.
  const place = (total: number) => {
    const pages = Math.max(1, Math.ceil(total / size))
    const shown = Math.min(asked, pages)
    const offset = (shown - 1) * size
    return {
      total,
      page: shown,
      pages,
      pageSize: size,
      from: total ? offset + 1 : 0,
      to: Math.min(total, offset + size),
      requestId: textOf(requestId),
    }
  }
  if (name === 'categories') {
    const found = listedCategories(search).filter(row => entry.filters.every(key => matches(row, key, chosen[key])))
    const where = place(found.length)
    // The range counts from 1 and slice from 0 with an open end, so 21 to 25 becomes slice(20,
    // 25). The summary below is taken without the search or the filters.
    const rows: ListedRow[] = found.slice(Math.max(0, where.from - 1), where.to)
    return { rows, ...where, summary: categorySummary() }
  }

  // For products the search is left out here; productPage applies it.
  const { where, values } = name === 'products' ? productConditions(chosen) : searched(entry, search)
  for (const key of entry.filters) {
    const value = chosen[key]
    // An empty choice means no filter, whereas false and 0 do filter.
    if (!isChosen(value)) continue
    // The column name comes from the registry, not from the request, whose value is only bound.
    where.push(`${name}.${key} = @${key}`)
    values[key] = bindable(value)
  }
  if (name === 'products') return productPage(search, where, values, place)
  const condition = where.length ? `WHERE ${where.join(' AND ')}` : ''
  const result = place(count(name, condition, values))
  const rows = statement<ListedRow>(
    state.db,
    `SELECT * FROM ${name} ${condition} ORDER BY id DESC LIMIT @size OFFSET @offset`,
  ).all({ ...values, size, offset: Math.max(0, result.from - 1) })
  if (name !== 'users') return { rows, ...result }
  const people = rows.map(row => ({ ...withoutPin(row), permissions: storedPermissions(row.permissions_json) }))
  return { rows: people, ...result }
}

const count = (table: string, condition: string, values: Record<string, unknown>): number =>
  statement<{ total: number }>(state.db, `SELECT count(*) AS total FROM ${table} ${condition}`).get(values)!.total

const isChosen = (value: unknown) => value !== undefined && value !== null && value !== ''
/**
 * Both sides are compared as numbers, so true, 1 and '1' all match a stored 1.
 */
const matches = (row: Fields, key: string, value: unknown) =>
  !isChosen(value) || Number(row[key]) === Number(bindable(value))

/**
 * SQLite has no boolean type, so true is bound as 1 and false as 0. Objects and arrays are
 * refused.
 */
function bindable(value: unknown): string | number {
  if (typeof value === 'boolean') return Number(value)
  if (typeof value !== 'string' && typeof value !== 'number') throw new Error('Filtro inválido.')
  return value
}

type Conditions = { where: string[]; values: Record<string, unknown> }

function searched(entry: RecordTable, search: string): Conditions {
  const term = foldSearchText(search)
  return term ? { where: [contains(entry)], values: { term } } : { where: [], values: {} }
}

function productConditions(filters: Fields): Conditions {
  const { where, values } = productListConditions({
    category: textOf(filters.category),
    active: filters.active,
    inventoryStatus: textOf(filters.inventory_status),
    invoiceIds: filters.invoice_ids,
    invoiceDateFrom: filters.invoice_date_from,
    invoiceDateTo: filters.invoice_date_to,
  })
  const conditions = [where]
  // A product without a type counts as an ordinary one, so only services and the excluded product
  // fall away.
  if (filters.returnableCandidate === true) {
    conditions.push("COALESCE(products.product_type, 'product') <> 'service' AND products.id <> @excluded")
    values.excluded = idOf(filters.excludeProductId)
  }
  return { where: conditions, values }
}

/** Up to here the database looks each found product up; above, it is quicker to go through the whole list in its order. */
const fewFound = 2000

function productPage(
  search: string,
  where: string[],
  values: Record<string, unknown>,
  place: (total: number) => Omit<RecordPage, 'rows'>,
): RecordPage {
  // Null means that nothing was searched for; an empty list means that the search found nothing,
  // and must give an empty page.
  const found = textOf(search) ? searchProductIds(search) : null
  if (found && found.length <= fewFound) {
    where.push('products.id IN (SELECT value FROM json_each(@found))')
    values.found = JSON.stringify(found)
  }
  const condition = `WHERE ${where.join(' AND ')}`
  const listed = `SELECT id FROM products ${condition} ORDER BY natural_sort_key, id`
  // One text is handed over far quicker than thousands of rows.
  const idsOf = (query: string): number[] =>
    JSON.parse(
      statement<{ ids: string }>(state.db, `SELECT json_group_array(id) AS ids FROM (${query})`).get(values)!.ids,
    )
  let result: Omit<RecordPage, 'rows'>
  let ids: number[]
  if (found) {
    // The query supplies the order and the set picks what the search found. A search of up to 2000
    // hits has put its ids into values, so it never uses the cached order.
    const wanted = new Set(found)
    // While somebody types, the order of the whole catalog stays the same.
    const whole = Object.keys(values).length === 0
    const order = whole ? readByCatalog(state.db, 'product-order', () => idsOf(listed)) : idsOf(listed)
    const matching = order.filter(id => wanted.has(id))
    result = place(matching.length)
    ids = matching.slice(Math.max(0, result.from - 1), result.to)
  } else {
    result = place(count('products', condition, values))
    // idsOf binds this same object, so size and offset must be in it before the call below.
    Object.assign(values, { size: result.pageSize, offset: Math.max(0, result.from - 1) })
    ids = idsOf(`${listed} LIMIT @size OFFSET @offset`)
  }
  // The rows are looked up by id and then taken in the order of ids, which keeps the page sorted.
  const rows = productsByIds(ids)
  const { byProduct, count: codeConflictCount } = codeConflicts()
  const decorated: ListedRow[] = decorateProductsWithPurchaseInvoices(
    decorateProductRows(ids.map(id => rows.get(id))),
  ).map(row => Object.assign(row, { code_conflicts: byProduct.get(row.id) ?? [] }))
  return { rows: decorated, codeConflictCount, ...result }
}
