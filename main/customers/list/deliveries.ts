import { tableExists } from '../../frame/values'

/**
 * What deliveries say about the customers, as parts of a query. A company that never delivered has none of the tables:
 * there the same columns come empty.
 */
export function deliveriesByCustomer() {
  const delivers = tableExists('gas_orders522')
  // Older deliveries were paid without a sale, and count as a purchase themselves.
  const old = "status = 'delivered' AND sale_id IS NULL"
  return {
    orders: delivers
      ? `SELECT customer_id, SUM(${old}) AS old_count, SUM(iif(${old}, total_cents, 0)) / 100.0 AS old_total,
           MAX(iif(${old}, datetime(COALESCE(delivered_at, created_at)), NULL)) AS old_at,
           SUM(status IN ('waiting', 'in_transit')) AS open_orders
         FROM gas_orders522 GROUP BY customer_id`
      : 'SELECT NULL AS customer_id, 0 AS old_count, 0 AS old_total, NULL AS old_at, 0 AS open_orders WHERE FALSE',
    intervals: tableExists('gas_customer_preferences526')
      ? 'SELECT customer_id, interval_days FROM gas_customer_preferences526'
      : 'SELECT NULL AS customer_id, 30 AS interval_days WHERE FALSE',
    /** Holds for a sale whose delivery was called off. */
    calledOff: (saleId: string) =>
      delivers
        ? `${saleId} IN (SELECT sale_id FROM gas_orders522 WHERE status = 'cancelled' AND sale_id IS NOT NULL)`
        : 'FALSE',
  }
}
