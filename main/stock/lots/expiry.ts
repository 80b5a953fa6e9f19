/*
 * Lists goods in stock that carry an expiry date, with the days each has left, and sums them up.
 * expiringGoods reads two sources, dated lots and products without a lot to sell from, in one row
 * shape told apart by source. expirySummary then narrows the rows by status and counts what
 * remains. The day count comes from SQL, with the shop's business date passed in as today.
 */
import { numberOf } from '../../../common/fields'
import { foldSearchText } from '../../../common/text'
import { holdsTerm } from '../../database/holds-term'
import type { products } from '../../database/schema/catalog'
import type { productBatches } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { addDaysDate, businessDate } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'

type OfProduct = Pick<RowOf<typeof products>, 'barcode' | 'sku' | 'unit' | 'category'> & {
  product_id: number
  product_name: string
  expiration_date: string
  available_quantity: number
  lot_code: string
  supplier_name: string | null
  /** Below 0 it has expired; null for a date that cannot be read. */
  days_remaining: number | null
}
/**
 * The lot's columns that OfProduct also names are left out first, so that its stricter types, such
 * as an expiration_date that is never null, replace them instead of being intersected.
 */
type ExpiringLot = Omit<RowOf<typeof productBatches>, 'source' | keyof OfProduct> & OfProduct & { source: 'batch' }
/** A product whose own date is all that is known of its expiry. */
type ExpiringProduct = OfProduct & { id: string; supplier_id: null; source: 'legacy' }
export type ExpiryRow = ExpiringLot | ExpiringProduct

export type ExpiryFilter = {
  search?: string
  /** How many days ahead to look; the shop's own number where none is given. */
  days?: number
  status?: 'attention' | 'expired' | 'soon' | 'all'
}

export type ExpirySummary = {
  rows: ExpiryRow[]
  alertDays: number
  today: string
  until: string
  totals: { all: number; expired: number; soon: number; expiredUnits: number; soonUnits: number }
}

/** What is past its date or soon will be, and still in stock. */
export function expirySummary({ search, days, status = 'attention' }: ExpiryFilter = {}): ExpirySummary {
  // 0 or an unreadable number becomes 30, while a negative one is raised to 1: -3 looks one day
  // ahead. The upper bound is about a hundred years.
  const alertDays = Math.min(36_500, Math.max(1, numberOf(days ?? getSetting('expiry_alert_days')) || 30))
  const today = businessDate()
  // A date that cannot be read counts as due today, so such a row turns up under attention and
  // soon instead of vanishing.
  const left = (row: ExpiryRow) => row.days_remaining ?? 0
  const expired = (row: ExpiryRow) => left(row) < 0
  const soon = (row: ExpiryRow) => left(row) >= 0 && left(row) <= alertDays
  const shown = {
    all: () => true,
    attention: (row: ExpiryRow) => left(row) <= alertDays,
    expired,
    soon,
  }
  // Filtered before anything is counted, so the totals describe the rows shown: with status
  // 'expired', soon is 0. A status not in the table shows everything.
  const rows = expiringGoods(today, foldSearchText(search)).filter(shown[status] ?? shown.all)
  const units = (some: ExpiryRow[]) => some.reduce((sum, row) => sum + row.available_quantity, 0)
  const [gone, going] = [rows.filter(expired), rows.filter(soon)]
  return {
    rows,
    alertDays,
    today,
    until: addDaysDate(alertDays),
    totals: {
      all: rows.length,
      expired: gone.length,
      soon: going.length,
      expiredUnits: units(gone),
      soonUnits: units(going),
    },
  }
}

const inStock = "p.active = 1 AND COALESCE(p.deleted_at, '') = '' AND p.stock > 0"
const ofProduct = 'p.id AS product_id, p.name AS product_name, p.barcode, p.sku, p.unit, p.category'
/**
 * Used with the prefix b. and without one. The prefix reaches status alone; available_quantity
 * stays unqualified, so no other table in the lot query may have a column of that name.
 */
const available = "status = 'active' AND available_quantity > 0"
/**
 * Both are plain dates, so the difference is in whole days: 2026-03-09 seen from 2026-03-10 gives
 * -1. An unreadable date gives NULL.
 */
const daysTo = (date: string) => `CAST(julianday(${date}) - julianday(@today) AS INTEGER) AS days_remaining`
const matches = (...texts: string[]) => `(@term = '' OR ${holdsTerm(...texts)})`

function expiringGoods(today: string, term: string): ExpiryRow[] {
  const { db } = state
  const lots = statement<ExpiringLot>(
    db,
    `SELECT b.*, ${ofProduct}, s.name AS supplier_name, ${daysTo('b.expiration_date')}, 'batch' AS source
     FROM product_batches b CROSS JOIN products p ON p.id = b.product_id LEFT JOIN suppliers s ON s.id = b.supplier_id
     WHERE b.${available} AND b.expiration_date <> '' AND ${inStock} AND ${matches('p.name', 'p.barcode', 'b.lot_code')}
     ORDER BY b.expiration_date, p.natural_sort_key, b.id`,
  ).all({ today, term })
  // One active lot with a balance is enough to silence the product's own date, even if that lot
  // has no date or does not match the search. The text prefix keeps these ids apart from the
  // numeric ids of lots.
  const withoutLots = statement<ExpiringProduct>(
    db,
    `SELECT 'legacy-' || p.id AS id, ${ofProduct}, p.expiration_date, p.stock AS available_quantity, '' AS lot_code,
       NULL AS supplier_id, '' AS supplier_name, ${daysTo('p.expiration_date')}, 'legacy' AS source
     FROM products p WHERE ${inStock} AND p.expiration_date <> '' AND ${matches('p.name', 'p.barcode')}
       AND NOT EXISTS (SELECT 1 FROM product_batches WHERE product_id = p.id AND ${available})
     ORDER BY p.expiration_date, p.natural_sort_key, p.id`,
  ).all({ today, term })
  // Each part is sorted by date, but they are not merged: a product due in two days still follows
  // a lot due in thirty.
  return [...lots, ...withoutLots]
}
