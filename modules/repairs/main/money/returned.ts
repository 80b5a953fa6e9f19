import { roundCurrency } from '../../../../common/money'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { Returned } from '../records'

type Charged = { sale_id: number | null; removed_sale_id: number | null; total: number }

const saleOf = ({ sale_id, removed_sale_id }: Charged): number => sale_id || removed_sale_id || 0

/** Adds to each order what its customer got back of the money. The orders themselves never change by it. */
export function annotate<Order extends Charged>(orders: readonly Order[]): (Order & Returned)[] {
  const sales = [...new Set(orders.flatMap(order => saleOf(order) || []))]
  if (!sales.length) return [...orders]
  const sums = new Map(
    statement<{ sale_id: number; cents: number }>(
      state.db,
      `SELECT f.sale_id, SUM(f.amount_cents) AS cents
       FROM sale_return_financials447 f JOIN product_returns r ON r.id = f.return_id
       WHERE r.status = 'active' AND f.sale_id IN (SELECT value FROM json_each(?)) GROUP BY f.sale_id`,
    )
      .all(JSON.stringify(sales))
      .map(({ sale_id, cents }) => [sale_id, cents / 100]),
  )
  return orders.map(order => {
    const returned_total = sums.get(saleOf(order)) ?? 0
    const net_total = Math.max(0, roundCurrency(order.total - returned_total))
    // Spread into a record with more fields, a row of the database takes ten times as long.
    return Object.assign({}, order, { returned_total, net_total })
  })
}
