/*
 * Answers how much stock the shop has and what it is worth, as sorted and paged groups with
 * totals. A request is checked for the right to see it, its entries are read once, gathered by
 * label and unit, sorted and cut to a page. The totals come from the same entries before any cut,
 * so they cover everything the filter lets through and do not change from page to page.
 */
import { roundCurrency } from '../../../common/money'
import { onFirstUse } from '../../../common/on-first-use'
import { decimals } from '../../../common/pricing/rounding'
import { assertCurrentOperatorManagement } from '../../access/rights'
import { type ProductRow, productsByIds } from '../../catalog/product-rows'
import { clampWindowValue } from '../../frame/values'
import { type BalanceEntry, type BalanceFilter, balanceEntries } from './entries'

/**
 * The keys are also the list of groupings a request may ask for: one added here is accepted at
 * once.
 */
const labels = {
  product: (entry: BalanceEntry) => entry.name,
  category: (entry: BalanceEntry) => entry.category,
  subcategory: (entry: BalanceEntry) => entry.subcategory,
  collection: (entry: BalanceEntry) => entry.collection,
  gender: (entry: BalanceEntry) => entry.gender,
  size: (entry: BalanceEntry) => entry.size,
  color: (entry: BalanceEntry) => entry.color,
}
type Grouping = keyof typeof labels

/**
 * Compares numbers within a name by value and ignores case and accents. It is built once, when
 * first needed, and then kept.
 */
const names = onFirstUse(() => new Intl.Collator('pt-BR', { numeric: true, sensitivity: 'base' }))
type Order = (one: BalanceGroup, other: BalanceGroup) => number
/**
 * Groups of the same name, such as one category in KG and in UN, follow their unit, and products
 * of the same name and unit their id, so that pages keep a stable order.
 */
const byName: Order = (one, other) =>
  names().compare(one.product_name, other.product_name) ||
  names().compare(one.unit, other.unit) ||
  one.product_id - other.product_id

/** What is missing comes first. */
const severity = ({ stock, low_stock_count }: BalanceGroup) =>
  stock < 0 ? 0 : stock === 0 ? 1 : low_stock_count ? 2 : 3

const orders = {
  name_asc: byName,
  // Turns the whole comparison round, ties included; the orders by stock and attention settle
  // theirs by ascending name.
  name_desc: (one, other) => byName(other, one),
  stock_desc: (one, other) => other.stock - one.stock || byName(one, other),
  stock_asc: (one, other) => one.stock - other.stock || byName(one, other),
  attention: (one, other) => severity(one) - severity(other) || byName(one, other),
} satisfies Record<string, Order>
type Sorting = keyof typeof orders

export type BalanceRequest = BalanceFilter & {
  groupBy?: Grouping
  sortBy?: Sorting
  page?: number
  pageSize?: number
  /** Every row in one page, for a file. */
  exportAll?: boolean
}

/** Stocks that belong together. Different units are never added up, so each group has one. */
export type BalanceGroup = {
  /**
   * 0 unless the rows are products.
   */
  product_id: number
  product_name: string
  group_key: string
  unit: string
  stock: number
  cost_value: number
  sale_value: number
  product_count: number
  /**
   * Average for one unit of what is in stock, as is the price.
   */
  cost: number
  price: number
  gross_gain: number
  margin_percent: number
  low_stock_count: number
  stock_status: string
  category: string
  subcategory: string
  supplier_name: string
  size?: string
  color?: string
}
/**
 * The group's figures take the place of fields of the same name in the product's row.
 */
export type BalanceRow = Omit<ProductRow, keyof BalanceGroup> & BalanceGroup

/**
 * The error message spells this number out, so both have to change together.
 */
const mostRows = 30_000
const known = <Name extends string>(names: Record<Name, unknown>, name: unknown, usual: Name): Name =>
  Object.hasOwn(names, String(name)) ? (name as Name) : usual

/** The shop's stock and what it is worth, read anew at each request: screen and file agree. */
export function inventoryBalance(request: BalanceRequest = {}) {
  // Stands before anything is read, so a refused operator costs no query and learns nothing.
  assertCurrentOperatorManagement('abrir o balanço de estoque')
  // An unknown grouping or sorting falls back to the usual one instead of failing.
  const groupBy = known<Grouping>(labels, request.groupBy, 'product')
  const sortBy = known<Sorting>(orders, request.sortBy, 'name_asc')
  const entries = balanceEntries(request, groupBy === 'size' || groupBy === 'color')
  const groups = grouped(entries, groupBy).sort((one, other) => orders[sortBy](one.group, other.group))
  if (request.exportAll && groups.length > mostRows)
    throw new Error(
      'O balanço tem mais de 30.000 linhas. Selecione uma categoria ou unidade para baixar sem cortar dados.',
    )
  // A missing or zero size becomes 20. An export takes all groups as one page, and at least 1
  // keeps the division below from dividing by zero when there are none.
  const pageSize = request.exportAll ? Math.max(1, groups.length) : clampWindowValue(request.pageSize || 20, 10, 100)
  const pages = Math.max(1, Math.ceil(groups.length / pageSize))
  // Held within the pages there are: 45 groups at 20 make 3 pages, so a request for page 9 shows
  // the last 5.
  const page = request.exportAll ? 1 : clampWindowValue(request.page, 1, pages)
  const shown = groups.slice((page - 1) * pageSize, page * pageSize)
  // Only the products on this page are read in full, one for each group.
  const products = productsByIds(shown.map(({ first }) => first.id))
  return {
    rows: shown.map(({ first, group }): BalanceRow => ({ ...products.get(first.id)!, ...group })),
    total: groups.length,
    page,
    pages,
    pageSize,
    groupBy,
    sortBy,
    totals: totalsOf(entries),
  }
}

const sum = (entries: readonly BalanceEntry[], figure: (entry: BalanceEntry) => number): number =>
  entries.reduce((total, entry) => total + figure(entry), 0)
/** What was sold before it arrived is worth nothing. */
const held = ({ stock }: BalanceEntry) => Math.max(0, stock)
const costValue = (entry: BalanceEntry) => held(entry) * entry.cost
const saleValue = (entry: BalanceEntry) => held(entry) * entry.price
/**
 * Reaching the minimum is enough, so an empty shelf with a minimum of 0 is low as well.
 */
const isLow = ({ stock, minimum }: BalanceEntry) => stock <= minimum
/**
 * A product that comes in several entries, one for each size, counts once.
 */
const productsAmong = (entries: readonly BalanceEntry[]) => new Set(entries.map(({ id }) => id)).size

function totalsOf(entries: readonly BalanceEntry[]) {
  const units = new Map<string, number>()
  // Negative stocks are added as they are here, while the values above count them as 0.
  for (const { unit, stock } of entries) units.set(unit, (units.get(unit) ?? 0) + stock)
  const [cost_value, sale_value] = [roundCurrency(sum(entries, costValue)), roundCurrency(sum(entries, saleValue))]
  return {
    products: productsAmong(entries),
    cost_value,
    sale_value,
    gross_gain: roundCurrency(sale_value - cost_value),
    low_stock: productsAmong(entries.filter(isLow)),
    negative_stock: productsAmong(entries.filter(({ stock }) => stock < 0)),
    zero_stock: productsAmong(entries.filter(({ stock }) => stock === 0)),
    units: [...units]
      .map(([unit, stock]) => ({ unit, stock: decimals(stock, 6) }))
      .sort((a, b) => names().compare(a.unit, b.unit)),
  }
}

function grouped(entries: readonly BalanceEntry[], groupBy: Grouping) {
  const groups = new Map<string, BalanceEntry[]>()
  for (const entry of entries) {
    // By id, since two products may share a name.
    const label = groupBy === 'product' ? entry.id : labels[groupBy](entry)
    // Subcategories of the same name in two categories stay apart. Written as JSON, the parts
    // cannot run into one another, and a number differs from the same digits as text.
    const key = JSON.stringify([label, groupBy === 'subcategory' ? entry.category : '', entry.unit])
    const group = groups.get(key)
    if (group) group.push(entry)
    else groups.set(key, [entry])
  }
  return [...groups].map(([key, members]) => ({ first: members[0]!, group: groupOf(members, groupBy, key) }))
}

/**
 * Sums one group up. Its entries share a unit, and there is at least one, as a group is only made
 * for an entry. Category, supplier, size and color are those of the first entry, even where others
 * differ.
 */
function groupOf(entries: readonly BalanceEntry[], groupBy: Grouping, group_key: string): BalanceGroup {
  const first = entries[0]!
  // Rounded so that sums of fractions, such as 0.1 + 0.2, leave no stray digits and a stock that
  // cancels out compares equal to 0.
  const stock = decimals(
    sum(entries, entry => entry.stock),
    6,
  )
  const low_stock_count = entries.filter(isLow).length
  const inStock = sum(entries, held)
  // Weighted by what is held: 2 at 10 and 3 at 20 give 80 / 5 = 16. With nothing in stock there is
  // no weight, so the plain mean of the entries serves, here 15.
  const average = (value: number, figure: (entry: BalanceEntry) => number) =>
    decimals(inStock > 0 ? value / inStock : sum(entries, figure) / entries.length, 6)
  const cost = average(sum(entries, costValue), entry => entry.cost)
  const price = average(sum(entries, saleValue), entry => entry.price)
  const [cost_value, sale_value] = [roundCurrency(sum(entries, costValue)), roundCurrency(sum(entries, saleValue))]
  const ofProduct = groupBy === 'product'
  // A product is low by its summed stock, any other group as soon as one entry is. Either way the
  // status below names a negative or empty stock first.
  const low = ofProduct ? stock <= first.minimum && 'Estoque baixo' : low_stock_count > 0 && 'Atenção'
  return {
    product_id: ofProduct ? first.id : 0,
    product_name: labels[groupBy](first),
    group_key,
    unit: first.unit,
    stock,
    cost_value,
    sale_value,
    product_count: productsAmong(entries),
    cost,
    price,
    gross_gain: roundCurrency(sale_value - cost_value),
    margin_percent: cost > 0 ? decimals(((price - cost) / cost) * 100, 6) : 0,
    low_stock_count,
    stock_status: stock < 0 ? 'Estoque negativo' : stock === 0 ? 'Sem estoque' : low || 'Normal',
    category: first.category,
    subcategory: first.subcategory,
    supplier_name: first.supplier,
    ...(first.size && { size: first.size, color: first.color }),
  }
}
