/*
 * Answers a screen's request for one page of a table. The request is brought into range, search
 * and filters become conditions, the matching rows are counted, and the count decides which page
 * can be shown. Categories are filtered and cut in memory, because their figures and parent names
 * are no columns; the other tables leave that to SQL. Products and users are completed or trimmed
 * before they go out.
 */
import { type Fields, idOf, numberOf, textOf } from '../../../common/pricing/fields'
import { foldSearchText } from '../../../common/text'
import { storedPermissions } from '../../access/pin-hash'
import { productListConditions } from '../../catalog/bulk/list'
import { codeConflicts } from '../../catalog/codes/duplicates'
import { decorateProductRows } from '../../catalog/decorate'
import { decorateProductsWithPurchaseInvoices } from '../../catalog/invoice-links'
import { state } from '../../frame/state'
import type { ProductRow } from '../../sale/rows'
import { statement } from '../statements'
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
  // From 1 to 100: 0 gives the usual 20, 500 gives 100 and -5 gives 1.
  const size = Math.min(100, Math.max(1, Math.trunc(numberOf(pageSize) || 20)))
  const asked = Math.max(1, Math.trunc(numberOf(page)) || 1)
  const chosen = filters ?? {}
  // Needs the total, so it runs after counting. With 45 rows, 20 to a page and page 9 asked for,
  // there are 3 pages, and the third shows rows 41 to 45. With no rows it is page 1 of 1, from 0
  // to 0.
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
    // `from` counts from 1 and `slice` from 0, while `to` fits as it is because `slice` stops
    // before its end. With nothing found `from` is 0, and the start must not become -1.
    const rows: ListedRow[] = found.slice(Math.max(0, where.from - 1), where.to)
    return { rows, ...where, summary: categorySummary() }
  }

  const { where, values } = name === 'products' ? productConditions(search, chosen) : searched(entry, search)
  for (const key of entry.filters) {
    const value = chosen[key]
    if (!isChosen(value)) continue
    // The key serves as column and as parameter name, so no filter may be called `term`, `size` or
    // `offset`, which have their own values.
    where.push(`${name}.${key} = @${key}`)
    values[key] = bindable(value)
  }
  const condition = where.length ? `WHERE ${where.join(' AND ')}` : ''
  const { total } = statement<{ total: number }>(state.db, `SELECT count(*) AS total FROM ${name} ${condition}`).get(
    values,
  )!
  const result = place(total)
  // The id settles equal sort keys. Without it their order could differ between two queries, and a
  // product could show on two pages or on none.
  const order = name === 'products' ? 'natural_sort_key, id' : 'id DESC'
  const rows = statement<ListedRow>(
    state.db,
    `SELECT * FROM ${name} ${condition} ORDER BY ${order} LIMIT @size OFFSET @offset`,
  ).all({ ...values, size, offset: (result.page - 1) * size })
  if (name === 'products') return { ...productPage(rows as ProductRow[]), ...result }
  if (name === 'users')
    return {
      rows: rows.map(row => ({ ...withoutPin(row), permissions: storedPermissions(row.permissions_json) })),
      ...result,
    }
  return { rows, ...result }
}

/**
 * `false` and 0 are choices: a filter for inactive rows must not count as left empty.
 */
const isChosen = (value: unknown) => value !== undefined && value !== null && value !== ''
/**
 * The counterpart of the SQL filter for rows in memory. It compares numbers, so `true` finds 1,
 * and text that is no number finds nothing.
 */
const matches = (row: Fields, key: string, value: unknown) =>
  !isChosen(value) || Number(row[key]) === Number(bindable(value))

/**
 * The driver can't bind booleans, so they become 1 and 0. Lists and objects are refused.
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

function productConditions(search: string, filters: Fields): Conditions {
  const { where, values } = productListConditions({
    search,
    category: textOf(filters.category),
    active: filters.active,
    inventoryStatus: textOf(filters.inventory_status),
    invoiceIds: filters.invoice_ids,
    invoiceDateFrom: filters.invoice_date_from,
    invoiceDateTo: filters.invoice_date_to,
  })
  const conditions = [where]
  // Only `true` itself switches this on. A product without a type counts as a `product`, so it
  // stays in the list; services and the excluded product drop out.
  if (filters.returnableCandidate === true) {
    conditions.push("COALESCE(products.product_type, 'product') <> 'service' AND products.id <> @excluded")
    values.excluded = idOf(filters.excludeProductId)
  }
  return { where: conditions, values }
}

function productPage(rows: readonly ProductRow[]) {
  // Looked up once for the page, and without its rows: the count concerns the catalogue, whatever
  // was searched for.
  const { byProduct, count } = codeConflicts()
  const decorated: ListedRow[] = decorateProductsWithPurchaseInvoices(decorateProductRows(rows)).map(row => ({
    ...row,
    code_conflicts: byProduct.get(row.id) ?? [],
  }))
  return { rows: decorated, codeConflictCount: count }
}
