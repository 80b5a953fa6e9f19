/** Opens and closes the low-stock alerts of products whose stock moved. */
export function refreshLowStockAlertsForProducts(_productIds: readonly number[]): void {
  // TODO(stock): there are no low-stock alerts yet.
}
