/** Opens and closes the low-stock alerts of products whose stock moved. */
export function refreshLowStockAlertsForProducts(_productIds: readonly number[]): void {
  // TODO(stock): there are no low-stock alerts yet.
}

/** The same for the whole catalog, after the rule itself changed. */
export function refreshLowStockAlerts(): void {
  // TODO(stock): there are no low-stock alerts yet.
}
