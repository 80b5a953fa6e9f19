import { idOf } from '../../../common/fields'
import { afterCatalogChange } from '../../catalog/after-change'
import { scheduleOperationalSync } from '../../changes/schedule'
import { purchaseInvoices, type purchaseItems, purchases } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { linkSupplier } from '../../stock/suppliers/links'
import { purchaseById, storedInvoice } from '../archive/find'

/**
 * Says who sent the invoice; its products come from him from now on. Without a supplier, only the invoice forgets whom it
 * named. Bills keep theirs.
 */
export function linkInvoiceSupplier(request: { id?: unknown; supplierId?: unknown }) {
  const invoice = storedInvoice(request.id)
  const { db } = state
  const supplierId = idOf(request.supplierId) || null
  if (
    supplierId &&
    !statement(db, "SELECT 1 FROM suppliers WHERE id = ? AND COALESCE(deleted_at, '') = ''").get(supplierId)
  )
    throw new Error('Fornecedor não encontrado.')

  const productIds = db
    .transaction(() => {
      const stamp = now()
      updateRow(db, purchaseInvoices, invoice.id, { supplier_id: supplierId, updated_at: stamp })
      const purchase = purchaseById(invoice.purchase_id)
      const isAnother = purchase && purchase.supplier_id !== supplierId
      // Whoever is named now was there before: he stays when the invoice goes.
      if (isAnother) updateRow(db, purchases, purchase.id, { supplier_id: supplierId, supplier_created: 0 })
      const products = purchase && supplierId ? linkProducts(purchase.id, supplierId, stamp) : []
      audit(state.currentOperator?.id, 'purchase.invoice_supplier_linked', {
        invoiceId: invoice.id,
        purchaseId: purchase?.id ?? null,
        supplierId,
        updatedProducts: products.length,
      })
      return products
    })
    .immediate()

  const reason = 'do fornecedor da nota recebida'
  if (productIds.length) afterCatalogChange({ ids: productIds, reason, source: 'purchase-supplier-linked' })
  else scheduleOperationalSync(reason)
  return { ok: true as const, updatedProducts: productIds.length }
}

type Item = Pick<RowOf<typeof purchaseItems>, 'unit_cost' | 'supplier_product_code'> & { product_id: number }

function linkProducts(purchaseId: number, supplierId: number, stamp: string): number[] {
  const items = statement<Item>(
    state.db,
    `SELECT product_id, unit_cost, supplier_product_code FROM purchase_items
     WHERE purchase_id = ? AND product_id IN (SELECT id FROM products) ORDER BY id`,
  ).all(purchaseId)
  for (const { product_id: productId, unit_cost: unitCost, supplier_product_code: supplierCode } of items)
    linkSupplier({
      purchaseId,
      productId,
      supplierId,
      unitCost,
      supplierCode,
      note: 'Fornecedor atualizado pela nota de entrada',
      stamp,
    })
  return [...new Set(items.map(({ product_id }) => product_id))]
}
