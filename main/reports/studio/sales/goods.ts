/*
 * Turns the sold lines of a period into rankings by product, supplier and category, a comparison
 * with the period before, and unit totals. The goods and lines are read once and shared by all of
 * these; the ranking has to come first, because it decides which products the earlier period is
 * read for. Sums stay unrounded while they grow and are rounded only on their way out.
 */
import { roundCurrency } from '../../../../common/money'
import { decimals } from '../../../../common/pricing/rounding'
import type { StudioComparedProduct, StudioOverview, StudioProduct } from '../../../../common/reports/studio'
import { eachRow } from '../../../database/each-row'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { changePercent } from '../../change-percent'
import { mostFirst } from '../../dashboard/rankings'
import { previousScope, type StudioScope } from '../period'
import { type Amounts, type Counted, countSale, type Good, type Goods, type Lines, soldLines } from './lines'

/**
 * How long each list may get. `compared` also picks the rank whose revenue decides what is read of
 * the earlier period.
 */
const most = { products: 12, suppliers: 12, categories: 10, compared: 40 }

type Figures = Pick<StudioOverview, 'topProducts' | 'topSuppliers' | 'categoryDistribution' | 'skuComparison'>

/** What was sold: by product, supplier and category, and against the period before. */
export function goodsSold(scope: StudioScope): Figures & { soldUnits: number; creditUnits: number } {
  const { goods, lines } = soldLines(scope)
  const best = mostFirst(goods.all)
  const compared = comparedGoods(scope, goods, best)
  const top = best.slice(0, most.products)
  // Both lists are looked up together in one query; a product that is in both does no harm there.
  const registered = namesOf([...top, ...compared.map(({ good }) => good)])
  const credit = soldOnCredit(lines)
  let [soldUnits, creditUnits] = [0, 0]
  // Units are summed line by line, since a good's own total no longer tells which sale a unit
  // belongs to.
  lines.each((_, sale, quantity) => {
    soldUnits += quantity
    if (credit.has(sale)) creditUnits += quantity
  })
  return {
    topProducts: top.map((good): StudioProduct => ({ ...registered(good), ...rounded(good), sales: good.sales })),
    ...suppliersAndCategories(goods.all, lines),
    skuComparison: compared.map(
      ({ good, now, before }): StudioComparedProduct => ({
        ...registered(good),
        current_quantity: now.quantity,
        current_revenue: now.revenue,
        current_profit: now.profit,
        previous_quantity: before.quantity,
        previous_revenue: before.revenue,
        previous_profit: before.profit,
        revenue_change_percent: changePercent(now.revenue, before.revenue),
      }),
    ),
    soldUnits: decimals(soldUnits, 6),
    creditUnits: decimals(creditUnits, 6),
  }
}

/**
 * Makes a new object, so the sums of the good or group itself keep their full precision.
 */
const rounded = ({ quantity, revenue, profit }: Amounts): Amounts => ({
  quantity: decimals(quantity, 6),
  revenue: roundCurrency(revenue),
  profit: roundCurrency(profit),
})

/**
 * Shared by all who need a zero, so it may be copied or rounded into a new object but never added
 * to.
 */
const nothing: Amounts = { quantity: 0, revenue: 0, profit: 0 }

/** Against the period before, which is read for those alone that can be listed. */
function comparedGoods(scope: StudioScope, now: Goods, best: readonly Good[]) {
  // The revenue at rank 40, or 0 if fewer goods were sold.
  const least = best[most.compared - 1]?.revenue ?? 0
  // Once rank 40 has a positive revenue, goods sold only earlier have 0 now and can't get in. Ties
  // stay, since the earlier revenue decides between them: with 50.00 at rank 40, another good at
  // 50.00 is kept and one at 49.99 is not. Null means that the list has room, and everything must
  // be compared.
  const listed = least > 0 ? best.filter(({ revenue }) => revenue >= least) : null
  // Without a list of ids, the lines of all products in the earlier period are read.
  const { goods: earlier } = soldLines(
    previousScope(scope),
    listed?.map(({ productId }) => productId),
  )
  // Matched by product and name together, so a product sold under a new name finds nothing under
  // its old one.
  const nowAndBefore = (listed ?? best).map(good => ({
    good,
    now: good,
    before: earlier.find(good.productId, good.name),
  }))
  // Sold before but not now. Needed only while the list has room for goods without revenue.
  const gone = listed ? [] : earlier.all.filter(good => !now.find(good.productId, good.name))
  // Rounding comes before the filter and the sort, so both go by the figures that are shown. Goods
  // whose quantity is zero in both periods drop out.
  return [...nowAndBefore, ...gone.map(good => ({ good, now: nothing, before: good }))]
    .map(({ good, now, before }) => ({ good, now: rounded(now), before: rounded(before ?? nothing) }))
    .filter(({ now, before }) => now.quantity || before.quantity)
    .sort((one, other) => other.now.revenue - one.now.revenue || other.before.revenue - one.before.revenue)
    .slice(0, most.compared)
}

type Group = Amounts & Counted & { name: string }

function suppliersAndCategories(
  goods: readonly Good[],
  lines: Lines,
): Pick<Figures, 'topSuppliers' | 'categoryDistribution'> {
  const suppliers = new Map<string, Group>()
  const categories = new Map<string, Group>()
  // Returns the group itself and not a copy: whoever holds it adds to the same sums. Names are the
  // keys, so two suppliers of the same name become one group.
  const into = (groups: Map<string, Group>, name: string) => {
    const group = groups.get(name) ?? { name, ...nothing, sales: 0, lastSale: 0 }
    groups.set(name, group)
    return group
  }
  const placeIn = (supplier = '', category = '') => ({
    supplier: into(suppliers, supplier || 'Sem fornecedor'),
    category: into(categories, category || 'Sem categoria'),
  })
  // Remembers the two groups of each product, so that the loops over goods and lines need no
  // lookup by name.
  const places = new Map<number, ReturnType<typeof placeIn>>()
  // The ids travel as one JSON list, which keeps the statement's text the same for any number of
  // products. INDEXED BY makes SQLite refuse the query if that index is missing or can't serve it.
  eachRow(
    state.db,
    "p.id, COALESCE(s.name, ''), COALESCE(p.category, '')",
    `FROM products p INDEXED BY products_placed LEFT JOIN suppliers s ON s.id = p.supplier_id
     WHERE p.id IN (SELECT value FROM json_each(@ids))`,
    { ids: JSON.stringify([...new Set(goods.map(({ productId }) => productId))]) },
    (id: number, supplier: string, category: string) => places.set(id, placeIn(supplier, category)),
  )
  const placeOf = ({ productId }: Good) => {
    // Products without a row, such as id 0 for lines that name none, go to the groups without
    // supplier and category.
    const place = places.get(productId) ?? placeIn()
    places.set(productId, place)
    return place
  }
  for (const good of goods) {
    // Goes over every group that `placeIn` returns, so a further key there would be summed as
    // well.
    for (const group of Object.values(placeOf(good))) {
      group.quantity += good.quantity
      group.revenue += good.revenue
      group.profit += good.profit
    }
  }
  // Sales are counted from the lines, because adding up `good.sales` would count a sale twice that
  // has two goods of one supplier. `countSale` compares with the last sale only and so relies on
  // lines that come sale by sale.
  lines.each((good, sale) => countSale(placeOf(good).supplier, sale))
  return {
    topSuppliers: mostFirst([...suppliers.values()])
      .slice(0, most.suppliers)
      .map(group => ({ name: group.name, ...rounded(group), sales: group.sales })),
    categoryDistribution: mostFirst([...categories.values()])
      .slice(0, most.categories)
      .map(group => ({ name: group.name, ...rounded(group) })),
  }
}

/** What only those need who are listed. */
function namesOf(goods: readonly Good[]) {
  type Registered = { id: number; sku: string; barcode: string; category: string }
  const rows = statement<Registered>(
    state.db,
    `SELECT id, COALESCE(sku, '') AS sku, COALESCE(barcode, '') AS barcode, COALESCE(category, '') AS category
     FROM products WHERE id IN (SELECT value FROM json_each(?))`,
  ).all(JSON.stringify(goods.map(({ productId }) => productId)))
  const registered = new Map(rows.map(row => [row.id, row]))
  // The name stays the one it was sold under. Product 0 gets a null id, and a product that has no
  // row gets empty texts.
  return ({ productId, name }: Good) => {
    const { sku = '', barcode = '', category = '' } = registered.get(productId) ?? {}
    return { id: productId || null, name, sku, barcode, category }
  }
}

/** Which of these sales left a debt. */
function soldOnCredit(lines: Lines): Set<number> {
  // With no lines at all the range stays Infinity to 0, which matches nothing, and the set is
  // empty.
  let [first, last] = [Number.POSITIVE_INFINITY, 0]
  lines.each((_, sale) => {
    if (sale < first) first = sale
    if (sale > last) last = sale
  })
  // A range instead of a list of ids may also bring sales that aren't in the lines. They do no
  // harm, as the set is only asked about sales that are.
  const between = "SELECT sale_id FROM credit_sales WHERE status <> 'cancelled' AND sale_id BETWEEN ? AND ?"
  return new Set(statement<number>(state.db, between).pluck().all(first, last) as number[])
}
