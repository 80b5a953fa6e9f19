/*
 * Takes an entered purchase invoice back and reports what went with it. `storedEntry` supplies the
 * invoices and purchases, and the ids of what they created are collected while those rows still
 * exist. Payment is checked before the first write; then goods, bills, supplier effects and the
 * rows themselves are undone, and archiving comes last. The helpers at the end read bills and
 * delete by a list of ids, both on the database open in `state`.
 */
import { storedList } from '../../../common/json'
import { roundTo } from '../../../common/pricing/rounding'
import type { InvoiceRemovalResult, StoredPhotoPage } from '../../../common/purchasing/import'
import { isPaid, paidRefusal } from '../../../common/purchasing/paid'
import { statement } from '../../database/statements'
import { purgeLedgerEntries } from '../../finance/purge/purge'
import { state } from '../../frame/state'
import { restoreSupplierEffects } from '../../stock/suppliers/effects'
import { archiveCreatedProducts, createdProductIds } from './created-products'
import { archiveUnusedSuppliers, createdSupplierIds } from './created-suppliers'
import { balancesOf, receivedGoods, takeGoodsBack } from './goods'
import { type EntryNamed, type Purchase, storedEntry } from './records'

type InvoiceRemoval = EntryNamed & {
  /** Begins the text of each movement. */
  reason?: string
  /** For good: paid bills leave the ledger, and what only this invoice created leaves the catalog. */
  archiveCreatedProducts?: boolean
}

/** Takes an entered invoice back as a whole. Runs inside the caller's transaction, and refuses before it writes. */
export function removeIncomingInvoiceForReplacement(removal: InvoiceRemoval, stamp: string): InvoiceRemovalResult {
  const { reason = 'Atualização da entrada por XML', archiveCreatedProducts: forGood = false } = removal
  const { invoices, purchases } = storedEntry(removal)
  const invoiceIds = invoices.map(({ id }) => id)
  // Collected before the deletes below. Both lists are returned even when `forGood` is false and
  // nothing gets archived.
  const created = { products: createdProductIds(invoiceIds), suppliers: createdSupplierIds(purchases) }
  // A paid bill on one purchase throws out of this loop, so no goods have moved for the others
  // either. With `forGood` the check is skipped.
  const goods = purchases.flatMap(purchase => {
    if (!forGood) assertUnpaid(purchase)
    return receivedGoods(purchase)
  })

  const moved = takeGoodsBack(goods, reason, stamp)
  // The rows are kept, not just their ids: the result still counts them, and the paid ones among
  // them, after the ledger has been purged.
  const bills = purchases.flatMap(billsOf)
  if (bills.length) purgeLedgerEntries(bills.map(({ id }) => id))
  const purchaseIds = purchases.map(({ id }) => id)
  deleteOf('purchase_items', 'purchase_id', purchaseIds)
  const removedSupplierLinks = restoreSupplierEffects(purchases, stamp)
  // The second delete meets only links that the first one left, so a link carrying both ids is
  // counted once.
  const removedProductLinks =
    deleteOf('purchase_invoice_product_links', 'purchase_invoice_id', invoiceIds) +
    deleteOf('purchase_invoice_product_links', 'purchase_id', purchaseIds)
  deleteOf('purchase_invoices', 'id', invoiceIds)
  deleteOf('purchase_invoices', 'purchase_id', purchaseIds)
  deleteOf('purchases', 'id', purchaseIds)
  const archived = forGood
    ? archiveCreatedProducts(created.products, stamp)
    : { archivedCreatedProducts: [], preservedCreatedProducts: [] }
  const archivedSuppliers = forGood ? archiveUnusedSuppliers(created.suppliers, stamp) : []

  // Two invoices with one purchase give (2 - 1) + 0 = 1 duplicate. Without a purchase,
  // `staleInvoice` is true and the purchase id falls back to the one asked for, or 0.
  return {
    invoiceId: invoiceIds[0] ?? removal.invoiceId ?? 0,
    purchaseId: purchaseIds[0] ?? removal.purchaseId ?? 0,
    reversedItems: goods.length,
    reversedUnits: roundTo(
      goods.reduce((sum, { quantity }) => sum + quantity, 0),
      6,
    ),
    removedPayables: bills.length,
    removedProductLinks,
    createdProductIds: created.products,
    ...archived,
    ...balancesOf(moved),
    staleInvoice: !purchases.length,
    duplicateRecordsRemoved: Math.max(0, invoices.length - 1) + Math.max(0, purchases.length - 1),
    archivedSuppliers,
    createdSupplierIds: created.suppliers,
    removedSupplierLinks,
    archivedPaidAccounts: bills.filter(isPaid).length,
    photoAttachments: purchases.flatMap(({ photo_pages_json }) => storedList<StoredPhotoPage>(photo_pages_json)),
  }
}

type Bill = { id: number; status: string; paid_amount: number }

const billsOf = ({ id }: Purchase): Bill[] =>
  statement<Bill>(state.db, 'SELECT id, status, paid_amount FROM accounts WHERE purchase_id = ? ORDER BY id').all(id)

function assertUnpaid(purchase: Purchase): void {
  if (billsOf(purchase).some(isPaid)) throw new Error(paidRefusal)
}

/**
 * The ids travel as one JSON parameter, so an empty list matches no row and gives 0. Table and
 * column go into the SQL text as they are and must stay fixed names from the code.
 */
const deleteOf = (table: string, column: string, ids: readonly number[]): number =>
  statement(state.db, `DELETE FROM ${table} WHERE ${column} IN (SELECT value FROM json_each(?))`).run(
    JSON.stringify(ids),
  ).changes
