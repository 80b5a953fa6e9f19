/*
 * Reads service orders for the list and adds them up for the dashboard, writing nothing. Both
 * parts build their SQL from `atWork`, so a new state has to be entered there before it can rank
 * as urgent or count as open.
 */
import { type Fields, textOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { RepairFigures, RepairListRow, RepairOrderRow } from '../records'
import { shownOrders } from './read'

const mostRows = 500

/** Until a device is ready it can be urgent; afterwards it only waits for its customer. */
const atWork = ['checkin', 'diagnosis', 'awaiting_approval', 'approved', 'repair', 'waiting_parts', 'ready']
/**
 * Puts the states straight into the SQL text without escaping, so it is meant for the fixed names
 * above and not for input.
 */
const quoted = (states: readonly string[]) => states.map(status => `'${status}'`).join(', ')

/**
 * The lowest rank comes first. An urgent order in repair ranks 0 and a high one 1, but both fall
 * to 2 once they are delivered.
 */
const rank = `CASE WHEN status NOT IN (${quoted(atWork)}) THEN 2 WHEN priority = 'urgent' THEN 0
  WHEN priority = 'high' THEN 1 ELSE 2 END`

/** By number, customer, device or defect; what is urgent stands on top. */
export function listOrders({ status, query }: Fields = {}): RepairListRow[] {
  const wanted = textOf(status).slice(0, 40)
  const text = textOf(query).slice(0, 160).toLowerCase()
  // A filter that isn't set leaves a false or empty entry, which `filter` drops; with none left
  // the query falls back to TRUE.
  const conditions = [
    wanted && wanted !== 'all' && 'status = @status',
    text &&
      `lower(order_number || ' ' || customer_name || ' ' || customer_phone || ' ' || brand || ' ' || model || ' '
         || imei_serial || ' ' || reported_defect) LIKE @text`,
  ].filter(Boolean)
  // The inner query chooses the first 500 ids. The outer one has to sort again, because `IN` keeps
  // no order. Each named parameter is passed only along with the condition that uses it.
  const rows = statement<RepairOrderRow & { item_count: number }>(
    state.db,
    `SELECT o.*, (SELECT COUNT(*) FROM technical_service_order_items WHERE order_id = o.id) AS item_count
     FROM technical_service_orders o WHERE o.id IN (
       SELECT id FROM technical_service_orders WHERE ${conditions.join(' AND ') || 'TRUE'}
       ORDER BY ${rank}, updated_at DESC, id DESC LIMIT ${mostRows})
     ORDER BY ${rank}, updated_at DESC, id DESC`,
  ).all({ ...(wanted && wanted !== 'all' && { status: wanted }), ...(text && { text: `%${text}%` }) })
  return shownOrders(rows) as RepairListRow[]
}

type Counts = Omit<RepairFigures, 'byStatus' | 'returned_total'>

export function dashboard(): RepairFigures {
  const { db } = state
  const open = atWork.filter(status => status !== 'ready')
  const counts = statement<Counts>(
    db,
    `SELECT COUNT(*) AS total, SUM(status IN (${quoted(open)})) AS open_count,
       SUM(status = 'awaiting_approval') AS approval_count, SUM(status = 'repair') AS repair_count,
       SUM(status = 'ready') AS ready_count,
       COALESCE(SUM(iif(COALESCE(paid_at, '') <> '', total, 0)), 0) AS billed_total
     FROM technical_service_orders WHERE status <> 'cancelled'`,
  ).get()!
  // Cancelled orders are included here, unlike in the counts above, so these groups can add up to
  // more than `total`.
  const byStatus = statement<RepairFigures['byStatus'][number]>(
    db,
    `SELECT status, COUNT(*) AS count, COALESCE(SUM(total), 0) AS total FROM technical_service_orders
     GROUP BY status ORDER BY count DESC`,
  ).all()
  // Dividing by 100.0 and not by 100 keeps the cents: 1250 becomes 12.5. An order without a
  // `sale_id` is matched by its `removed_sale_id`.
  const returned = statement<number>(
    db,
    `SELECT COALESCE(SUM(f.amount_cents), 0) / 100.0 FROM product_returns r
       JOIN sale_return_financials447 f ON f.return_id = r.id
     WHERE r.status = 'active' AND f.sale_id IN
       (SELECT COALESCE(sale_id, removed_sale_id) FROM technical_service_orders
        WHERE COALESCE(sale_id, removed_sale_id) > 0 AND status <> 'cancelled')`,
  )
    .pluck()
    .get()!
  // With 200 billed and 50 returned this shows 150; with 100 billed and 120 returned it stops at
  // 0.
  const billed_total = Math.max(0, roundCurrency(counts.billed_total - returned))
  return { ...counts, billed_total, returned_total: returned, byStatus }
}
