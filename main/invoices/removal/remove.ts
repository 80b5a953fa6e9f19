import type { InvoiceRemovalResult } from '../../../common/purchasing/import'

export type InvoiceRemoval = {
  /** Only of an entry that has an invoice row. */
  invoiceId?: number
  purchaseId?: number
  accessKey?: string
  /** Begins the text of each movement. */
  reason?: string
  /** For good: paid bills leave the ledger, and what only this invoice created leaves the catalog. */
  archiveCreatedProducts?: boolean
}

/** Takes an entered invoice back as a whole. Runs inside the caller's transaction, and refuses before it writes. */
export function removeIncomingInvoiceForReplacement(_removal: InvoiceRemoval, _stamp: string): InvoiceRemovalResult {
  throw new Error('A exclusão da nota de entrada ainda não está disponível.')
}
