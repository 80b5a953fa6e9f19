import { numberOf, textOf } from '../../../common/pricing/fields'
import { foldSearchText } from '../../../common/text'
import { codeIdentity, ownersOf } from '../../catalog/codes/identity'
import { type DecoratedProductRow, decorateProductRows } from '../../catalog/decorate'
import { catalogRevision } from '../../database/catalog-revision'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { forSale, productsByIds } from '../rows'
import { cachedCount, cachedPage } from './page-cache'
import { favoriteIds, productByCode } from './product-find'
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
  rows: (DecoratedProductRow & { sales_quantity: number })[]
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

const texts = (list: unknown, most: number): string[] =>
  Array.isArray(list) ? [...new Set(list.map(textOf).filter(Boolean))].slice(0, most) : []

/** One page of the product grid. */
export function productsPage(request: ProductsPageRequest = {}): ProductsPage {
  const sort = request.sort === 'best_sellers' || request.sort === 'custom' ? request.sort : 'all'
  const query: Query = {
    page: Math.max(1, Math.trunc(numberOf(request.page)) || 1),
    pageSize: Math.min(30, Math.max(1, Math.trunc(numberOf(request.pageSize)) || 6)),
    search: textOf(request.search),
    categories: texts([request.category, ...texts(request.categories, 200)], 201),
    collections: texts(request.collections, 100),
    genders: texts(request.genders, 30),
    sort,
  }
  const revisions = [getSetting('tenant_id'), getSetting('data_revision'), catalogRevision(state.db)]
  return cachedPage(JSON.stringify([revisions, query]), () => (query.search ? searched(query) : browsed(query)))
}

function searched(query: Query): ProductsPage {
  const owners = ownersOf(codeIdentity(query.search))
  const exact = owners.length > 1 ? null : productByCode(query.search)
  if (exact) return { rows: withSales([exact]), total: 1, page: 1, pageSize: query.pageSize, pageCount: 1, exact: true }

  const search = foldSearchText(query.search)
  // Two products with one code come first, side by side.
  const named = new Set(owners.map(({ product_id }) => product_id))
  const favorites = favoriteIds()
  const fits = filterOf(query)
  // The matches come in the grid's order, so it is enough to deal them out by rank. A single letter finds nearly
  // everything: of each rank no more is kept than this page can need.
  const ranks: number[][] = [[], [], [], []]
  const most = query.page * query.pageSize
  let total = 0
  eachMatch(search, entry => {
    if (!fits(entry)) return
    total++
    const { id, text } = entry
    const rank = ranks[named.has(id) ? 0 : text.startsWith(search) ? 1 : favorites.has(id) ? 2 : 3]!
    if (rank.length < most) rank.push(id)
  })
  const ids = ranks.flat()
  return pageOf(query, total, (limit, offset) => ids.slice(offset, offset + limit))
}

const filterOf = ({ categories, collections, genders }: Query) => {
  if (!categories.length && !collections.length && !genders.length) return () => true
  const fits = (chosen: string[], value: string) => !chosen.length || chosen.includes(value)
  return (entry: SearchEntry) =>
    fits(categories, entry.category) && fits(collections, entry.collection) && fits(genders, entry.gender)
}

const natural = 'p.natural_sort_key, p.id'

function browsed(query: Query): ProductsPage {
  const custom = query.sort === 'custom'
  const conditions = [custom ? `p.favorite = 1 AND ${forSale}` : "p.active = 1 AND COALESCE(p.deleted_at, '') = ''"]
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
  const ids = (sql: string, limit: number, offset: number) =>
    statement<{ id: number }>(state.db, `${sql} LIMIT ? OFFSET ?`)
      .all(...values, limit, offset)
      .map(({ id }) => id)
  const count = (from: string, condition: string) =>
    statement<{ count: number }>(state.db, `SELECT count(*) AS count FROM ${from} WHERE ${condition}`).get(...values)!
      .count

  // Favourites are no part of the catalog's revision.
  const total = custom
    ? count('products p', where)
    : cachedCount(JSON.stringify([catalogRevision(state.db), where, values]), () => count('products p', where))
  if (query.sort !== 'best_sellers')
    return pageOf(query, total, (limit, offset) =>
      ids(`SELECT p.id FROM products p WHERE ${where} ORDER BY ${natural}`, limit, offset),
    )

  // First what was sold, then the favourites, then the rest: each part is in the order of an index.
  // With no filter the best sellers are read from their own index; a filter leaves fewer products to look at.
  const join = values.length ? 'JOIN' : 'CROSS JOIN'
  const sold = `pos_sold_quantities s ${join} products p ON p.id = s.product_id`
  const unsold = 'NOT EXISTS (SELECT 1 FROM pos_sold_quantities s WHERE s.product_id = p.id AND s.quantity > 0)'
  const parts = [
    { from: sold, where: `s.quantity > 0 AND ${where}`, order: `s.quantity DESC, p.favorite DESC, ${natural}` },
    { from: 'products p', where: `p.favorite = 1 AND ${unsold} AND +${where}`, order: natural },
    { from: 'products p', where: `p.favorite <> 1 AND ${unsold} AND ${where}`, order: natural },
  ]
  return pageOf(query, total, (limit, offset) => {
    const page: number[] = []
    let skip = offset
    for (const part of parts) {
      const sql = `SELECT p.id FROM ${part.from} WHERE ${part.where} ORDER BY ${part.order}`
      const found = ids(sql, limit - page.length, skip)
      page.push(...found)
      if (page.length === limit) break
      skip = found.length ? 0 : Math.max(0, skip - count(part.from, part.where))
    }
    return page
  })
}

function pageOf(query: Query, total: number, read: (limit: number, offset: number) => number[]): ProductsPage {
  const { pageSize } = query
  const pageCount = Math.max(1, Math.ceil(total / pageSize))
  const page = Math.min(query.page, pageCount)
  const ids = read(pageSize, (page - 1) * pageSize)
  const products = productsByIds(ids)
  return { rows: withSales(decorateProductRows(ids.map(id => products.get(id)))), total, page, pageSize, pageCount }
}

function withSales(rows: readonly DecoratedProductRow[]): ProductsPage['rows'] {
  const sold = statement<{ id: number; quantity: number }>(
    state.db,
    'SELECT product_id AS id, quantity FROM pos_sold_quantities WHERE product_id IN (SELECT value FROM json_each(?))',
  ).all(JSON.stringify(rows.map(({ id }) => id)))
  const quantities = new Map(sold.map(({ id, quantity }) => [id, quantity]))
  // TODO(autoparts): in a parts shop each row also says where in the store it lies.
  return rows.map(row => ({ ...row, sales_quantity: quantities.get(row.id) ?? 0 }))
}
