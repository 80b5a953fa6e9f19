/*
 * Searches products, customers or suppliers of the own company or a linked one, and shapes the
 * rows for display. Every search first yields only ids in name order; whole records are then read
 * just for the page that is shown. Products are searched in the cached catalog texts, people
 * directly in the database. A copy asks for the ids alone and gets them in numerical order.
 */
import { type Fields, idOf, numberOf, textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { searchedText } from '../../../../main/customers/schema'
import { sameTenant } from '../../../../main/database/companies/active-account'
import { statement } from '../../../../main/database/statements'
import { now } from '../../../../main/frame/clock'
import { type Company, companyOf, lastSyncOf } from '../hub/books'
import { ownCompany } from '../hub/companies'
import { assertLinked } from '../links/links'
import { type RecordKind, recordKinds } from './match'
import { activeVariants, type Balance, balanceOf, obstaclesOf } from './products'
import { catalogOf } from './texts'

export type FoundVariant = Balance & {
  id: number
  name: string
  sku: string
  barcode: string
  attributes: string
  price: number
}

export type FoundProduct = Balance & {
  id: number
  name: string
  barcode: string
  sku: string
  unit: string
  price: number
  minStock: number
  /** Why it can't go to another company; '' when it can. */
  reason: string
  variants: FoundVariant[]
}

export type FoundPerson = { id: number; name: string; document: string; phone: string }

export type Found = {
  /** Products with their balances; of people only the first four fields. */
  rows: (FoundPerson & Partial<FoundProduct>)[]
  categories: { name: string; total: number }[]
  total: number
  page: number
  pageSize: number
  local: true
  lastSync: string
  readAt: string
}

/**
 * Obstacles are asked for all products in one go, whereas balances and variants are read product
 * by product, so callers should pass a page and not a whole catalog.
 */
export function foundProducts(company: Company, products: readonly Fields[]): FoundProduct[] {
  const obstacles = obstaclesOf(company, products)
  return products.map(product => ({
    id: idOf(product.id),
    name: textOf(product.name),
    barcode: textOf(product.barcode),
    sku: textOf(product.sku),
    unit: textOf(product.unit) || 'UN',
    price: numberOf(product.price),
    minStock: numberOf(product.min_stock),
    reason: obstacles.get(idOf(product.id)) ?? '',
    ...balanceOf(company, product),
    variants: activeVariants(company, product.id).map(variant => ({
      id: idOf(variant.id),
      name: textOf(variant.name),
      sku: textOf(variant.sku),
      barcode: textOf(variant.barcode),
      attributes: textOf(variant.attributes_json),
      price: numberOf(variant.price),
      ...balanceOf(company, product, variant),
    })),
  }))
}

/**
 * Kinds end up as table names in SQL, so only a value from the fixed list gets through; anything
 * else is undefined.
 */
export const kindOf = (value: unknown): RecordKind | undefined => recordKinds.find(kind => kind === value)

/** The other company is looked into only where both have agreed to it. */
export function chosenCompany(tenantId: unknown): Company {
  const own = ownCompany()
  const chosen = textOf(tenantId) || own
  if (!sameTenant(chosen, own)) assertLinked(own, chosen)
  return companyOf(chosen)
}

const noCategory = '__uncategorized534'
const stocks: Record<string, string> = { positive: 'stock > 0', zero: 'stock <= 0' }

/**
 * An empty search gives no words, and no words set no limit: everything is found.
 */
const wordsOf = (search: unknown): string[] => foldSearchText(textOf(search).slice(0, 100)).split(/\s+/).filter(Boolean)

/**
 * Each filter becomes a set of ids, and a product must be in every one. The goods are already
 * sorted by name, and filtering keeps that order.
 */
function productsFound(company: Company, { search, stock, category }: Fields): number[] {
  const { goods, texts } = catalogOf(company)
  const words = wordsOf(search)
  const chosen = textOf(category).slice(0, 200)
  // Products without a category carry '', but an empty choice already means all categories; the
  // marker tells the two apart.
  const wanted = chosen === noCategory ? '' : chosen
  const limits: Set<number>[] = []
  if (words.length) limits.push(new Set(texts.withAll(words)))
  // The condition goes into the SQL as it stands, so only the table's own keys count: 'zero' adds
  // stock <= 0, while an unknown word or an inherited name like 'constructor' adds nothing.
  if (Object.hasOwn(stocks, textOf(stock)))
    limits.push(new Set(idsOf(company, `SELECT id FROM products WHERE ${stocks[textOf(stock)]}`)))
  return goods
    .filter(good => (!chosen || good.category === wanted) && limits.every(ids => ids.has(good.id)))
    .map(({ id }) => id)
}

/** The customers' index is in this order and holds more than these fields, folded: it is asked first. */
function peopleFound(company: Company, kind: Exclude<RecordKind, 'products'>, { search }: Fields): number[] {
  const shown = "pdv_fold(concat_ws(' ', name, document, phone, email))"
  const words = wordsOf(search)
  const holds = (text: string) => words.map((_, at) => `instr(${text}, @word${at}) > 0`)
  const conditions =
    kind === 'customers' ? ["COALESCE(deleted_at, '') = ''", ...holds(searchedText), ...holds(shown)] : holds(shown)
  return idsOf(
    company,
    `SELECT id FROM ${kind} WHERE ${['active = 1', ...conditions].join(' AND ')} ORDER BY pdv_fold(name), id`,
    Object.fromEntries(words.map((word, at) => [`word${at}`, word])),
  )
}

const idsOf = ({ db }: Company, sql: string, values: Record<string, string> = {}): number[] =>
  statement<number>(db, sql).pluck().all(values) as number[]

/** All records that a search means, by name. */
const recordsFound = (company: Company, kind: RecordKind, request: Fields): number[] =>
  kind === 'products' ? productsFound(company, request) : peopleFound(company, kind, request)

const mostCopied = 100_000

/** The same for a copy. */
export function foundIds(company: Company, kind: RecordKind, request: Fields): number[] {
  const ids = recordsFound(company, kind, request)
  if (ids.length > mostCopied) throw new Error('Use uma categoria para copiar até 100.000 cadastros por operação.')
  // Sorting in place is harmless to the cached catalog, because both searches hand over a new
  // array.
  return ids.sort((one, other) => one - other)
}

const pageSize = 40
const mostAtOnce = 5000

/**
 * Three ways to ask: idsOnly534 returns bare ids for a copy, all returns every row up to 5,000,
 * and otherwise one page of 40 comes back. An unknown kind is taken for products.
 */
export function searchRecords(request: Fields): Found | { ids: number[]; total: number } {
  const company = chosenCompany(request.tenantId)
  const kind = kindOf(request.kind) ?? 'products'
  if (request.idsOnly534 === true) {
    const ids = foundIds(company, kind, request)
    return { ids, total: ids.length }
  }
  const found = recordsFound(company, kind, request)
  const all = request.all === true
  if (all && found.length > mostAtOnce) throw new Error('Use um filtro para selecionar até 5.000 cadastros por vez.')
  // Pages count from 1, and 0 or less becomes 1. Page 3 takes positions 80 to 119; a page past the
  // end is empty, though total still tells the full number.
  const page = Math.min(100_000, Math.max(1, Math.trunc(numberOf(request.page))))
  const rows = rowsOf(company, kind, all ? found : found.slice((page - 1) * pageSize, page * pageSize))
  return {
    rows: kind === 'products' ? withNoDocument(foundProducts(company, rows)) : rows.map(personOf),
    categories: kind === 'products' ? catalogOf(company).categories : [],
    total: found.length,
    page,
    pageSize,
    local: true,
    lastSync: lastSyncOf(company),
    readAt: now(),
  }
}

/** Whole records, in the order of their ids here. */
function rowsOf({ db }: Company, kind: RecordKind, ids: readonly number[]): Fields[] {
  // IN promises no order, so the rows are put back into the order of the ids. An id whose record
  // is gone is left out.
  const rows = statement<Fields>(db, `SELECT * FROM ${kind} WHERE id IN (SELECT value FROM json_each(?))`)
  const known = new Map(rows.all(JSON.stringify(ids)).map(row => [idOf(row.id), row]))
  return ids.map(id => known.get(id)).filter(row => row !== undefined)
}

const personOf = ({ id, name, document, phone }: Fields): FoundPerson => ({
  id: idOf(id),
  name: textOf(name),
  document: textOf(document),
  phone: textOf(phone),
})

/**
 * Product rows share their type with people, which requires these two fields.
 */
const withNoDocument = (products: readonly FoundProduct[]) =>
  products.map(product => ({ ...product, document: '', phone: '' }))
