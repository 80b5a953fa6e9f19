import { idOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import type { InvoiceStockEdit, InvoiceStockResult } from '../../../../common/purchasing/stock'
import { afterCatalogChange } from '../../../catalog/after-change'
import { productById } from '../../../catalog/product-rows'
import { purchaseItems } from '../../../database/schema/stock'
import { statement } from '../../../database/statements'
import { updateRow } from '../../../database/write-row'
import { audit } from '../../../frame/audit'
import { state } from '../../../frame/state'
import { purchaseById } from '../../archive/find'
import { incomingInvoiceAppliedQuantity } from '../../removal/applied-quantity'
import { moveInvoiceTotals } from '../totals'
import { applyInvoiceStock, type InvoiceStockRequest } from './apply'
import { lineColumns, takeAway } from './line'
import { runOf } from './run'
import { type Item, typedLine } from './typed'

type InvoiceItemRequest = InvoiceStockEdit &
  Omit<InvoiceStockRequest, 'id' | 'items'> & {
    variant_id?: number | null
    /** Asks for the rules of the whole invoice, with a preview. Otherwise the line is corrected at once. */
    reconcile458?: boolean
  }

/** What a line that was corrected at once has done. */
type InvoiceItemResult = {
  ok: true
  stockBefore: number | null
  stockAfter: number | null
  applied: number
  subtotal: number
  total: number
}

/** Corrects one line of an invoice: its goods, their number and cost, and where they are. */
export function updateInvoiceItem(request: InvoiceItemRequest): InvoiceStockResult | InvoiceItemResult {
  const { productId, description, quantity, unitCost, updateStock, ...how } = request
  const itemId = idOf(request.itemId)
  const { db } = state
  const item = statement<Item>(db, 'SELECT * FROM purchase_items WHERE id = ?').get(itemId)
  const invoice = statement<{ id: number }>(
    db,
    'SELECT id FROM purchase_invoices WHERE purchase_id = ? ORDER BY id DESC LIMIT 1',
  ).get(item?.purchase_id)
  if (!item || !invoice) throw new Error('Item da nota não encontrado.')

  const variantId = request.variantId ?? request.variant_id ?? null
  const edit = { itemId, productId, variantId, description, quantity, unitCost, updateStock } as InvoiceStockEdit
  const { reconcile458, negativeMode, preview, planHash } = how
  if (reconcile458) return applyInvoiceStock({ id: invoice.id, items: [edit], negativeMode, preview, planHash }, itemId)
  // Nothing said about the product is not the same as none.
  if (productId !== undefined && !idOf(productId)) return unlink(item, edit, invoice.id)
  const { rows } = applyInvoiceStock({ id: invoice.id, items: [edit] }, itemId)
  const { before, finalStock, quantity: applied } = rows[0]!
  const { subtotal, total } = purchaseById(item.purchase_id)!
  return { ok: true, stockBefore: before, stockAfter: finalStock, applied, subtotal, total }
}

/** Takes a line's goods out of the stock again, and the line names no product any more. */
function unlink(item: Item, edit: InvoiceStockEdit, invoiceId: number): InvoiceItemResult {
  const { db } = state
  const totals = db
    .transaction(() => {
      const run = runOf(invoiceId)
      const { purchase, stamp } = run
      const line = typedLine(item, { ...edit, updateStock: false })
      const recorded = incomingInvoiceAppliedQuantity(item)
      const old = productById(item.product_id ?? 0)
      if (recorded && !old)
        throw new Error(
          `Este item movimentou ${recorded} unidade(s), mas o produto anterior não existe mais. Restaure o vínculo antes de corrigir a nota.`,
        )
      if (recorded && old) takeAway(old, recorded, item, line, run)
      const costs = roundCurrency(line.quantity * line.unitCost) - roundCurrency(item.quantity * item.unit_cost)
      updateRow(db, purchaseItems, item.id, {
        ...lineColumns(item, line, costs),
        product_id: null,
        variant_id: null,
        update_stock: 0,
        stock_applied_quantity: 0,
        stock_before: null,
        stock_after: null,
        link_updated_at: stamp,
      })
      audit(state.currentOperator?.id, 'purchase.invoice_item_relinked', {
        itemId: item.id,
        fromProductId: item.product_id,
        toProductId: null,
        fromVariantId: item.variant_id,
        toVariantId: null,
        reversedQuantity: recorded,
        appliedQuantity: 0,
        stockBefore: null,
        stockAfter: null,
      })
      return costs ? moveInvoiceTotals(purchase.id, { items: costs }, stamp) : purchase
    })
    .immediate()
  afterCatalogChange({
    ids: item.product_id ? [item.product_id] : [],
    reason: 'da correção do vínculo e estoque da nota de entrada',
    source: 'purchase-stock',
    scopes: ['products', 'stock'],
  })
  const { subtotal, total } = totals
  return { ok: true, stockBefore: null, stockAfter: null, applied: 0, subtotal, total }
}
