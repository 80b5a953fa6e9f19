import { idOf, isSet, textOf } from '../../../common/fields'
import { consumeKitComponents } from '../../catalog/kits'
import { moveStock } from '../../catalog/price-and-stock/stock'
import { stockAdjustments } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { Failure } from '../../frame/failure'
import { state } from '../../frame/state'
import { allocateProductBatches, restoreSaleItemBatches } from '../../stock/batches'
import { moveContents } from '../../stock/opened'
import type { SaleLine } from '../sale-line'
import { consumeRecipeComponents, restoreSaleItemRecipeUsage, saleItemUsesSharedParentStock } from './recipe-usage'

type Taking = { saleItemId: number; saleNumber: string; stamp: string; allowNegative: boolean }

/** Takes a line's goods from stock. The answer is the note by which they can be given back; empty when none is needed. */
export function takeStock(line: SaleLine, { saleItemId, saleNumber, stamp, ...taking }: Taking): string {
  const { product } = line
  // Whether there is enough for what is more, only the whole sale could say.
  const allowNegative = taking.allowNegative || line.handedOver > 0
  if (!product || line.product_type === 'service') return ''
  if (isSet(product.recipe_enabled)) {
    const taken = consumeRecipeComponents(product, line.quantity, saleItemId, stamp, allowNegative)
    return JSON.stringify({
      type: 'recipe',
      stockUnitMovements: true,
      comboStockAdjusted: taken.comboStockAdjusted,
      comboStockBefore: taken.comboStockBefore,
      comboStockAfter: taken.comboStockAfter,
      stockMode: taken.stockMode,
      allowNegative,
      components: taken.components.map(({ componentProductId, name, quantity, unit, cost }) => ({
        productId: componentProductId,
        name,
        quantity,
        unit,
        cost,
      })),
    })
  }
  if (line.autopartsKitComponents.length) {
    const kit = consumeKitComponents(state.db, {
      productId: product.id,
      components: line.autopartsKitComponents,
      saleItemId,
      quantity: line.quantity,
      stamp,
      allowNegative,
    })
    return JSON.stringify({
      type: 'autoparts_kit',
      stockUnitMovements: true,
      components: (kit?.components ?? []).map(part => ({
        productId: part.component_product_id,
        name: part.product_name,
        quantity: part.consumedQuantity,
        unit: part.unit,
        cost: part.cost,
      })),
    })
  }
  return takeOwnStock(line, { saleItemId, saleNumber, stamp, allowNegative })
}

function takeOwnStock(line: SaleLine, { saleItemId, saleNumber, stamp }: Taking): string {
  const { db } = state
  const { variant, fraction } = line
  const product = line.product!
  const quantity = line.stock_quantity
  const shared = fraction?.sharedVariantStock === true
  const left = moveStock(product.id, -quantity, { stamp, variantId: shared ? null : idOf(line.variant_id) })
  if (!left)
    throw new Failure(
      'SALE_STOCK_BLOCKED',
      `O produto ${product.name} não está disponível. Atualize o catálogo antes de vender.`,
    )
  insertRow(db, stockAdjustments, {
    product_id: product.id,
    variant_id: left.variantId ?? variant?.id ?? null,
    quantity: -quantity,
    previous_stock: left.before,
    new_stock: left.stock,
    // Whoever asks what a sale took finds it by these words, in the rows of years: they stay.
    reason: `Venda ${saleNumber}`,
    user_id: state.currentOperator?.id ?? null,
    created_at: stamp,
    // A sale sends its own movements; this row is for the product's history here.
    sync_eligible: 0,
    synced_at: stamp,
  })
  const own = shared ? null : (variant?.id ?? null)
  const allocations = product.lot_control ? allocateProductBatches(product.id, quantity, saleItemId, stamp, own) : []
  if (shared)
    return JSON.stringify({
      type: 'fraction_variant',
      sharedParentStock: true,
      stockMultiplier: fraction!.stockMultiplier,
      variantQuantity: line.quantity,
      stockQuantity: quantity,
      allocations,
    })
  return allocations.length ? JSON.stringify(allocations) : ''
}

type SoldItem = {
  id: number
  product_id: number | null
  variant_id: number | null
  quantity: number
  stock_quantity: number
  product_type_snapshot: string | null
  lot_summary: string | null
}

/**
 * Whether a sale took its goods from stock. One that was entered days later may have left it alone: the goods were counted
 * without them already.
 */
export const saleMovedStock = (saleId: number): boolean =>
  statement(
    state.db,
    `SELECT 1 FROM sales s WHERE s.id = ? AND (s.sale_origin <> 'retroactive_admin' OR EXISTS (
       SELECT 1 FROM sale_items i WHERE i.sale_id = s.id AND (
         EXISTS (SELECT 1 FROM sale_item_recipe_usage WHERE sale_item_id = i.id) OR
         EXISTS (SELECT 1 FROM stock_adjustments WHERE product_id = i.product_id
                   AND reason IN ('Venda retroativa ' || s.number, 'Venda ' || s.number)))))`,
  ).get(saleId) !== undefined

/** Whether a sale took a product, also where a correction has taken it off the receipt since: only this history tells then. */
export const hasTaken = (saleId: number, productId: number): boolean =>
  statement(
    state.db,
    `SELECT 1 FROM stock_adjustments WHERE product_id = ?
       AND reason = (SELECT 'Venda ' || number FROM sales WHERE id = ?)`,
  ).get(productId, saleId) !== undefined

/**
 * Gives back exactly what a sale took: goods, variants, components and lots. Runs inside a transaction, once per sale.
 * Answers whose stock it was.
 */
export function giveBackSaleStock(saleId: number, stamp: string): number[] {
  const { db } = state
  if (!saleMovedStock(saleId)) return []
  const items = statement<SoldItem>(
    db,
    `SELECT id, product_id, variant_id, quantity, stock_quantity, product_type_snapshot, lot_summary
     FROM sale_items WHERE sale_id = ? ORDER BY id`,
  ).all(saleId)
  for (const item of items) {
    if (restoreSaleItemRecipeUsage(item.id, stamp)) continue
    if (!item.product_id || isServiceItem(item)) continue
    const quantity = Math.max(0, item.stock_quantity || item.quantity)
    const variantId = saleItemUsesSharedParentStock(item) ? null : item.variant_id
    moveStock(item.product_id, quantity, { stamp, variantId })
    const taken = { productId: item.product_id, by: quantity, mover: 'sale', lineId: item.id } as const
    moveContents(taken, { reason: 'Estorno de venda', stamp })
    restoreSaleItemBatches(item.id, stamp)
  }
  return items.flatMap(item => item.product_id ?? [])
}

/** By what was sold, not by what the product has become since; older lines did not note it. */
function isServiceItem(item: SoldItem): boolean {
  const type =
    textOf(item.product_type_snapshot) ||
    statement<{ product_type: string }>(state.db, 'SELECT product_type FROM products WHERE id = ?').get(item.product_id)
      ?.product_type
  return type === 'service'
}
