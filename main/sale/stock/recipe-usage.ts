import { type Fields, idOf, isSet, numberOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { consumeRecipeComponentBalance, restoreRecipeComponentBalance } from '../../../common/pricing/package'
import {
  normalizeRecipeItems,
  type RecipeOptions,
  type RecipeSnapshot,
  recipeSnapshot,
} from '../../../common/pricing/recipe'
import { decimals } from '../../../common/pricing/rounding'
import { moveStock } from '../../catalog/price-and-stock/stock'
import { productById, productsByIds } from '../../catalog/product-rows'
import { saleItemRecipeUsage } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'

export type ConsumedRecipe = RecipeSnapshot & {
  comboStockAdjusted: boolean
  comboStockBefore: number
  comboStockAfter: number
}

/**
 * What combos that were sold, promised or served are made of. A component that has left the catalog since then leaves the
 * shelf all the same; whether a combo can still be picked is `recipeSnapshotForProduct`'s to say.
 */
export function recipeAsSold(combo: Fields, quantity: number, options: RecipeOptions = {}): RecipeSnapshot {
  const parts = productsByIds(normalizeRecipeItems(combo.recipe_items_json).map(item => item.componentProductId))
  const stillSold = (id: number) => {
    const product = parts.get(id)
    return product && { ...product, active: 1, deleted_at: '' }
  }
  return recipeSnapshot(combo, quantity, stillSold, options)
}

/** Takes a sold combo's components from stock and notes each on the sold line. Runs inside the sale's transaction. */
export function consumeRecipeComponents(
  combo: Fields,
  quantity: number,
  saleItemId: number,
  stamp: string,
  allowNegative: boolean,
): ConsumedRecipe {
  const { db } = state
  const comboId = idOf(combo.id)
  const snapshot = recipeAsSold(combo, quantity, { allowNegative })
  for (const part of snapshot.components) {
    const product = productById(part.componentProductId)!
    if (!allowNegative && part.availableBase + 0.000001 < part.requiredBase)
      throw new Error(
        `Estoque insuficiente de ${part.name}. O Host bloqueou vendas com estoque negativo; ajuste o saldo ou altere a regra geral da loja.`,
      )
    const balance = consumeRecipeComponentBalance(product, part.requiredBase)
    moveStock(product.id, -balance.stockQuantity, { stamp, inUse: balance.stockInUseAfter })
    insertRow(db, saleItemRecipeUsage, {
      sale_item_id: saleItemId,
      combo_product_id: comboId,
      component_product_id: part.componentProductId,
      component_name: part.name,
      quantity_base: part.requiredBase,
      base_unit: part.baseUnit,
      package_quantity_base: balance.packageInfo.capacityBase,
      package_cost: part.packageCost,
      cost_amount: (part.packageCost * part.requiredBase) / balance.packageInfo.capacityBase,
      created_at: stamp,
    })
  }

  const comboStockBefore = numberOf(productById(comboId)?.stock)
  const comboStockAdjusted = snapshot.stockMode === 'manual'
  const comboStockAfter = comboStockAdjusted ? decimals(comboStockBefore - quantity, 9) : comboStockBefore
  if (comboStockAdjusted) {
    if (!allowNegative && comboStockAfter < -0.000001)
      throw new Error(`Saldo manual insuficiente para ${String(combo.name)}.`)
    moveStock(comboId, -quantity, { stamp })
  }
  return { ...snapshot, comboStockAdjusted, comboStockBefore, comboStockAfter }
}

type Usage = RowOf<typeof saleItemRecipeUsage>
type SoldLine = { quantity: number; lot_summary: string | null; product_id: number | null }

/** Gives a sold line's components back. False when the line was no combo and no kit. */
export function restoreSaleItemRecipeUsage(saleItemId: number, stamp: string): boolean {
  const { db } = state
  const usages = statement<Usage>(db, 'SELECT * FROM sale_item_recipe_usage WHERE sale_item_id = ? ORDER BY id').all(
    saleItemId,
  )
  if (!usages.length) return false
  const line = statement<SoldLine>(db, 'SELECT quantity, lot_summary, product_id FROM sale_items WHERE id = ?').get(
    saleItemId,
  )
  const taken = lotSummary(line?.lot_summary)

  for (const usage of usages) {
    const product = productById(usage.component_product_id)
    if (!product) continue
    // A kit takes whole stock units; only recipes open packages.
    const back =
      taken.type === 'autoparts_kit'
        ? { stockAfter: decimals(product.stock + usage.quantity_base, 9), stockInUseAfter: product.stock_in_use }
        : restoreRecipeComponentBalance(product, usage.quantity_base, usage.package_quantity_base)
    moveStock(product.id, back.stockAfter - product.stock, { stamp, inUse: back.stockInUseAfter })
  }
  if (taken.comboStockAdjusted && line?.product_id) moveStock(line.product_id, line.quantity, { stamp })
  statement(db, 'DELETE FROM sale_item_recipe_usage WHERE sale_item_id = ?').run(saleItemId)
  return true
}

/** How a sold line took its stock, as it was noted on the line. */
const lotSummary = (text: unknown): Fields => storedRecord(text)

/** A portion of its product's one stock, which has no stock of its own to give back. */
export function saleItemUsesSharedParentStock(item: Fields): boolean {
  const noted = lotSummary(item.lot_summary)
  return (
    isSet(item.shared_fraction_stock) ||
    noted.sharedParentStock === true ||
    isSet(noted.shared_parent_stock) ||
    noted.type === 'fraction_variant'
  )
}
