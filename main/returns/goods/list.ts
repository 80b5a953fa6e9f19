/*
 * Turns a filter into one SQL query over the stored returns and adds to each row found the money
 * that belongs to it. Only conditions that the filter really sets enter the query text, while
 * their values are bound by name. The money is looked up row by row after the query, so the row
 * limit bounds that work as well.
 */
import { calendarDay } from '../../../common/dates'
import { idOf, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { businessInstants } from '../../frame/clock'
import { state } from '../../frame/state'
import { rowLimit } from '../limit'
import { returnMoney } from '../money/receipt'
import type { ListedReturn, ReturnFilter } from './types'

/** What was brought back, the latest first. */
export function listProductReturns(filter: ReturnFilter): ListedReturn[] {
  const customerId = idOf(filter.customerId)
  const saleId = idOf(filter.saleId)
  const status = textOf(filter.status)
  // Whoever types "%" or "_" means any text or any one character.
  const search = textOf(filter.search).slice(0, 200)
  const [firstDay, lastDay] = [calendarDay(filter.dateFrom), calendarDay(filter.dateTo)]
  const from = firstDay && businessInstants(firstDay, firstDay).from
  // Either end works alone. The later one is compared with <, so a return stamped exactly at that
  // instant is left out.
  const until = lastDay && businessInstants(lastDay, lastDay).until
  // TRUE keeps the WHERE clause valid when no filter is set. A status other than active or
  // cancelled adds no condition, so it narrows nothing.
  const where = [
    'TRUE',
    ...(customerId ? ['r.customer_id = @customerId'] : []),
    ...(saleId ? ['r.sale_id = @saleId'] : []),
    ...(status === 'active' || status === 'cancelled' ? ['r.status = @status'] : []),
    ...(from ? ['r.created_at >= @from'] : []),
    ...(until ? ['r.created_at < @until'] : []),
    ...(search
      ? [
          `(r.return_number LIKE @like OR r.customer_name LIKE @like OR r.reason_notes LIKE @like
            OR EXISTS (SELECT 1 FROM product_return_items i WHERE i.return_id = r.id AND i.product_name LIKE @like))`,
        ]
      : []),
  ]
  return statement<Omit<ListedReturn, 'financial'>>(
    state.db,
    `SELECT r.*, s.number AS sale_number,
       (SELECT COUNT(*) FROM product_return_items WHERE return_id = r.id) AS item_count,
       (SELECT GROUP_CONCAT(product_name, ', ' ORDER BY id) FROM product_return_items WHERE return_id = r.id)
         AS product_names
     FROM product_returns r LEFT JOIN sales s ON s.id = r.sale_id
     WHERE ${where.join(' AND ')} ORDER BY r.id DESC LIMIT @limit`,
  )
    .all({ customerId, saleId, status, from, until, like: `%${search}%`, limit: rowLimit(filter.limit) })
    .map(row => Object.assign(row, { financial: returnMoney(row.id!) }))
}
