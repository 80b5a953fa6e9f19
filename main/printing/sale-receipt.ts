/** Prints a finished sale's receipt in the background; the answer says how far it is. */
export async function enqueueSaleReceiptPrint(
  _saleId: number,
  _silent: boolean,
  _copies: number,
  _automatic: boolean,
): Promise<Record<string, unknown> | null> {
  // TODO(printing): nothing is queued yet, so the screen asks for the receipt itself.
  return null
}

/** What a repeated request learns about the receipt that its sale already had. */
export function automaticReceiptResponse518(_saleId: number): { receiptPrintHandled?: true; receiptPrintJob?: object } {
  // TODO(printing): there are no stored receipt jobs yet.
  return {}
}
