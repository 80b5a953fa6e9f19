/*
 * Builds the board for returns from one row of totals and two filtered lists. The totals cover the
 * whole shop whatever the filter says, while the history and the open returnables follow it. Lines
 * of the listed returns are fetched in one query and attached by return id.
 */
import { statement } from '../../database/statements'
import { businessDate, businessInstants } from '../../frame/clock'
import { state } from '../../frame/state'
import { listCustomerReturnables } from '../containers/list'
import type { ProductReturnItem } from '../records'
import { listProductReturns } from './list'
import type { ReturnDashboard, ReturnFilter } from './types'

/** What is owed, came back and was lost, and the two lists behind it. */
export function returnDashboard(filter: ReturnFilter): ReturnDashboard {
  const { customerId, saleId, search, limit } = filter
  const history = listProductReturns(filter)
  // Reads the lines for the whole list at once, so the number of queries does not grow with it.
  const items = itemsOf(history.map(({ id }) => id!))
  return {
    ...figures(),
    pending: listCustomerReturnables({ customerId, saleId, search, limit, status: 'open' }),
    history: history.map(entry => Object.assign(entry, { items: items.get(entry.id!) ?? [] })),
  }
}

type Figures = Omit<ReturnDashboard, 'pending' | 'history'>

function figures(): Figures {
  const today = businessDate()
  return statement<Figures>(
    state.db,
    `SELECT @today AS businessDate, owed.*, day.*, apart.*,
       (SELECT COUNT(*) FROM product_return_outbox WHERE status IN ('pending', 'failed')) AS outboxPending
     FROM (SELECT COUNT(*) AS pendingCount,
             COALESCE(ROUND(SUM(quantity_expected - quantity_returned), 6), 0) AS pendingQuantity
           FROM customer_returnables WHERE status IN ('pending', 'partial')) AS owed,
       (SELECT COUNT(*) AS returnedTodayCount, COALESCE(ROUND(SUM(total_quantity), 6), 0) AS returnedTodayQuantity,
          COALESCE(ROUND(SUM(total_loss_cost), 2), 0) AS lossTodayCost,
          COALESCE(ROUND(SUM(loss_quantity), 6), 0) AS lossTodayQuantity
        FROM product_returns WHERE created_at >= @from AND created_at < @until AND status = 'active') AS day,
       (SELECT COUNT(*) AS quarantineCount, COALESCE(ROUND(SUM(i.quantity), 6), 0) AS quarantineQuantity
        FROM product_return_items i JOIN product_returns r ON r.id = i.return_id AND r.status = 'active'
        WHERE i.quarantine_status = 'pending') AS apart`,
  ).get({ today, ...businessInstants(today, today) })!
}

function itemsOf(returnIds: readonly number[]): Map<number, ProductReturnItem[]> {
  const rows = statement<ProductReturnItem>(
    state.db,
    'SELECT * FROM product_return_items WHERE return_id IN (SELECT value FROM json_each(?)) ORDER BY id',
  ).all(JSON.stringify(returnIds))
  // A return without lines gets no entry here; the caller puts an empty list in its place.
  const found = new Map<number, ProductReturnItem[]>()
  for (const row of rows) {
    const known = found.get(row.return_id)
    if (known) known.push(row)
    else found.set(row.return_id, [row])
  }
  return found
}
