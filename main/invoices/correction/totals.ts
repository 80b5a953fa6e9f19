/** By how much each part of an invoice was changed. `items` is quantity × cost, by which its lines' totals have moved too. */
export type TotalsChange = { items?: number; freight?: number; taxes?: number; discount?: number }

/**
 * Moves the totals of a purchase and its invoice by what was changed, and by nothing else: an imported line's total holds
 * freight and taxes already, a typed one's does not. Runs inside the caller's transaction.
 */
export function moveInvoiceTotals(
  _purchaseId: number,
  _by: TotalsChange,
  _stamp: string,
): { subtotal: number; total: number } {
  throw new Error('A correção dos valores da nota ainda não está disponível.')
}
