/*
 * Builds one large object for the phones out of many reads, as a generator that yields between
 * them so that whoever drives it can do other work in between. The flag historyShared decides
 * whether customers, the day's sales, the purchase list and quotes are filled or stay empty.
 * Counts are taken over the whole product table, while the lists of rows are cut at fixed limits,
 * so a count can be larger than the list beside it. Since other work may run at each yield,
 * figures from different steps can stem from slightly different moments.
 */
import type { Fields } from '../../../../common/fields'
import { grouped } from '../../../../common/grouped'
import { storedList } from '../../../../common/json'
import type { customers } from '../../../database/schema/customers'
import type { users } from '../../../database/schema/shop'
import type { RowOf } from '../../../database/schema/table'
import { statement } from '../../../database/statements'
import { businessDate, businessTimezone, now } from '../../../frame/clock'
import type { ReadOnTheWay } from '../../../frame/json-in-turns'
import { deviceFingerprint, getSetting } from '../../../frame/settings'
import { sha256 } from '../../../frame/sha256'
import { state } from '../../../frame/state'
import type { QuoteRow } from '../../../quotes/records'
import { saleBusinessDateSql } from '../../../reports/daily'
import { reportDb } from '../../../returns/report-db'
import { boughtGoods, globalLowStockThreshold, thresholdOfRow } from '../../../stock/alerts/threshold'
import { followStockInPieces } from '../../../stock/purchase-list/automatic'
import { firstToBuy, purchaseFigures } from '../../../stock/purchase-list/list'

/**
 * Named one by one: a new column of the table reaches the phones only once it is added here.
 */
const productColumns = `id, name, barcode, sku, category, brand, unit, stock, min_stock, max_stock, price, cost,
  cloud_sync_key, cloud_revision, cloud_stock_revision, active, recipe_enabled, fraction_sale_enabled, sale_package_unit,
  sale_unit_price, sale_package_price, sale_unit_barcode, sale_package_barcode, fraction_options_json,
  quantity_price_enabled, quantity_price_min, quantity_price_mode, quantity_price_value, package_quantity_price_enabled,
  package_quantity_price_min, package_quantity_price_mode, package_quantity_price_value, ncm, cest, cfop, csosn, cst,
  origin, tax_rate, product_type, fiscal_item_type, merchandise_source, cfop_mode, cfop_same_state, cfop_other_state,
  ibs_cbs_enabled, ibs_cbs_cst, ibs_cbs_class, ibs_uf_rate, ibs_mun_rate, cbs_rate, service_list_code,
  service_municipal_code, service_cnae, service_city_code, service_iss_rate, service_iss_withheld,
  service_taxation_nature, service_description, scale_code, scale_label_value_type, scale_label_profile, package_quantity,
  package_unit, updated_at`

/**
 * product_id has to stay among them, since productView groups the variants by it.
 */
const variantColumns = `id, product_id, name, sku, barcode, attributes_json, cost, price, stock, min_stock,
  quantity_price_override, quantity_price_enabled, quantity_price_min, quantity_price_mode, quantity_price_value, active,
  sort_order, updated_at`

/**
 * NULL and the empty text both mean not deleted. COALESCE also keeps the negation usable: for NULL
 * a bare comparison would give NULL, and so would its NOT, and the row would be missing from the
 * live and the deleted lists alike.
 */
const live = "COALESCE(deleted_at, '') = ''"
const all = <Row = Fields>(sql: string, ...values: unknown[]) => statement<Row>(state.db, sql).all(...values)

/**
 * What the company's phones see of the shop: goods, people, the day so far. A shop can have tens of thousands of
 * customers, so they are read in pieces. Without a shared history the phones see the goods alone.
 */
export function* mobileSnapshot(historyShared: boolean): Generator<unknown, Fields> {
  // Only the ids, in their final order. The rows themselves are read later, by customerRows.
  const people = historyShared ? customersInOrder() : []
  yield
  const counts = yield* productCounts()
  const products = productView()
  yield
  const day = historyShared ? dayFigures() : { todayStats: { count: 0, total: 0 }, lastSales: [] }
  yield
  // Has to run to its end before the list is read. Between firstToBuy and purchaseFigures there is
  // no yield, so the rows and the totals describe the same state.
  if (historyShared) yield* followStockInPieces()
  const toBuy = historyShared ? { rows: firstToBuy(500), ...purchaseFigures() } : null
  yield
  const deletedProducts = all(
    `SELECT id, deleted_at, updated_at FROM products WHERE NOT ${live} ORDER BY updated_at DESC LIMIT 250`,
  )
  yield
  // The list of ids may have been cut, and the count is taken some turns later. With 60,000 active
  // customers only 50,000 are listed, and 50,000 is what is told here, so the active ones never
  // outnumber customerCount.
  const activeCustomers = historyShared ? Math.min(countActiveCustomers(), people.length) : 0
  // Under customers stands a function instead of rows: nothing is read for it until somebody calls
  // it and steps through the pieces. customerCount is therefore taken from the ids.
  return {
    updatedAt: now(),
    businessVertical: 'retail',
    businessProfile: {
      key: 'retail',
      label: 'Loja e varejo',
      description: 'Frente de Caixa, produtos, estoque, fiscal e relatórios.',
    },
    catalogSource: 'tenant_catalog',
    catalogRevision: Number(getSetting('catalog_cloud_revision')) || 0,
    operationSummary: { activeProducts: counts.active, inactiveProducts: counts.inactive, activeCustomers },
    businessDate: businessDate(),
    timezone: businessTimezone(),
    ...day,
    products,
    operators: operatorRecords(),
    deletedProducts,
    deletedCategories: all(
      `SELECT id, name, deleted_at, updated_at FROM categories WHERE NOT ${live} ORDER BY updated_at DESC LIMIT 2000`,
    ),
    productCount: counts.total,
    activeProductCount: counts.active,
    inactiveProductCount: counts.inactive,
    customers: (() => customerRows(people)) satisfies ReadOnTheWay,
    customerCount: people.length,
    activeCustomerCount: activeCustomers,
    stockUnits: counts.units,
    lowStockCount: counts.low,
    purchaseList: {
      rows: toBuy?.rows ?? [],
      totalItems: toBuy?.totalItems ?? 0,
      totalUnits: toBuy?.totalUnits ?? 0,
      estimatedCost: toBuy?.estimatedCost ?? 0,
    },
    quotes: historyShared ? quoteRecords() : [],
  }
}

/**
 * Active customers are sorted first, so a longer list loses the inactive ones before any active
 * one.
 */
const mostCustomers = 50_000

/** Those whom the shop serves come first. */
const customersInOrder = () =>
  statement<number>(state.db, `SELECT id FROM customers ORDER BY active = 1 DESC, name LIMIT ${mostCustomers}`)
    .pluck()
    .all() as number[]

/**
 * Needs a query of its own, because the list holds bare ids and does not tell who is active.
 */
const countActiveCustomers = () =>
  statement<number>(state.db, 'SELECT count(*) FROM customers WHERE active = 1').pluck().get() as number

/**
 * Pieces of 100: 250 ids give 100, 100 and 50 rows, and an empty list gives no piece at all. The
 * key of json_each is the place in the array, so sorting by it keeps the order of
 * customersInOrder. CROSS JOIN makes SQLite start from the asked ids and look up each customer.
 * One who was deleted in the meantime is simply absent from his piece.
 */
function* customerRows(listed: readonly number[]): Generator<RowOf<typeof customers>[]> {
  for (let at = 0; at < listed.length; at += 100)
    yield all<RowOf<typeof customers>>(
      'SELECT c.* FROM json_each(?) asked CROSS JOIN customers c ON c.id = asked.value ORDER BY asked.key',
      JSON.stringify(listed.slice(at, at + 100)),
    )
}

/**
 * These names are also the column aliases of the query in productCounts, which adds up its pieces
 * name by name. A new figure needs the type, the starting zero and the alias together.
 */
type ProductCounts = { total: number; active: number; inactive: number; units: number; low: number }

/**
 * A span of ids, not a number of rows: where products were removed, a piece holds fewer.
 */
const countedAtOnce = 1000

/** All products are read in the order in which they lie in the file: by an index that takes four times as long. */
function* productCounts(): Generator<unknown, ProductCounts> {
  const counts: ProductCounts = { total: 0, active: 0, inactive: 0, units: 0, low: 0 }
  // Fixes where the loop ends. With 2500 as the highest id the spans are 1 to 1000, 1001 to 2000
  // and 2001 to 3000. In an empty table it is 0, no span is read and all counts stay 0.
  const last = statement<number>(state.db, 'SELECT COALESCE(max(id), 0) FROM products').pluck().get() as number
  const some = statement<ProductCounts>(
    state.db,
    `SELECT count(*) AS total, count(*) FILTER (WHERE active = 1) AS active, count(*) FILTER (WHERE active <> 1) AS inactive,
       COALESCE(sum(stock) FILTER (WHERE active = 1), 0) AS units,
       count(*) FILTER (WHERE stock <= ${thresholdOfRow} AND ${boughtGoods}) AS low
     FROM products NOT INDEXED WHERE id > @from AND id <= @to AND ${live}`,
  )
  // Read once before the loop, so that every span is measured by the same threshold although other
  // work runs between them.
  const threshold = globalLowStockThreshold()
  for (let from = 0; from < last; from += countedAtOnce) {
    // An aggregate without GROUP BY gives exactly one row even for a span without products, so the
    // result is never undefined. The sum over no rows would be NULL, which the query turns into 0
    // before it is added.
    const found = some.get({ from, to: from + countedAtOnce, threshold })!
    for (const name of Object.keys(counts) as (keyof ProductCounts)[]) counts[name] += found[name]
    yield
  }
  return counts
}

function productView(): Fields[] {
  // Active products come first, then the latest changed, so an inactive one appears only when
  // fewer than 250 are active.
  const products = all<Fields & { id: number }>(
    `SELECT ${productColumns} FROM products WHERE ${live} ORDER BY active = 1 DESC, updated_at DESC, name LIMIT 250`,
  )
  const variants = all<Fields & { product_id: number }>(
    `SELECT ${variantColumns} FROM product_variants WHERE product_id IN (SELECT value FROM json_each(?))
     ORDER BY sort_order, id`,
    JSON.stringify(products.map(({ id }) => id)),
  )
  // The ids are made text here and in the lookup below, because a Map takes 7 and '7' for
  // different keys. A product without variants gets an empty list.
  const byProduct = new Map(grouped(variants, ({ product_id }) => String(product_id)))
  return products.map(product => ({ ...product, variants: byProduct.get(String(product.id)) ?? [] }))
}

/** As reports count them: without what came back. */
function dayFigures() {
  const sales = reportDb()
  // On a day without sales the sum would be NULL; the phones get 0 instead.
  const today = statement<{ count: number; total: number }>(
    sales,
    `SELECT count(*) AS count, COALESCE(sum(s.total), 0) AS total FROM sales s
     WHERE s.status = 'completed' AND ${saleBusinessDateSql} = ?`,
  ).get(businessDate())!
  // Not bound to today: before the first sale of the morning these are the last ones of an earlier
  // day.
  const last = statement(
    sales,
    `SELECT s.number AS saleNumber, s.total, s.payment_method AS paymentMethod, s.customer_name AS customerName,
       s.operator_name AS operatorName, s.created_at AS createdAt, s.business_date AS businessDate,
       s.business_time AS businessTime
     FROM sales s WHERE s.status = 'completed' ORDER BY s.id DESC LIMIT 3`,
  ).all()
  return { todayStats: today, lastSales: last }
}

/** The PIN of somebody who left is replaced by one that nobody can type, so that no copy lets him in. */
const operatorRecords = () =>
  all<RowOf<typeof users>>('SELECT * FROM users ORDER BY active = 1 DESC, name LIMIT 500').map(user => ({
    id: String(user.id),
    name: user.name,
    username: user.username || '',
    role: user.role || 'cashier',
    permissions: storedList(user.permissions_json),
    pinHash: user.deleted_at
      ? sha256(`revoked-employee:${deviceFingerprint()}:${user.id}:${user.deleted_at}`)
      : user.pin_hash,
    sourceDeviceId: deviceFingerprint(),
    active: user.active === 1,
    updatedAt: user.updated_at,
  }))

/**
 * The id settles the order of quotes changed at the same moment, so that the cut at 100 falls in
 * the same place each time.
 */
const quoteRecords = () =>
  all<QuoteRow>('SELECT * FROM service_quotes ORDER BY updated_at DESC, id DESC LIMIT 100').map(quote => ({
    id: quote.id,
    number: quote.quote_number,
    customerName: quote.customer_name,
    total: quote.total,
    status: quote.status,
    validUntil: quote.valid_until,
    createdAt: quote.created_at,
  }))
