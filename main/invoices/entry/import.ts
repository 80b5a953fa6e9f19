import type { InvoiceImportRequest, InvoiceImportResult } from '../../../common/purchasing/import'

/** Enters a supplier's invoice from its file: goods, costs, prices, supplier and bills, all or nothing. */
export async function importIncomingInvoice(_request: InvoiceImportRequest): Promise<InvoiceImportResult> {
  throw new Error('A entrada da nota pelo XML ainda não está disponível.')
}
