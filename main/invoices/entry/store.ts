import { roundCurrency } from '../../../common/money'
import type {
  ImportedInvoice,
  InvoiceImportRequest,
  InvoiceImportSummary,
  InvoiceRemovalResult,
} from '../../../common/purchasing/import'
import type { IncomingInvoice } from '../../../common/purchasing/invoice'
import type { EarlierEntry } from '../../../common/purchasing/review'
import { normalizeProductConstraintError } from '../../catalog/conflicts'
import { productById } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { removeIncomingInvoiceForReplacement } from '../removal/remove'
import { type FinancialPlan, storeBills } from './bills'
import { EarlierLines } from './earlier-lines'
import { enterLine } from './enter-line'
import { type Entry, noCounts } from './entry'
import { photosOf, storeInvoice, storeProductLinks, storePurchase } from './records'
import type { SelectedLine } from './selection'
import { completeSupplier, createSupplier, type FoundSupplier } from './supplier'

/** An invoice that may enter, with everything that was decided about it. */
type CheckedInvoice = {
  invoice: IncomingInvoice
  xml: string
  filePath: string
  request: InvoiceImportRequest
  lines: readonly SelectedLine[]
  /** What it takes the place of. */
  earlier: EarlierEntry | null
  supplier: FoundSupplier
  plan: FinancialPlan
}

type StoredEntry = Omit<ImportedInvoice, 'ok' | 'invoice' | 'filePath' | 'fileName'> & { productIds: number[] }

/** Writes an invoice with all that follows from it, in one transaction and under one moment. */
export function storeEntry(checked: CheckedInvoice): StoredEntry {
  try {
    return state.db.transaction(() => store(checked, now())).immediate()
  } catch (error) {
    throw normalizeProductConstraintError(error)
  }
}

function store(checked: CheckedInvoice, stamp: string): StoredEntry {
  const { invoice, xml, filePath, request, lines, plan } = checked
  const earlierLines = new EarlierLines(checked.earlier && invoice)
  const photos = checked.earlier ? photosOf(checked.earlier.purchaseId, invoice.accessKey) : undefined
  const replaced = checked.earlier && takeBack(invoice, checked.earlier, stamp)

  const { isNew } = checked.supplier
  const supplier = isNew ? createSupplier(invoice, stamp) : checked.supplier.supplier
  if (supplier && !isNew && request.updateSupplier !== false) completeSupplier(supplier, invoice, stamp)
  const supplierId = supplier?.id ?? null
  const supplierCreated = isNew || Boolean(supplierId && replaced?.createdSupplierIds.includes(supplierId))
  const purchaseId = storePurchase(
    invoice,
    plan,
    request,
    { ...photos, supplier_id: supplierId, supplier_created: supplierCreated ? 1 : 0, xml_path: filePath },
    stamp,
  )

  const entry: Entry = {
    supplier,
    purchaseId,
    number: invoice.number || String(purchaseId),
    stamp,
    createProducts: request.createProducts !== false,
    updateStock: request.updateStock !== false,
    updateFiscalData: request.updateFiscalData !== false,
    earlier: earlierLines,
    createdBefore: new Set(replaced?.createdProductIds),
    created: new Map(),
    createdNames: new Map(),
    products: new Map(),
    adjustedInternalCodes: [],
    counts: { ...noCounts },
  }
  for (const line of lines) enterLine(line, entry)
  // What is left out this time came into the catalog with this invoice all the same, and goes with it.
  for (const productId of entry.createdBefore)
    if (!entry.products.has(productId) && !productById(productId)?.deleted_at) entry.products.set(productId, 'created')

  const person = supplier?.name || invoice.issuerName
  const bills = storeBills(plan, { purchaseId, supplierId, person, number: invoice.number, stamp, request })
  const { id, importCode } = storeInvoice(invoice, xml, { purchaseId, supplierId }, stamp)
  storeProductLinks(invoice, entry.products, { id, purchaseId }, stamp)

  const { adjustedInternalCodes, counts } = entry
  const applied: InvoiceImportSummary = {
    ...counts,
    internalInventoryCost: roundCurrency(counts.internalInventoryCost),
    adjustedInternalCodes,
    supplierId: supplierId ?? 0,
    supplierName: person,
    supplierCreated,
    items: lines.length,
    sourceItemCount: invoice.items.length,
    excludedItems: invoice.items.length - lines.length,
    unlinkedItems: lines.length - counts.linkedProducts,
    inactiveLinkedItems: inactiveItems(purchaseId),
    stockUpdated: counts.stockAppliedItems > 0,
    payablesCreated: plan.mode === 'payable' || plan.mode === 'paid',
    receivablesCreated: plan.mode === 'receivable',
    financialEntriesCreated: bills,
    financialMode: plan.mode,
    fiscalDataUpdated: entry.updateFiscalData,
    importCode,
    importedAt: stamp,
  }
  audit(state.currentOperator?.id, 'purchase.invoice_xml_imported', {
    purchaseId,
    accessKey: invoice.accessKey,
    ...applied,
  })
  const touched = [...entry.products.keys(), ...(replaced?.affectedProducts ?? []).map(product => product.id)]
  return {
    localId: id,
    purchaseId,
    importCode,
    importedAt: stamp,
    applied,
    ...(adjustedInternalCodes.length && { adjustedInternalCodes }),
    ...(replaced && { replacement: replaced, updatedExisting: true }),
    productIds: [...new Set(touched)],
  }
}

/** Correcting an entry is taking it back and entering it again: stock and bills are as if it had come so at once. */
const takeBack = ({ accessKey }: IncomingInvoice, earlier: EarlierEntry, stamp: string): InvoiceRemovalResult =>
  removeIncomingInvoiceForReplacement(
    {
      ...(earlier.hasInvoice && { invoiceId: earlier.id }),
      purchaseId: earlier.purchaseId ?? 0,
      accessKey,
      reason: 'Reimportação segura da entrada por XML',
    },
    stamp,
  )

const inactiveItems = (purchaseId: number): number =>
  statement<{ count: number }>(
    state.db,
    `SELECT count(*) AS count FROM purchase_items i JOIN products ON products.id = i.product_id
     WHERE i.purchase_id = ? AND products.active = 0`,
  ).get(purchaseId)!.count
