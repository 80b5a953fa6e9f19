import { type Fields, idOf, numberOf, textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { searchedText } from '../../../../main/customers/schema'
import { sameTenant } from '../../../../main/database/companies/active-account'
import { statement } from '../../../../main/database/statements'
import { now } from '../../../../main/frame/clock'
import { type Company, companyOf, lastSyncOf, ownCompany } from '../hub/companies'
import { assertLinked } from '../links/links'
import { type RecordKind, recordKinds } from './match'
import { activeVariants, type Balance, balanceOf, obstaclesOf } from './products'
import { productsWith } from './texts'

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

type Conditions = { where: string; values: Record<string, unknown> }

function productConditions(company: Company, words: readonly string[], { stock, category }: Fields): Conditions {
  const chosen = textOf(category).slice(0, 200)
  const parts = [
    "active = 1 AND COALESCE(deleted_at, '') = ''",
    words.length && 'id IN (SELECT value FROM json_each(@found))',
    Object.hasOwn(stocks, textOf(stock)) && stocks[textOf(stock)],
    chosen && "COALESCE(category, '') = @category",
  ]
  return {
    where: parts.filter(Boolean).join(' AND '),
    values: {
      ...(words.length && { found: JSON.stringify(productsWith(company, words)) }),
      ...(chosen && { category: chosen === noCategory ? '' : chosen }),
    },
  }
}

/** The customers' index holds more than these fields, and folds nothing again: it is asked first. */
function peopleConditions(kind: RecordKind, words: readonly string[]): Conditions {
  const shown = "pdv_fold(concat_ws(' ', name, document, phone, email))"
  const first = kind === 'customers' ? searchedText : shown
  const holds = words.map((_, at) => `instr(${first}, @word${at}) > 0 AND instr(${shown}, @word${at}) > 0`)
  const deleted = kind === 'customers' ? ["COALESCE(deleted_at, '') = ''"] : []
  return {
    where: ['active = 1', ...deleted, ...holds].join(' AND '),
    values: Object.fromEntries(words.map((word, at) => [`word${at}`, word])),
  }
}

function conditionsOf(company: Company, kind: RecordKind, request: Fields): Conditions {
  const words = foldSearchText(textOf(request.search).slice(0, 100)).split(/\s+/).filter(Boolean)
  return kind === 'products' ? productConditions(company, words, request) : peopleConditions(kind, words)
}

const mostCopied = 100_000

/** Everything that a search means, for a copy. */
export function foundIds(company: Company, kind: RecordKind, request: Fields): number[] {
  const { where, values } = conditionsOf(company, kind, request)
  const ids = statement<number>(company.db, `SELECT id FROM ${kind} WHERE ${where} ORDER BY id LIMIT ${mostCopied + 1}`)
    .pluck()
    .all(values) as number[]
  if (ids.length > mostCopied) throw new Error('Use uma categoria para copiar até 100.000 cadastros por operação.')
  return ids
}

const pageSize = 40
const mostAtOnce = 5000

export function searchRecords(request: Fields): Found | { ids: number[]; total: number } {
  const company = chosenCompany(request.tenantId)
  const kind = kindOf(request.kind) ?? 'products'
  if (request.idsOnly534 === true) {
    const ids = foundIds(company, kind, request)
    return { ids, total: ids.length }
  }
  const { db } = company
  const page = Math.min(100_000, Math.max(1, Math.trunc(numberOf(request.page))))
  const { where, values } = conditionsOf(company, kind, request)
  const total = statement<number>(db, `SELECT COUNT(*) FROM ${kind} WHERE ${where}`).pluck().get(values) as number
  const all = request.all === true
  if (all && total > mostAtOnce) throw new Error('Use um filtro para selecionar até 5.000 cadastros por vez.')
  const rows = statement<Fields>(
    db,
    `SELECT * FROM ${kind} WHERE ${where} ORDER BY name COLLATE NOCASE, id LIMIT @limit OFFSET @skipped`,
  ).all({ ...values, limit: all ? mostAtOnce : pageSize, skipped: all ? 0 : (page - 1) * pageSize })
  return {
    rows: kind === 'products' ? withNoDocument(foundProducts(company, rows)) : rows.map(personOf),
    categories: kind === 'products' ? categoriesOf(company) : [],
    total,
    page,
    pageSize,
    local: true,
    lastSync: lastSyncOf(company),
    readAt: now(),
  }
}

const personOf = ({ id, name, document, phone }: Fields): FoundPerson => ({
  id: idOf(id),
  name: textOf(name),
  document: textOf(document),
  phone: textOf(phone),
})

const withNoDocument = (products: readonly FoundProduct[]) =>
  products.map(product => ({ ...product, document: '', phone: '' }))

const categoriesOf = ({ db }: Company): Found['categories'] =>
  statement<Found['categories'][number]>(
    db,
    `SELECT COALESCE(category, '') AS name, COUNT(*) AS total FROM products
     WHERE active = 1 AND COALESCE(deleted_at, '') = '' GROUP BY 1 ORDER BY name COLLATE NOCASE`,
  ).all()
