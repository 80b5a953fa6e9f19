/*
 * Counts what a cleanup would take, changing nothing, and tells whether an open cash session
 * stands in its way. The same numbers are returned after a wipe, and the total for 'all_data' is
 * summed from them.
 */
import { isDateOnly } from '../../common/dates'
import { getCurrentOpenCashSession } from '../cash/sessions'
import { statement } from '../database/statements'
import { businessDate } from '../frame/clock'
import { state } from '../frame/state'
import { cleanupCount } from './rows'
import { type Period, saleDate } from './scopes'

/** How much each kind of cleanup would take. */
export function dataCleanupPreview({ startDate, endDate }: Period = {}) {
  // Each date falls back to today by itself when it is missing or malformed.
  const today = businessDate()
  const start = isDateOnly(startDate) ? startDate : today
  const end = isDateOnly(endDate) ? endDate : today
  const session = getCurrentOpenCashSession()
  // A day within the period adds 1, another 0: days 1, 2 and 10 against 1 to 3 give 2. Without
  // sales the sum and both ends are null, hence the defaults below.
  const sold = statement<{ sales: number; first: string | null; last: string | null; within: number | null }>(
    state.db,
    `SELECT count(*) AS sales, min(day) AS first, max(day) AS last, sum(day BETWEEN ? AND ?) AS within
     FROM (SELECT ${saleDate} AS day FROM sales)`,
  ).get(start, end)!
  return {
    products: cleanupCount('products', 'active <> 0'),
    customers: cleanupCount('customers', 'active <> 0'),
    sales: sold.sales,
    salesInPeriod: sold.within ?? 0,
    categories: cleanupCount('categories', 'active <> 0'),
    suppliers: cleanupCount('suppliers', 'active <> 0'),
    fiscalDocuments: cleanupCount('fiscal_documents') + cleanupCount('fiscal_retry_queue'),
    startDate: start,
    endDate: end,
    firstSaleDate: sold.first ?? '',
    lastSaleDate: sold.last ?? '',
    cashOpen: session !== null,
    cashSessionId: session?.id ?? null,
    cashOperator: session?.operator_name || state.currentOperator?.name || '',
  }
}

export type CleanupPreview = ReturnType<typeof dataCleanupPreview>
