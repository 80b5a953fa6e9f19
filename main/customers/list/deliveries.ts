/** What deliveries say about the customers, as parts of a query. */
export function deliveriesByCustomer() {
  // Older deliveries were paid without a sale, and count as a purchase themselves.
  const old = "status = 'delivered' AND sale_id IS NULL"
  return {
    orders: `SELECT customer_id, SUM(${old}) AS old_count, SUM(iif(${old}, total_cents, 0)) / 100.0 AS old_total,
        MAX(iif(${old}, datetime(COALESCE(delivered_at, created_at)), NULL)) AS old_at,
        SUM(status IN ('waiting', 'in_transit')) AS open_orders
      FROM gas_orders522 GROUP BY customer_id`,
    intervals: 'SELECT customer_id, interval_days FROM gas_customer_preferences526',
    /** Holds for a sale whose delivery was called off. */
    calledOff: (saleId: string) =>
      `${saleId} IN (SELECT sale_id FROM gas_orders522 WHERE status = 'cancelled' AND sale_id IS NOT NULL)`,
  }
}
