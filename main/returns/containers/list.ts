/*
 * Lists container debts with one query, put together from the filters that are filled in. The sale
 * and the container's product are joined loosely, so a debt stays listed when either is gone. What
 * remains, whether it is overdue and whether the product still exists are worked out by the
 * database for each row. What the user types reaches the query as a bound value, while the text of
 * the query is made of fixed pieces.
 */
import { idOf, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { rowLimit } from '../limit'
import type { CustomerReturnable } from '../records'

export type ReturnableFilter = {
  customerId?: number | null
  saleId?: number | null
  /** `open` is what is still owed, in whole or in part. Anything unknown is all of them. */
  status?: 'open' | 'pending' | 'partial' | 'returned' | 'cancelled' | 'all'
  search?: string
  limit?: number
}

/**
 * The stored row with what the query adds to it. The sale's fields are null where the sale is not
 * found.
 */
export type ListedReturnable = CustomerReturnable & {
  id: number
  sale_number: string | null
  sale_status: string | null
  /** The container's product is gone: what is owed can be closed, but nothing comes back into stock. */
  product_unavailable: 0 | 1
  /**
   * Counted for closed rows too, so a cancelled debt can still show a remainder.
   */
  quantity_remaining: number
  /**
   * A debt due today is not overdue yet, and one that is closed or has no date never is.
   */
  overdue: 0 | 1
}

/**
 * Used for the filter, for `overdue` and for the sorting, so that the three agree on what is still
 * owed.
 */
const open = "c.status IN ('pending', 'partial')"
const conditions: Record<string, string> = {
  open,
  ...Object.fromEntries(
    ['pending', 'partial', 'returned', 'cancelled'].map(status => [status, `c.status = '${status}'`]),
  ),
}

const searched = [
  'c.customer_name',
  'c.customer_document',
  'c.customer_phone',
  'c.source_product_name',
  'c.return_product_name',
  's.number',
]

/** The containers that customers took home; what is still owed comes first, by its date. */
export function listCustomerReturnables(filter: ReturnableFilter): ListedReturnable[] {
  const customerId = idOf(filter.customerId)
  const saleId = idOf(filter.saleId)
  const search = textOf(filter.search).slice(0, 80)
  const status = textOf(filter.status)
  // The first condition is there even without a filter, so the WHERE is never empty.
  // `Object.hasOwn` keeps a status such as `constructor` from finding something that every object
  // inherits.
  const where = [
    Object.hasOwn(conditions, status) ? conditions[status] : 'TRUE',
    ...(customerId ? ['c.customer_id = @customerId'] : []),
    ...(saleId ? ['c.sale_id = @saleId'] : []),
    ...(search ? [`(${searched.map(column => `${column} LIKE @like ESCAPE '!'`).join(' OR ')})`] : []),
  ]
  // NOT gives 0 for open debts, which puts them on top. Then dated ones go before undated ones,
  // the earliest date first and, on the same date, the newest row first. In the search, `50%`
  // becomes `%50!%%`, so the typed percent sign is looked for as such.
  return statement<ListedReturnable>(
    state.db,
    `SELECT c.*, s.number AS sale_number, s.status AS sale_status,
       p.id IS NULL OR COALESCE(p.deleted_at, '') <> '' AS product_unavailable,
       ROUND(MAX(0, c.quantity_expected - c.quantity_returned), 6) AS quantity_remaining,
       ${open} AND COALESCE(c.due_date, '') <> '' AND c.due_date < @today AS overdue
     FROM customer_returnables c
     LEFT JOIN sales s ON s.id = c.sale_id LEFT JOIN products p ON p.id = c.return_product_id
     WHERE ${where.join(' AND ')}
     ORDER BY NOT ${open}, COALESCE(c.due_date, '') = '', c.due_date, c.id DESC LIMIT @limit`,
  ).all({
    customerId,
    saleId,
    like: `%${search.replace(/[!%_]/g, '!$&')}%`,
    today: businessDate(),
    limit: rowLimit(filter.limit),
  })
}
