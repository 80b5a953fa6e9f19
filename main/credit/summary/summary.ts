export type CreditSummaryQuery = { search?: string; status?: string; source?: string; customerId?: number | null }

/** What customers owe the shop: the installments that a query finds, and the sums of all. */
export function creditSummaryData(_query: CreditSummaryQuery = {}): null {
  // TODO(credit): there is no list yet.
  return null
}
