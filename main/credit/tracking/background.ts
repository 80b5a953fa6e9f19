/** Asks the providers in the background which booklet pages were paid, not too often. True when it began to. */
export function scheduleCreditBookletPaymentRefresh(): boolean {
  // TODO(credit): no provider is asked yet.
  return false
}
