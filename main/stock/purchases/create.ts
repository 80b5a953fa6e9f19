/*
 * Enters a purchase invoice typed by hand. Photos, supplier, lines and header are checked first;
 * then one transaction stores the purchase, its lines with their stock effects, the payables and a
 * matching incoming invoice. The later steps need the purchase's id, so its row is inserted first
 * and read back for them. Page cache, stock alerts and sync follow after the commit, where a
 * failure can no longer undo the invoice.
 */
import { calendarDay } from '../../../common/dates'
import { documentOf } from '../../../common/documents'
import { numberOf, textOf } from '../../../common/fields'
import { bareAccessKey, isAccessKey } from '../../../common/fiscal/access-key'
import { roundCurrency } from '../../../common/money'
import { scheduleOperationalSync } from '../../changes/schedule'
import { purchaseInvoices, purchases } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { businessDate, now } from '../../frame/clock'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { checkedPhotos } from '../../invoices/photos/entry'
import { clearProductPages } from '../../sale/pos/page-cache'
import { refreshLowStockAlerts } from '../alerts/refresh'
import { requireSupplier } from '../suppliers/links'
import type { SupplierRow } from '../suppliers/types'
import { figureOf, invoiceText, type PurchaseLine, purchaseLines, storePurchaseLine } from './lines'
import { createPayables } from './payables'
import type { Purchase, PurchaseAnswer, PurchaseRequest } from './types'
import { noteWriteRequest, purchaseAnswer, storedPurchase, writeRequestOf } from './write-request'

/** Enters a supplier's invoice: its goods, their cost and what is to be paid for them, once for each opened form. */
export function createPurchase(request: PurchaseRequest): PurchaseAnswer {
  const writeRequest = writeRequestOf(request)
  // A form already stored gets its earlier answer before anything else is checked or written. A
  // request for which writeRequestOf yields nothing skips this and is not noted below either.
  const repeated = writeRequest && storedPurchase(writeRequest)
  if (repeated) return repeated
  const photos = checkedPhotos(request)

  // An empty or zero supplier means a purchase without one; any other value has to pass
  // requireSupplier.
  const supplier = ['', '0'].includes(textOf(request.supplierId)) ? null : requireSupplier(request.supplierId)
  const lines = purchaseLines(request.items)
  const header = headerOf(request, lines)
  const { db } = state
  const { purchaseId, invoiceId } = db
    .transaction(() => {
      const stamp = now()
      const purchaseId = insertRow(db, purchases, {
        ...header,
        ...photos,
        supplier_id: supplier?.id ?? null,
        created_at: stamp,
        updated_at: stamp,
      })
      // The steps below work from the stored row, so payables and invoice carry the same values as
      // the purchase. Where no number was typed, the purchase id stands in for it in texts.
      const purchase = statement<Purchase>(db, 'SELECT * FROM purchases WHERE id = ?').get(purchaseId)!
      const invoice = purchase.invoice_number || String(purchaseId)
      for (const line of lines) storePurchaseLine(line, { purchaseId, supplierId: supplier?.id ?? 0, invoice, stamp })
      // Payables are left out only on an explicit false; a request that doesn't mention them gets
      // them.
      if (request.createPayables !== false) createPayables(purchase, supplier?.name ?? '', businessDate())
      const invoiceId = storeInvoice(purchase, supplier, request)
      // Noted within the same transaction, so the purchase and the mark that it was entered are
      // kept or undone together.
      if (writeRequest) noteWriteRequest(writeRequest, { purchaseId, invoiceId, stamp })
      return { purchaseId, invoiceId }
    })
    .immediate()

  clearProductPages()
  quietly('Nota salva; avisos de estoque pendentes', refreshLowStockAlerts)
  quietly('Nota salva; sincronização pendente', () => scheduleOperationalSync('da entrada de compra no estoque'))
  return purchaseAnswer(purchaseId, invoiceId)!
}

function headerOf(request: PurchaseRequest, lines: readonly PurchaseLine[]) {
  const amount = (value: unknown) => roundCurrency(figureOf(value))
  // Serves as the total when none was typed: 3 at 10 and 2 at 5 make 40.
  const goods = lines.reduce((sum, { quantity, unitCost }) => sum + quantity * unitCost, 0)
  // A discount of all that the goods cost leaves nothing to pay, not their price.
  const total = amount(textOf(request.total) ? request.total : goods)
  if (!total) throw new Error('Informe o valor total da nota de entrada.')
  // A missing or zero subtotal takes the total, and a missing entry date takes the business date.
  // Installments are cut to a whole number of at least 1, so 2.9 becomes 2 and 0 becomes 1.
  return {
    invoice_number: invoiceText(request.invoiceNumber),
    invoice_series: invoiceText(request.invoiceSeries),
    access_key: newAccessKey(request.accessKey),
    issue_date: calendarDay(request.issueDate),
    entry_date: calendarDay(request.entryDate) || businessDate(),
    subtotal: amount(request.subtotal) || total,
    discount: amount(request.discount),
    freight: amount(request.freight),
    taxes: amount(request.taxes),
    total,
    installments: Math.max(1, Math.trunc(numberOf(request.installments))),
    first_due_date: calendarDay(request.firstDueDate),
    payment_terms: invoiceText(request.paymentTerms),
    xml_path: invoiceText(request.xmlPath),
    notes: invoiceText(request.notes),
  }
}

function newAccessKey(typed: unknown): string {
  const key = bareAccessKey(typed)
  // Invoices without a key are allowed, and returning here keeps their empty keys from counting as
  // duplicates of one another.
  if (!key) return ''
  if (!isAccessKey(key)) throw new Error('A chave de acesso deve conter 44 dígitos.')
  // Both tables are searched, because an incoming invoice may hold the key without a purchase that
  // does.
  const entered = statement(
    state.db,
    `SELECT 1 FROM purchases WHERE access_key = @key UNION ALL SELECT 1 FROM purchase_invoices WHERE access_key = @key`,
  ).get({ key })
  if (entered) throw new Error('Esta chave de acesso já foi lançada. A nota não foi duplicada.')
  return key
}

/** Among the incoming invoices, a purchase that was typed stands beside those that came as files. */
function storeInvoice(purchase: Purchase, supplier: SupplierRow | null, { model, issuerName }: PurchaseRequest) {
  // Key, dates and total come from the purchase row, not from the request. The issuer's name is
  // the linked supplier's, else the typed one, else a fixed text.
  const { supplier_id, access_key, issue_date, total, created_at, updated_at } = purchase
  return insertRow(state.db, purchaseInvoices, {
    supplier_id,
    purchase_id: purchase.id,
    access_key,
    model: invoiceText(model) || '55',
    number: purchase.invoice_number,
    series: purchase.invoice_series,
    issue_date,
    issuer_document: documentOf(supplier?.document),
    issuer_name: supplier?.name || invoiceText(issuerName) || 'Fornecedor não vinculado',
    total,
    status: 'manual',
    created_at,
    updated_at,
  })
}
