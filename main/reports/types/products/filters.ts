/*
 * Turns a request for sold products into a WHERE text and the values bound to it. Inputs are first
 * cut, cleaned and limited; what is empty after that adds no condition. The SQL expressions rely
 * on the aliases s, i, p, v and f, so the query that uses them must join its tables under these
 * names.
 */
import { calendarDay } from '../../../../common/dates'
import { idOf, textOf } from '../../../../common/fields'
import { isShiftTime } from '../../../../common/people/work-shifts'
import type { ProductsSoldRequest } from '../../../../common/reports/products-sold'
import { foldSearchText } from '../../../../common/text'
import { holdsTerm } from '../../../database/holds-term'
import { reportScope, saleScope, saleSql } from '../../reading/scope'

const mostChosen = 150

/**
 * Duplicates are dropped after cutting and before the limit, so repeated names use up no places.
 * Anything but a list counts as nothing chosen.
 */
function chosen(list: unknown, longest: number): string[] {
  const names = Array.isArray(list) ? list.map(value => textOf(value).slice(0, longest)).filter(Boolean) : []
  return [...new Set(names)].slice(0, mostChosen)
}

const chosenIds = (list: unknown): number[] =>
  Array.isArray(list) ? [...new Set(list.map(idOf))].filter(Boolean).slice(0, mostChosen) : []

/**
 * What is no shift time becomes an empty text, which later means no limit at all.
 */
function timeOf(value: unknown): string {
  const time = textOf(value).slice(0, 5)
  return isShiftTime(time) ? time : ''
}

/**
 * Missing, empty and blank values all get the substitute name. Both arguments become part of the
 * SQL itself, so they must be constants of the code and the substitute must hold no apostrophe.
 */
const named = (value: string, otherwise: string) => `COALESCE(NULLIF(TRIM(${value}), ''), '${otherwise}')`
/**
 * Checking first matters because json_extract raises an error on broken JSON, and one such size
 * would fail the whole report.
 */
const attribute = (name: string) =>
  `IIF(json_valid(v.attributes_json), json_extract(v.attributes_json, '$.${name}'), '')`

/** What a sold line `i` belongs to, by its product `p` and its size `v`. */
export const lineSql = {
  category: named('p.category', 'Sem categoria'),
  subcategory: named('p.subcategory', 'Sem subcategoria'),
  collection: named('p.fashion_collection', 'Sem coleção'),
  gender: named('p.fashion_gender', 'Não informado'),
  size: named(attribute('size'), 'Sem tamanho'),
  color: named(attribute('color'), 'Sem cor'),
  supplier: named('f.name', 'Sem fornecedor'),
  time: `SUBSTR(${saleSql.time}, 1, 5)`,
}

/**
 * Each name is at once a field of the request, a key of the lists and the name of a bound
 * parameter.
 */
type Lists = 'categories' | 'subcategories' | 'collections' | 'genders' | 'sizes' | 'colors'
/** Categories are counted without regard to the case of their letters, and found like that. */
const lists: Record<Lists, [expression: string, longest: number]> = {
  categories: [`${lineSql.category} COLLATE NOCASE`, 120],
  subcategories: [`${lineSql.subcategory} COLLATE NOCASE`, 120],
  collections: [lineSql.collection, 120],
  genders: [lineSql.gender, 80],
  sizes: [lineSql.size, 80],
  colors: [lineSql.color, 80],
}

const searched = [
  'COALESCE(p.name, i.description)',
  'p.sku',
  'p.barcode',
  'p.category',
  'p.subcategory',
  'p.fashion_collection',
  'p.fashion_gender',
  'v.name',
  'v.attributes_json',
]

/** Which sold lines a request is about. Each condition is there only when it was asked for. */
export function soldLinesWhere(request: ProductsSoldRequest) {
  // A day that wasn't said leaves the period open.
  const dateFrom = calendarDay(request.dateFrom) || '1900-01-01'
  const dateTo = calendarDay(request.dateTo) || '2999-12-31'
  const people = saleScope({
    ...reportScope({ ...request, dateFrom, dateTo }),
    operatorNames: chosen(request.operatorNames, 180),
    cashDevices: chosen(request.cashDevices, 180),
  })
  const where = [`s.status = 'completed' AND ${saleSql.day} BETWEEN @start AND @end AND ${people.where}`]
  const values: { [name: string]: unknown } = { ...people.values }
  // Leaves out condition and value together. A list is bound as one JSON text, which json_each
  // unpacks, so the SQL stays the same for any number of entries.
  const add = (name: string, value: string | readonly unknown[], condition: string) => {
    if (!value.length) return
    where.push(condition)
    values[name] = typeof value === 'string' ? value : JSON.stringify(value)
  }
  const among = (expression: string, name: string) => `${expression} IN (SELECT value FROM json_each(@${name}))`

  // Times are compared as HH:MM texts and both ends belong to the span: a sale at 11:00:40 is
  // still within an hourTo of 11:00.
  add('hourFrom', timeOf(request.hourFrom), `${lineSql.time} >= @hourFrom`)
  add('hourTo', timeOf(request.hourTo), `${lineSql.time} <= @hourTo`)
  add('productIds', chosenIds(request.productIds), among('i.product_id', 'productIds'))
  add('supplierIds', chosenIds(request.supplierIds), among('p.supplier_id', 'supplierIds'))
  // The expressions include the substitute names, so "Sem categoria" can be chosen like any other
  // category.
  for (const [name, [expression, longest]] of Object.entries(lists))
    add(name, chosen(request[name as Lists], longest), among(expression, name))
  add('category', foldSearchText(textOf(request.category).slice(0, 180)), 'instr(pdv_fold(p.category), @category) > 0')
  add('term', foldSearchText(textOf(request.search).slice(0, 180)), holdsTerm(...searched))
  return { where: where.join(' AND '), values }
}
