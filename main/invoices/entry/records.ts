import { calendarDay } from '../../../common/dates'
import { documentOf } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import type { FinancialMode, InvoiceImportRequest } from '../../../common/purchasing/import'
import type { IncomingInvoice } from '../../../common/purchasing/invoice'
import { purchaseInvoiceProductLinks, purchaseInvoices, purchases } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { createPurchaseInvoiceImportCode } from '../matching/codes'
import type { FinancialPlan } from './bills'
import type { LinkEffect } from './entry'

const usualTerms: Record<FinancialMode, string> = {
  paid: 'À vista • pago',
  payable: 'A prazo • contas a pagar',
  receivable: 'Crédito a receber do fornecedor',
  none: 'Sem lançamento financeiro',
}

type Purchase = Pick<RowOf<typeof purchases>, 'supplier_id' | 'supplier_created' | 'xml_path'> & Partial<StoredPhotos>

export function storePurchase(
  invoice: IncomingInvoice,
  { mode, installments }: FinancialPlan,
  request: InvoiceImportRequest,
  purchase: Purchase,
  stamp: string,
): number {
  const { accessKey, number, series, issueDate, subtotal, discount, freight, taxes, total } = invoice
  return insertRow(state.db, purchases, {
    ...purchase,
    invoice_number: number,
    invoice_series: series,
    access_key: accessKey,
    issue_date: issueDate,
    entry_date: calendarDay(request.entryDate) || businessDate(),
    subtotal: subtotal || total,
    discount,
    freight,
    taxes,
    total,
    installments: Math.max(1, installments.length),
    first_due_date: installments[0]?.dueDate ?? businessDate(),
    payment_terms: textOf(request.paymentTerms) || usualTerms[mode],
    notes: 'Importada do XML da NF-e',
    created_at: stamp,
    updated_at: stamp,
  })
}

/** The photos of a paper invoice, and the key by which the same photos are known. */
export type StoredPhotos = Pick<RowOf<typeof purchases>, 'photo_pages_json' | 'photo_import_key'>

/** Those of the purchase that this invoice's file takes the place of: the paper is still the same. */
export const photosOf = (purchaseId: number | null, accessKey: string): StoredPhotos | undefined =>
  statement<StoredPhotos>(
    state.db,
    `SELECT photo_pages_json, photo_import_key FROM purchases
     WHERE (id = ? OR access_key = ?) AND photo_pages_json NOT IN ('', '[]') ORDER BY id DESC LIMIT 1`,
  ).get(purchaseId, accessKey)

export type StoredInvoice = { id: number; importCode: string }

export function storeInvoice(
  invoice: IncomingInvoice,
  xml: string,
  { purchaseId, supplierId }: { purchaseId: number; supplierId: number | null },
  stamp: string,
): StoredInvoice {
  const { accessKey, model, number, series, issueDate, issuerDocument, issuerName, total } = invoice
  const importCode = createPurchaseInvoiceImportCode(accessKey, number, stamp)
  const id = insertRow(state.db, purchaseInvoices, {
    supplier_id: supplierId,
    purchase_id: purchaseId,
    access_key: accessKey,
    import_code: importCode,
    imported_at: stamp,
    model,
    number,
    series,
    issue_date: issueDate,
    issuer_document: documentOf(issuerDocument),
    issuer_name: issuerName,
    total,
    xml_content: xml,
    created_at: stamp,
    updated_at: stamp,
  })
  return { id, importCode }
}

/** Notes which products the invoice has brought or changed, so that each can tell where it comes from. */
export function storeProductLinks(
  { accessKey, number }: IncomingInvoice,
  linked: ReadonlyMap<number, LinkEffect>,
  { id, purchaseId }: { id: number; purchaseId: number },
  stamp: string,
): void {
  for (const [productId, effect] of linked)
    insertRow(state.db, purchaseInvoiceProductLinks, {
      purchase_invoice_id: id,
      purchase_id: purchaseId,
      product_id: productId,
      effect,
      linked_at: stamp,
      source_access_key: accessKey,
      source_number: number,
    })
}
