/*
 * Turns a delivery into a lot, a stock movement and, where a cost was named, a new cost price.
 * lotReceive is the entrance: it opens the transaction, finds the product or size, rounds the
 * quantity and hands over to storeLot. storeLot expects a checked target and a quantity above
 * zero, and relies on the surrounding transaction to undo everything if a later step throws.
 */
import { parseDateOnly } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import { soundAmount } from '../../../common/money'
import { setPrices } from '../../catalog/price-and-stock/prices'
import { soldInSizes, updateSize } from '../../catalog/price-and-stock/sizes'
import { scheduleOperationalSync } from '../../changes/schedule'
import { products } from '../../database/schema/catalog'
import { productBatches } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { businessDate, now } from '../../frame/clock'
import { state } from '../../frame/state'
import { roundStockQuantity } from '../alerts/recommendation'
import { type GoodsTarget, goodsTarget } from '../goods-target'
import { type GoodsMoved, moveGoods } from '../movement'

type Batch = RowOf<typeof productBatches>

export type ArrivedGoods = {
  quantity: number
  /** 0 where nobody named one: the goods cost what they cost before. */
  unitCost?: number
  supplierId?: number | null
  lotCode?: string
  purchaseDate?: string
  expirationDate?: string
  notes?: string
  source?: 'manual' | 'purchase_list' | 'bulk_stock_entry'
}

/**
 * Puts goods into the stock as a lot of their own. Its moment is that of the movement: reports find one by the other. Runs
 * inside the caller's transaction.
 */
export function storeLot({ product, variant }: GoodsTarget, arrived: ArrivedGoods): { lot: Batch; moved: GoodsMoved } {
  const { db } = state
  // Read once and handed to the lot and the movement. A second call of now() could give another
  // moment, and the two would no longer be found by each other.
  const stamp = now()
  const { quantity, unitCost = 0 } = arrived
  // Without a code the lot is named after the current milliseconds.
  const lot_code = textOf(arrived.lotCode) || `L${Date.now()}`
  const expiration_date = parseDateOnly(arrived.expirationDate)
  // A supplier named in the delivery must exist, or the entry fails; the product's usual one is
  // dropped quietly if it is gone. The cost takes the first that is not 0: with none named, a size
  // at 0 and a product at 4, the lot costs 4.
  const id = insertRow(db, productBatches, {
    product_id: product.id,
    variant_id: variant?.id ?? null,
    supplier_id: knownSupplier(arrived.supplierId) ?? usualSupplier(product.supplier_id),
    lot_code,
    purchase_date: parseDateOnly(arrived.purchaseDate) || businessDate(),
    expiration_date,
    quantity,
    available_quantity: quantity,
    cost: unitCost || variant?.cost || product.cost,
    notes: textOf(arrived.notes),
    source: arrived.source ?? 'manual',
    created_at: stamp,
    updated_at: stamp,
  })
  // The product takes over the date of the latest dated delivery, even if an older lot expires
  // sooner. A size leaves it alone, since the product's date would then speak for all sizes.
  if (!variant && expiration_date) updateRow(db, products, product.id, { expiration_date })
  // Only a cost that was named changes the catalog. The fallback used for the lot came from there
  // already.
  if (unitCost > 0) {
    if (variant) updateSize(variant, { cost: unitCost }, stamp)
    else setPrices([product.id], { cost: unitCost })
  }
  const moved = moveGoods(product.id, quantity, {
    variantId: variant?.id,
    reason: `Entrada lote ${lot_code}${variant ? ` • ${variant.name}` : ''}`,
    stamp,
  })!
  // The result is not used; the call is here to refuse. The new balance is known only after the
  // movement, and a throw now takes lot, cost and movement back with the transaction.
  soundAmount(moved.after)
  return { lot: statement<Batch>(db, 'SELECT * FROM product_batches WHERE id = ?').get(id)!, moved }
}

const supplierExists = (id: number): boolean =>
  statement(state.db, 'SELECT 1 FROM suppliers WHERE id = ?').get(id) !== undefined

/**
 * No id means no supplier, which is allowed. An id that leads nowhere throws, so that a stale
 * selection is not stored as if none had been made.
 */
export function knownSupplier(id: number | null | undefined): number | null {
  if (!id) return null
  if (!supplierExists(id)) throw new Error('Fornecedor não encontrado. Atualize a seleção.')
  return id
}

const usualSupplier = (id: number | null): number | null => (id && supplierExists(id) ? id : null)

export type LotReceipt = Omit<ArrivedGoods, 'quantity'> & {
  productId: number
  variantId?: number | null
  quantity: unknown
}

/** The new lot. For a size it also says how many of it there were and are. */
export type ReceivedLot = Batch & {
  variantName?: string
  previousStock?: number
  newStock?: number
}

/** Puts goods into the stock as a lot of their own, with cost, expiry and movement. */
export function lotReceive(receipt: LotReceipt): ReceivedLot {
  // Inside registerStockEntry this nests as a savepoint of the entry's transaction; called alone,
  // it is a transaction of its own.
  const received = state.db.transaction((): ReceivedLot => {
    // Asked before goodsTarget, which words its refusal of a missing size differently, so that the
    // operator is told where sizes are received.
    if (!receipt.variantId && soldInSizes(receipt.productId))
      throw new Error('Escolha o tamanho/cor em Produtos → Entrada de estoque para receber esta peça.')
    const target = goodsTarget(receipt.productId, receipt.variantId)
    const quantity = roundStockQuantity(receipt.quantity)
    // Checked after rounding, because a tiny amount such as 0.0004 is above zero before it and
    // nothing afterwards.
    if (quantity <= 0) throw new Error('Informe a quantidade recebida.')
    // The rounded quantity has to follow the spread, or the raw one from the receipt would win.
    const { lot, moved } = storeLot(target, { ...receipt, quantity: soundAmount(quantity) })
    if (!target.variant) return lot
    return { ...lot, variantName: target.variant.name, previousStock: moved.before, newStock: moved.after }
  })()
  // Reached only when the receipt went through; one that throws schedules nothing.
  scheduleOperationalSync(received.variant_id ? 'da entrada de estoque por variação' : 'da entrada de lote no estoque')
  return received
}
