/*
 * Turns a checked delivery into lots, stock and suppliers. registerStockEntry calls receiveLine
 * for the lines, and a line that throws undoes those before it, including a supplier they created.
 * Pages, alerts, screens and synchronisation are refreshed only after the receipt exists.
 */
import { emitSyncedDataUpdated } from '../../changes/data-updated'
import { scheduleOperationalSync } from '../../changes/schedule'
import { products } from '../../database/schema/catalog'
import { suppliers } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { clearProductPages } from '../../sale/pos/page-cache'
import { refreshLowStockAlertsForProducts } from '../alerts/refresh'
import { type GoodsTarget, goodsTarget } from '../goods-target'
import { storeLot } from '../lots/receive'
import { balanceOf, unitOf } from './preview'
import { registerStockEntry } from './register'
import type { ReceivedStockLine, StockEntryLine, StockEntryReceipt } from './types'

/**
 * Sending the same requestId with the same entries again returns the first receipt, marked as
 * deduplicated.
 */
export type StockEntryRequest = { entries: readonly object[]; requestId?: string }

/** Receives a delivery as it was checked on the screen: all of it, or nothing when something has changed since. */
export function addStockEntry({ entries, requestId }: StockEntryRequest): StockEntryReceipt<ReceivedStockLine> {
  const receipt = registerStockEntry({ entries, requestId, receive: receiveLine })
  // A repeated request entered nothing new, so the refreshes below are not run again.
  if (receipt.deduplicated) return receipt
  const productIds = [...new Set(receipt.results.map(({ productId }) => productId))]
  clearProductPages()
  // From here on the delivery is already registered. Each follow-up is wrapped separately, so that
  // trouble in one need not hold back the next.
  quietly('Entrada registrada; avisos de estoque pendentes', () => refreshLowStockAlertsForProducts(productIds))
  quietly('Entrada registrada; atualização visual pendente', () =>
    emitSyncedDataUpdated({ source: 'stock-entry', scopes: ['products', 'stock'], productIds }),
  )
  quietly('Entrada registrada; sincronização pendente', () => scheduleOperationalSync('entrada de estoque em massa'))
  return receipt
}

function receiveLine(line: StockEntryLine): ReceivedStockLine {
  // The target is read again now, not taken from the preview, because the comparison needs the
  // current stock.
  const target = goodsTarget(line.productId, line.variantId)
  assertUnchanged(target, line)
  const { product, variant } = target
  // An id that was given wins over a name. A supplier created for one line is found by name on the
  // next, so two lines naming the same new supplier share one record.
  const supplierId = line.supplierId ?? supplierNamed(line.supplierName)
  const { lot, moved } = storeLot(target, { ...line, supplierId, source: 'bulk_stock_entry' })
  // A line without a supplier leaves the product's present one in place.
  if (supplierId) updateRow(state.db, products, product.id, { supplier_id: supplierId })
  return {
    id: lot.id,
    product_id: product.id,
    productId: product.id,
    variant_id: lot.variant_id,
    variantId: lot.variant_id,
    productName: variant ? `${product.name} • ${variant.name}` : product.name,
    variantName: variant?.name ?? '',
    unit: unitOf(target),
    lot_code: lot.lot_code,
    purchase_date: lot.purchase_date ?? '',
    expiration_date: lot.expiration_date ?? '',
    supplier_id: lot.supplier_id,
    quantity: line.quantity,
    cost: lot.cost,
    previousStock: moved.before,
    addedQuantity: line.quantity,
    newStock: moved.after,
  }
}

/** The tills go on selling while somebody checks a delivery. */
function assertUnchanged(target: GoodsTarget, { expectedStock, expectedUnit }: StockEntryLine): void {
  // Without an expected stock the unit is not compared either.
  if (expectedStock === undefined) return
  const sameUnit = !expectedUnit || expectedUnit === unitOf(target)
  // The tolerance is half of the sixth decimal: 2.3000001 still passes for 2.3, but 2.300001 is
  // refused. The unit is compared too, because an equal number in another unit is a different
  // quantity.
  if (sameUnit && Math.abs(balanceOf(target) - expectedStock) <= 0.0000005) return
  throw new Error(
    `${target.product.name}: o estoque mudou durante a conferência. Volte e confira as quantidades atuais. Nenhum item foi registrado.`,
  )
}

/** The supplier of that name, one who was archived too; else a new one. */
function supplierNamed(name: string): number | null {
  if (!name) return null
  const { db } = state
  // Where several suppliers share the name, the lowest id is taken, so repeated deliveries settle
  // on the same one.
  const known = statement<{ id: number }>(
    db,
    'SELECT id FROM suppliers WHERE trim(name) = ? COLLATE NOCASE ORDER BY id LIMIT 1',
  ).get(name)
  const stamp = now()
  const created = { name, note: 'Criado na entrada de estoque', created_at: stamp, updated_at: stamp }
  return known?.id ?? insertRow(db, suppliers, created)
}
