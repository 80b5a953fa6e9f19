/*
 * Turns the filters of the product list into SQL conditions and runs the queries that select
 * products. Conditions and their named values are collected side by side, and the helpers push
 * into the same array and object, so a fragment and its value have to be added together.
 * listProductIds runs the full filter without pages, while productSelection builds a smaller set
 * of conditions of its own and returns one page. Text searches in both go through searchProductIds
 * and come back as a JSON list of ids.
 */
import { shiftDate } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { boughtGoods, globalLowStockThreshold, thresholdOfRow } from '../../stock/alerts/threshold'
import { codeConflicts } from '../codes/duplicates'
import { decorateProductRows } from '../decorate'
import { appendProductInvoiceFilter } from '../invoice-links'
import { flagOf } from '../product/rules'
import type { ProductRow } from '../product-rows'
import { searchProductIds } from '../search'

export type ProductFilter = {
  search?: string
  category?: string
  active?: unknown
  inventoryStatus?: string
  invoiceIds?: unknown
  invoiceDateFrom?: unknown
  invoiceDateTo?: unknown
}

/**
 * The conditions of the products' list, for whoever shows a page of it and whoever selects all of it: they must mean
 * the same products.
 */
export function productListConditions(filter: ProductFilter) {
  // This first condition is always there, so the join below gives a usable WHERE even for an empty
  // filter.
  const conditions = ["COALESCE(products.deleted_at, '') = ''"]
  const values: Record<string, unknown> = {}
  // A search that finds nothing binds an empty list and so matches no product, rather than
  // dropping the condition.
  if (textOf(filter.search)) {
    conditions.push('products.id IN (SELECT value FROM json_each(@found))')
    values.found = JSON.stringify(searchProductIds(filter.search))
  }
  if (textOf(filter.category)) {
    conditions.push('products.category = @category')
    values.category = textOf(filter.category)
  }
  // 0 and false are real choices here; undefined, null and an empty text leave both active and
  // inactive products in.
  if (filter.active !== undefined && filter.active !== null && filter.active !== '') {
    conditions.push('products.active = @active')
    values.active = flagOf(filter.active)
  }
  inventoryCondition(textOf(filter.inventoryStatus).toLowerCase(), conditions, values)
  appendProductInvoiceFilter(conditions, values, {
    invoice_ids: filter.invoiceIds,
    invoice_date_from: filter.invoiceDateFrom,
    invoice_date_to: filter.invoiceDateTo,
  })
  return { where: conditions.join(' AND '), values }
}

/**
 * A status that none of the branches knows adds no condition.
 */
function inventoryCondition(status: string, conditions: string[], values: Record<string, unknown>): void {
  if (status === 'duplicates') {
    conditions.push('products.id IN (SELECT value FROM json_each(@repeated))')
    values.repeated = JSON.stringify([...codeConflicts().byProduct.keys()])
  } else if (status === 'low') {
    conditions.push(`${boughtGoods} AND products.stock <= ${thresholdOfRow}`)
    values.threshold = globalLowStockThreshold()
  } else if (status === 'expired' || status === 'expiring') {
    // Today itself counts as expiring, not as expired. Both ends of the expiring range are
    // included.
    values.today = businessDate()
    let dates = '< @today'
    if (status === 'expiring') {
      // A missing, zero or unreadable setting gives 30 days, and a negative one gives 1.
      values.until = shiftDate(businessDate(), Math.max(1, Math.trunc(Number(getSetting('expiry_alert_days')) || 30)))
      dates = 'BETWEEN @today AND @until'
    }
    // Used twice below: once to test the dates of the lots and once to ask whether there is such a
    // lot at all.
    const lots = `FROM product_batches b WHERE b.product_id = products.id AND b.status = 'active'
      AND b.available_quantity > 0 AND TRIM(COALESCE(b.expiration_date, '')) <> ''`
    // Dated lots with something left decide for the product. Its own date counts when there are
    // none, so a product whose lots are all good for long isn't listed because of an old date of
    // its own. substr cuts off a time of day, so the dates compare as plain text.
    conditions.push(
      `products.active = 1 AND (EXISTS (SELECT 1 ${lots} AND substr(b.expiration_date, 1, 10) ${dates})
         OR (NOT EXISTS (SELECT 1 ${lots}) AND TRIM(COALESCE(products.expiration_date, '')) <> ''
           AND substr(products.expiration_date, 1, 10) ${dates}))`,
    )
  }
}

/** Every product that the list would show on all its pages. */
export function listProductIds(filter: ProductFilter = {}): number[] {
  // The id settles ties between equal sort keys, which keeps the order the same from one call to
  // the next.
  const { where, values } = productListConditions(filter)
  return state.db
    .prepare<[Record<string, unknown>], number>(`SELECT id FROM products WHERE ${where} ORDER BY natural_sort_key, id`)
    .pluck()
    .all(values)
}

export type SelectionRequest = {
  search?: string
  activeOnly?: boolean
  limit?: number
  page?: number
  pageSize?: number
}

/** Pages of products to pick from, for those who know roughly what it is called or numbered. */
export function productSelection({
  search = '',
  activeOnly = true,
  limit = 50,
  page = 1,
  pageSize = 0,
}: SelectionRequest = {}) {
  // A pageSize other than zero wins over limit. With pageSize 0 and limit 250 the size becomes
  // 100, and a limit of -5 becomes 1.
  const asked = Math.trunc(Number(pageSize) || Number(limit)) || 50
  const size = Math.min(100, Math.max(1, asked))
  const conditions = ["COALESCE(deleted_at, '') = ''"]
  const values: Record<string, unknown> = {}
  // Anything but a plain false keeps the inactive products out.
  if (activeOnly !== false) conditions.push('active = 1')
  if (textOf(search)) {
    // As it was typed, and with its signs as blanks: "c/gelo" finds "Limão com gelo, copo c".
    const apart = textOf(search).replace(/[^\p{L}\p{N}]+/gu, ' ')
    conditions.push('id IN (SELECT value FROM json_each(@found))')
    // "c/gelo" is searched as "c/gelo" and "c gelo"; a text without signs is searched once. The
    // outer Set drops ids that both spellings found.
    const spellings = new Set([textOf(search), apart])
    values.found = JSON.stringify([...new Set([...spellings].flatMap(searchProductIds))])
  }
  const where = conditions.join(' AND ')
  const { total } = statement<{ total: number }>(state.db, `SELECT count(*) AS total FROM products WHERE ${where}`).get(
    values,
  )!
  const pages = Math.max(1, Math.ceil(total / size))
  // A page past the end shows the last one: 120 products at 50 a page make 3 pages, so page 9
  // becomes 3 with offset 100. An empty result still has page 1.
  const shown = Math.min(pages, Math.max(1, Math.trunc(Number(page)) || 1))
  const rows = statement<ProductRow>(
    state.db,
    `SELECT * FROM products WHERE ${where} ORDER BY natural_sort_key, id LIMIT @size OFFSET @offset`,
  ).all({ ...values, size, offset: (shown - 1) * size })
  // complete tells that this one page holds everything found, as with 40 products and a size of
  // 50.
  return { rows: decorateProductRows(rows), total, complete: rows.length === total, limit: size, page: shown, pages }
}
