/** What a customer holds for one payment, as a page of the receipt printer. */
export function creditReceiptHtml(_paymentId: number): string {
  // TODO(credit): the receipt has no page yet.
  return ''
}
