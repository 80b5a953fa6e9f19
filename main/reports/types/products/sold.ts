/*
 * Answers a request for sold products with one page of groups, the totals of all groups and the
 * greatest of them. The database groups and sorts all matching lines at once; paging, summing and
 * rounding happen here on that full list. Sale numbers are looked up only for the rows of the
 * page.
 */
import { idOf, textOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import {
  type ProductGrouping,
  type ProductsSoldPage,
  type ProductsSoldRequest,
  type ProductsSoldRow,
  productGroupings,
} from '../../../../common/reports/products-sold'
import { ownReach } from '../../../computer/register'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { untilWritten } from '../../reading/connection'
import { assertOwnRegisters, reportScope, saleCompanions, saleSql } from '../../reading/scope'
import { lineRevenue, surcharged } from '../counted-sales'
import { mostParts, quantity, sumOf } from '../figures'
import { lineSql, soldLinesWhere } from './filters'

/**
 * For one way of grouping: key identifies a group in the answer and settles ties in the order, by
 * is what GROUP BY gets, and name is the text shown.
 */
type Grouped = { key: string; by: string; name: string }

/**
 * Lines without a product share the 0, so grouping by product also uses the name, which keeps
 * differently described lines apart.
 */
const product = 'COALESCE(i.product_id, 0)'
const productName = 'COALESCE(p.name, i.description)'
const supplier = 'COALESCE(p.supplier_id, 0)'
const hour = `SUBSTR(${lineSql.time}, 1, 2)`
const alike = (expression: string): Grouped => ({ key: expression, by: expression, name: expression })

/**
 * Subcategories are grouped together with their category, so "Verão" under two categories gives
 * two groups. Suppliers are grouped with their id, so two of the same name are not merged.
 */
const groupings: Record<ProductGrouping, Grouped> = {
  product: {
    key: `CAST(${product} AS TEXT)`,
    by: `${product}, ${productName}`,
    name: productName,
  },
  date: { key: saleSql.day, by: saleSql.day, name: "'Produtos vendidos no dia'" },
  hour: { key: `${hour} || ':00'`, by: hour, name: "'Produtos vendidos por hora'" },
  category: alike(lineSql.category),
  subcategory: { ...alike(lineSql.subcategory), by: `${lineSql.category}, ${lineSql.subcategory}` },
  supplier: { ...alike(lineSql.supplier), by: `${supplier}, ${lineSql.supplier}` },
  collection: alike(lineSql.collection),
  gender: alike(lineSql.gender),
  size: alike(lineSql.size),
  color: alike(lineSql.color),
}

const mostExported = 10_000

/** What was sold in a period, in groups, as it is stored: what came back is not taken off. */
export function productsSold(request: ProductsSoldRequest = {}): ProductsSoldPage {
  // Stands outside untilWritten, so it is checked on each call, whatever happens to the groups
  // there.
  assertOwnRegisters(reportScope(request))
  // Page, size, export and requestId are kept out of rest, because rest makes up the key of the
  // groups. Every page of the same question thus has the same key.
  const { page: asked, pageSize: size, exportAll, requestId, ...rest } = request
  // An unknown grouping falls back to products. Only names from the known list get through to
  // choose a piece of SQL.
  const groupBy = productGroupings.find(name => name === request.groupBy) ?? 'product'
  // Somebody turns the pages.
  const groups = untilWritten(`products sold ${JSON.stringify(rest)}`, () => soldGroups(rest, groupBy))
  const total = groups.length
  if (exportAll === true && total > mostExported)
    throw new Error(
      'O relatório tem mais de 10.000 linhas. Reduza o período ou selecione categorias/produtos antes de exportar.',
    )
  // Sizes are held between 10 and 100, with 20 when none is given. An export puts everything on
  // one page, of size 1 at least, so that the division below never has a zero under it.
  const pageSize = exportAll === true ? Math.max(1, total) : Math.min(100, Math.max(10, idOf(size) || 20))
  const pages = Math.max(1, Math.ceil(total / pageSize))
  // With 45 groups and a size of 20 there are 3 pages; asking for page 7 gives page 3, with offset
  // 40 and the groups 41 to 45.
  const page = Math.min(pages, Math.max(1, idOf(asked)))
  const offset = (page - 1) * pageSize
  const rows = withNumbers(groups.slice(offset, offset + pageSize))
  // Sums the unrounded groups and rounds once at the end, so small differences don't pile up from
  // group to group.
  const totals = roundedOf({
    quantity: sumOf(groups, 'quantity'),
    revenue: sumOf(groups, 'revenue'),
    cost: sumOf(groups, 'cost'),
  })
  // Without any groups, from and to are both 0, though page and pages stay 1.
  return {
    ok: true,
    groupBy,
    page,
    pageSize,
    pages,
    total,
    from: total && offset + 1,
    to: total && offset + rows.length,
    requestId: textOf(requestId),
    totals: {
      ...totals,
      sales_count: sumOf(groups, 'sales_count'),
      avg_unit_price: totals.quantity > 0 ? roundCurrency(totals.revenue / totals.quantity) : 0,
      avg_cost: totals.quantity > 0 ? roundCurrency(totals.cost / totals.quantity) : 0,
    },
    rows,
    // They come with the greatest first.
    greatest: groups.slice(0, mostParts).map(({ group_key, product_id, product_name, revenue }) => ({
      group_key,
      product_id,
      product_name,
      revenue,
    })),
    dataScopeLabel: ownReach(),
  }
}

function roundedOf(sums: { quantity: number; revenue: number; cost: number }) {
  // Profit is taken from the rounded revenue and cost, so the three figures shown agree with each
  // other. The margin keeps two decimals and is 0 without revenue: 132 of 220 gives 60.
  const [revenue, cost] = [roundCurrency(sums.revenue), roundCurrency(sums.cost)]
  const gross_profit = roundCurrency(revenue - cost)
  const margin_percent = revenue > 0 ? Math.round((gross_profit / revenue) * 10_000) / 100 : 0
  return { quantity: quantity(sums.quantity), revenue, cost, gross_profit, margin_percent }
}

type Group = Omit<ProductsSoldRow, 'latest_sale_number' | 'gross_profit' | 'margin_percent'>

/** The largest first. Their figures are rounded where they are shown: sums agree, however the lines are grouped. */
function soldGroups(request: ProductsSoldRequest, groupBy: ProductGrouping): Group[] {
  const { where, values } = soldLinesWhere(request)
  const { key, by, name } = groupings[groupBy]
  // CROSS JOIN makes SQLite go from the sales to their lines and not the other way round. Revenue
  // and quantity are rounded for sorting, so tiny floating-point differences don't decide the
  // order. In groups that span several categories or suppliers, those columns show the values of
  // just one line.
  return statement<Group>(
    state.db,
    `SELECT ${key} AS group_key, ${groupBy === 'product' ? product : '0'} AS product_id, ${name} AS product_name,
       ${lineSql.category} AS category, ${lineSql.subcategory} AS subcategory, ${supplier} AS supplier_id,
       ${lineSql.supplier} AS supplier_name, COUNT(DISTINCT s.id) AS sales_count,
       COUNT(DISTINCT i.product_id) AS product_count, MAX(s.id) AS latest_sale_id, MAX(${saleSql.day}) AS latest_sale_date,
       SUM(i.quantity) AS quantity, ROUND(AVG(i.unit_price / ${surcharged}), 2) AS avg_unit_price,
       ROUND(AVG(i.cost), 2) AS avg_cost, SUM(${lineRevenue}) AS revenue, SUM(i.cost * i.quantity) AS cost
     FROM sales s ${saleCompanions} CROSS JOIN sale_items i ON i.sale_id = s.id
       LEFT JOIN products p ON p.id = i.product_id
       LEFT JOIN product_variants v ON v.id = i.variant_id AND v.product_id = i.product_id
       LEFT JOIN suppliers f ON f.id = p.supplier_id
     WHERE ${where} GROUP BY ${by} ORDER BY ROUND(revenue, 2) DESC, ROUND(SUM(i.quantity), 3) DESC, group_key`,
  ).all(values)
}

/** The latest sale of each group is named by its own number. */
function withNumbers(groups: readonly Group[]): ProductsSoldRow[] {
  // A sale without a number goes by its id. The ids travel as one JSON parameter, and the map lets
  // the rows keep their order, whatever order the query answers in.
  const numbers = new Map(
    statement<{ id: number; number: string }>(
      state.db,
      "SELECT id, COALESCE(NULLIF(number, ''), id) AS number FROM sales WHERE id IN (SELECT value FROM json_each(?))",
    )
      .all(JSON.stringify(groups.map(({ latest_sale_id }) => latest_sale_id)))
      .map(({ id, number }) => [id, String(number)]),
  )
  // The rounded figures must come after the group, as they replace its raw quantity, revenue and
  // cost.
  return groups.map(group => ({
    ...group,
    ...roundedOf(group),
    latest_sale_number: numbers.get(group.latest_sale_id) ?? '',
  }))
}
