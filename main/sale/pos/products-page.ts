/*
 * Answers the product grid with one page of rows, their stock and their sales. A request is first
 * brought into a fixed form, which also serves as the key of the page cache. With a search text
 * the index supplies the matches, ranked here in memory; without one the database filters, sorts
 * and cuts the page. Both ways end in the same step, which corrects the page number, loads the
 * products and adds what was sold.
 */
import { numberOf, textOf } from '../../../common/fields'
import { foldSearchText } from '../../../common/text'
import { businessModule } from '../../business/profile'
import { codeIdentity, ownersOf } from '../../catalog/codes/identity'
import { type DecoratedProductRow, decorateProductRows } from '../../catalog/decorate'
import { forSale, productsByIds } from '../../catalog/product-rows'
import { type Shelf, shelvesOf } from '../../catalog/shelves'
import { catalogRevision } from '../../database/caches/catalog-revision'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { cachedCount, cachedPage } from './page-cache'
import { type FoundProduct, favoriteIds, productByCode } from './product-find'
import { eachMatch, type SearchEntry } from './search-index'

export type ProductsPageRequest = {
  page?: number
  pageSize?: number
  search?: string
  category?: string
  categories?: string[]
  collections?: string[]
  genders?: string[]
  sort?: string
}
export type ProductsPage = {
  rows: (DecoratedProductRow & Partial<Shelf> & { sales_quantity: number })[]
  total: number
  page: number
  pageSize: number
  pageCount: number
  exact?: true
}

type Query = {
  page: number
  pageSize: number
  search: string
  categories: string[]
  collections: string[]
  genders: string[]
  sort: 'all' | 'best_sellers' | 'custom'
}

/**
 * Anything but a list counts as no choice. Empty and repeated entries go before the list is cut to
 * its limit.
 */
const texts = (list: unknown, most: number): string[] =>
  Array.isArray(list) ? [...new Set(list.map(textOf).filter(Boolean))].slice(0, most) : []

/** One page of the product grid. */
export function productsPage(request: ProductsPageRequest = {}): ProductsPage {
  const sort = request.sort === 'best_sellers' || request.sort === 'custom' ? request.sort : 'all'
  // Values out of range are corrected, not refused: a page size of 100 becomes 30, and 0 or none
  // becomes 6. The single category joins the list, hence 201 places for 200 and one. Requests that
  // come out alike share one cached page.
  const query: Query = {
    page: Math.max(1, Math.trunc(numberOf(request.page)) || 1),
    pageSize: Math.min(30, Math.max(1, Math.trunc(numberOf(request.pageSize)) || 6)),
    search: textOf(request.search),
    categories: texts([request.category, ...texts(request.categories, 200)], 201),
    collections: texts(request.collections, 100),
    genders: texts(request.genders, 30),
    sort,
  }
  // As part of the key, these keep a page of another tenant or of an older catalog from being
  // found. Such a page is not removed, it is just no longer asked for.
  const revisions = [getSetting('tenant_id'), getSetting('data_revision'), catalogRevision(state.db)]
  return cachedPage(JSON.stringify([revisions, query]), () => (query.search ? searched(query) : browsed(query)))
}

function searched(query: Query): ProductsPage {
  // A code that means one product goes before everything else: filters and page number are not
  // applied to it.
  const exact = soleProduct(query.search)
  if (exact) return { rows: withSales([exact]), total: 1, page: 1, pageSize: query.pageSize, pageCount: 1, exact: true }

  const search = foldSearchText(query.search)
  const named = new Set(ownersOf(codeIdentity(search)).map(({ product_id }) => product_id))
  const favorites = favoriteIds()
  const fits = filterOf(query)
  // The matches come in the grid's order, so it is enough to deal them out by rank. A single letter finds nearly
  // everything: of each rank no more is kept than this page can need.
  const ranks: number[][] = [[], [], [], []]
  // In the worst case all rows up to the end of the page come from one rank, so each keeps that
  // many: for page 2 of 30, 60 ids. The total still counts every match.
  const most = query.page * query.pageSize
  let total = 0
  eachMatch(search, entry => {
    if (!fits(entry)) return
    total++
    const { id, text } = entry
    // Owners of the code come first, then names that begin with the search, then favourites, then
    // the rest. The text can be asked for its beginning because the name stands there.
    const rank = ranks[named.has(id) ? 0 : text.startsWith(search) ? 1 : favorites.has(id) ? 2 : 3]!
    if (rank.length < most) rank.push(id)
  })
  const ids = ranks.flat()
  return pageOf(query, total, (limit, offset) => ids.slice(offset, offset + limit))
}

/** Two products with one code are both shown; the search shall not fail for them as a scan does. */
function soleProduct(code: string): FoundProduct | null {
  try {
    return productByCode(code)
  } catch {
    return null
  }
}

/**
 * Within one list any chosen value will do, but every list that has a choice must be met. An empty
 * list lets everything through.
 */
const filterOf = ({ categories, collections, genders }: Query) => {
  if (!categories.length && !collections.length && !genders.length) return () => true
  const fits = (chosen: string[], value: string) => !chosen.length || chosen.includes(value)
  return (entry: SearchEntry) =>
    fits(categories, entry.category) && fits(collections, entry.collection) && fits(genders, entry.gender)
}

function browsed(query: Query): ProductsPage {
  const { sort } = query
  const conditions = [
    sort === 'custom' ? `p.favorite = 1 AND ${forSale}` : "p.active = 1 AND COALESCE(p.deleted_at, '') = ''",
  ]
  // The placeholders are filled by position, so a value must be added in the same step as its
  // condition.
  const values: string[] = []
  const among = (field: string, chosen: string[]) => {
    if (!chosen.length) return
    conditions.push(`p.${field} IN (${chosen.map(() => '?').join(', ')})`)
    values.push(...chosen)
  }
  among('category', query.categories)
  among('fashion_collection', query.collections)
  among('fashion_gender', query.genders)
  const where = conditions.join(' AND ')
  // Nothing is read yet: the query runs in the last step, once the page number has been checked
  // against the total.
  const ids = (sql: string) => (limit: number, offset: number) =>
    statement<{ id: number }>(state.db, `${sql} LIMIT ? OFFSET ?`)
      .all(...values, limit, offset)
      .map(({ id }) => id)
  const count = () =>
    statement<{ count: number }>(state.db, `SELECT count(*) AS count FROM products p WHERE ${where}`).get(...values)!
      .count

  // Favourites are no part of the catalog's revision.
  const total =
    sort === 'custom' ? count() : cachedCount(JSON.stringify([catalogRevision(state.db), where, values]), count)
  if (sort !== 'best_sellers')
    return pageOf(query, total, ids(`SELECT p.id FROM products p WHERE ${where} ORDER BY p.natural_sort_key, p.id`))

  // The id comes last to settle ties. Without it, equal products could change places between two
  // queries and show up on two pages or on none.
  const order = 'r.quantity DESC, r.favorite DESC, r.natural_sort_key, r.product_id'
  // Without a filter the ranking is read as it stands; a filter leaves few enough products to sort.
  const ranked = values.length
    ? `SELECT p.id FROM products p JOIN pos_ranking r ON r.product_id = p.id WHERE ${where} ORDER BY ${order}`
    : `SELECT r.product_id AS id FROM pos_ranking r WHERE r.for_sale = 1 ORDER BY ${order}`
  return pageOf(query, total, ids(ranked))
}

function pageOf(query: Query, total: number, read: (limit: number, offset: number) => number[]): ProductsPage {
  const { pageSize } = query
  // An empty result still has one page. With 6 products at 4 a page, page 9 becomes page 2 and
  // reading starts at offset 4.
  const pageCount = Math.max(1, Math.ceil(total / pageSize))
  const page = Math.min(query.page, pageCount)
  const ids = read(pageSize, (page - 1) * pageSize)
  const products = productsByIds(ids)
  // The rows are put together from the list of ids, which holds the order; the products are only
  // looked up by id.
  return { rows: withSales(decorateProductRows(ids.map(id => products.get(id)))), total, page, pageSize, pageCount }
}

function withSales(rows: readonly DecoratedProductRow[]): ProductsPage['rows'] {
  // The ids travel as one JSON value, so the statement stays the same for any number of rows.
  const sold = statement<{ id: number; quantity: number }>(
    state.db,
    'SELECT product_id AS id, quantity FROM pos_ranking WHERE product_id IN (SELECT value FROM json_each(?))',
  ).all(JSON.stringify(rows.map(({ id }) => id)))
  const quantities = new Map(sold.map(({ id, quantity }) => [id, quantity]))
  // Whoever sells car parts sends somebody to the stock room for them.
  const shelves = businessModule() === 'autoparts' ? shelvesOf(rows) : null
  // Adds to the rows themselves, without copying them. A product that the ranking does not hold
  // counts as 0 sold.
  return rows.map(row => Object.assign(row, { sales_quantity: quantities.get(row.id) ?? 0 }, shelves?.get(row.id)))
}
