/*
 * Works out what a combo's components cost and allow, moves their stock when the combo is sold or
 * its sale is undone, and settles a combo's product fields before saving. Selling and saving share
 * one calculation, `recipeSnapshotForProduct`. A sale writes new balances and one
 * `sale_item_recipe_usage` row per component; giving back works from those rows, not from the
 * combo's present recipe, and then deletes them. The line's `lot_summary` tells the way back
 * whether the combo's own counter moved too. Both directions write in several steps through
 * `state.db`, so a failure halfway needs the caller's transaction to undo the earlier steps.
 */
import { marginOnCost } from '../../common/pricing/extra-costs'
import { decimals, type Fields, idOf, isSet, numberOf, positive } from '../../common/pricing/fields'
import {
  consumeRecipeComponentBalance,
  productPackageInfo,
  restoreRecipeComponentBalance,
} from '../../common/pricing/package'
import {
  normalizeRecipeItems,
  type RecipeOptions,
  type RecipeSnapshot,
  recipeSnapshot,
} from '../../common/pricing/recipe'
import type { Db } from '../database/connection'
import { saleItemRecipeUsage } from '../database/schema/sales'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { forSale, insertRow, productById, productsByIds } from './rows'

export { normalizeRecipeItems }

/** What a number of combos needs, costs and finds in stock right now. */
export function recipeSnapshotForProduct(combo: Fields, quantity = 1, options: RecipeOptions = {}): RecipeSnapshot {
  // Components are loaded together up front, and the snapshot looks them up by id; one that was
  // not found reaches it as undefined.
  const parts = productsByIds(normalizeRecipeItems(combo.recipe_items_json).map(item => item.componentProductId))
  return recipeSnapshot(combo, quantity, id => parts.get(id), options)
}

/**
 * One remembered answer, valid for one open database at one `data_revision`. A product change that
 * leaves the revision alone does not show up here.
 */
let usedComponents: { db: Db; revision: string; ids: Set<number> } | null = null

/** The products that some active combo is made of; their opened packages are shown on the screens. */
export function activeRecipeComponentIds(): Set<number> {
  const { db } = state
  const revision = getSetting('data_revision')
  // The remembered set itself is handed out, so a caller that changed it would change the answer
  // for the next one.
  if (usedComponents?.db === db && usedComponents.revision === revision) return usedComponents.ids
  const combos = statement<{ recipe_items_json: string }>(
    db,
    `SELECT recipe_items_json FROM products WHERE recipe_enabled = 1 AND ${forSale}`,
  ).all()
  const ids = new Set(combos.flatMap(combo => componentIds(combo.recipe_items_json)))
  usedComponents = { db, revision, ids }
  return ids
}

function componentIds(items: unknown): number[] {
  try {
    return normalizeRecipeItems(items).map(item => item.componentProductId)
  } catch {
    // A combo whose components are still on their way must not hide those of the others.
    return []
  }
}

/**
 * Without an adjustment `comboStockBefore` and `comboStockAfter` are equal, because an automatic
 * combo's stored stock is not touched by its sale.
 */
export type ConsumedRecipe = RecipeSnapshot & {
  comboStockAdjusted: boolean
  comboStockBefore: number
  comboStockAfter: number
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
  const snapshot = recipeSnapshotForProduct(combo, quantity, { allowNegative })
  // The availability in the snapshot dates from before the first component moved, while the
  // balance below starts from a row read afresh in each round.
  for (const part of snapshot.components) {
    const product = productById(part.componentProductId)!
    // The small tolerance absorbs floating-point noise: 0.1 + 0.2 needs slightly more than an
    // available 0.3 and still passes. A refusal here may come after earlier components were
    // already written.
    if (!allowNegative && part.availableBase + 0.000001 < part.requiredBase)
      throw new Error(
        `Estoque insuficiente de ${part.name}. O Host bloqueou vendas com estoque negativo; ajuste o saldo ou altere a regra geral da loja.`,
      )
    const balance = consumeRecipeComponentBalance(product, part.requiredBase)
    statement(db, 'UPDATE products SET stock = ?, stock_in_use = ?, updated_at = ? WHERE id = ?').run(
      balance.stockAfter,
      balance.stockInUseAfter,
      stamp,
      part.componentProductId,
    )
    // Capacity and package cost are kept as they are at the sale, so that a later change of the
    // product's package does not alter what is given back. With a package of 1000 that costs 12,
    // using 250 is noted as a cost of 3.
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
  // A manual combo has a counter of its own that goes down besides its components: 5 in stock and
  // 2 sold leave 3.
  const comboStockAdjusted = snapshot.stockMode === 'manual'
  const comboStockAfter = comboStockAdjusted ? decimals(comboStockBefore - quantity, 9) : comboStockBefore
  if (comboStockAdjusted) {
    if (!allowNegative && comboStockAfter < -0.000001)
      throw new Error(`Saldo manual insuficiente para ${String(combo.name)}.`)
    statement(db, 'UPDATE products SET stock = ?, updated_at = ? WHERE id = ?').run(comboStockAfter, stamp, comboId)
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
  // A second call for the same line ends here, since the first one deleted the rows; nothing is
  // given back twice.
  if (!usages.length) return false
  const line = statement<SoldLine>(db, 'SELECT quantity, lot_summary, product_id FROM sale_items WHERE id = ?').get(
    saleItemId,
  )
  const taken = lotSummary(line?.lot_summary)

  for (const usage of usages) {
    const product = productById(usage.component_product_id)
    // A component whose row cannot be found is skipped, and its usage row still goes with the
    // others below.
    if (!product) continue
    // A kit takes whole stock units; only recipes open packages.
    const back =
      taken.type === 'autoparts_kit'
        ? { stockAfter: decimals(product.stock + usage.quantity_base, 9), stockInUseAfter: product.stock_in_use }
        : restoreRecipeComponentBalance(product, usage.quantity_base, usage.package_quantity_base)
    statement(db, 'UPDATE products SET stock = ?, stock_in_use = ?, updated_at = ? WHERE id = ?').run(
      back.stockAfter,
      back.stockInUseAfter,
      stamp,
      product.id,
    )
  }
  // Mirrors the manual counter of the sale. It relies on `comboStockAdjusted` having been noted in
  // the line's `lot_summary`; without that mark only the components return.
  if (taken.comboStockAdjusted && line)
    statement(db, 'UPDATE products SET stock = ROUND(stock + ?, 9), updated_at = ? WHERE id = ?').run(
      line.quantity,
      stamp,
      line.product_id,
    )
  statement(db, 'DELETE FROM sale_item_recipe_usage WHERE sale_item_id = ?').run(saleItemId)
  return true
}

/** How a sold line took its stock, as it was noted on the line. */
export function lotSummary(text: unknown): Fields {
  try {
    const noted = JSON.parse(String(text || '{}'))
    // Null, an empty text, broken JSON, arrays and plain values all end as an empty record, so
    // callers can read fields without checking first.
    return noted && typeof noted === 'object' && !Array.isArray(noted) ? noted : {}
  } catch {
    return {}
  }
}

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

/** What a product's recipe settles about its other fields, before the product is stored. Changes the record. */
export function normalizeProductRecipeForSave<P extends Record<string, unknown>>(product: P, id = idOf(product.id)): P {
  // The same object under a looser type: what is assigned to `product` below is read back through
  // `record`.
  const record: Record<string, unknown> = product
  if (!isSet(record.recipe_enabled)) {
    const info = productPackageInfo(record)
    const inUse = positive(record.stock_in_use)
    // A product that is no combo loses its recipe fields. Its opened amount is cut to less than
    // one package, so 2300 in use with a capacity of 1000 becomes 300, and it is 0 when there is
    // no stock. The lower bound keeps the remainder from dividing by zero.
    return Object.assign(product, {
      recipe_enabled: 0,
      recipe_items_json: '[]',
      recipe_cost: 0,
      recipe_stock_mode: 'auto',
      recipe_allow_negative: 0,
      stock_in_use: numberOf(record.stock) ? decimals(inUse % Math.max(0.000001, info.inUseCapacityBase), 6) : 0,
    })
  }
  const items = normalizeRecipeItems(record.recipe_items_json)
  // Has to come before the snapshot, which reads the cleaned items and the plain one-unit package
  // from the same record.
  Object.assign(product, {
    recipe_items_json: JSON.stringify(items),
    product_type: 'product',
    fiscal_item_type: 'goods',
    unit: 'UN',
    package_unit: 'UN',
    package_quantity: 1,
    stock_in_use: 0,
  })
  const recipe = recipeSnapshotForProduct({ ...record, id })
  // A shortage that gives -2 buildable combos is stored as 0 unless the recipe allows negative
  // stock.
  const buildable = recipe.allowNegative ? recipe.maxBuildable : Math.max(0, recipe.maxBuildable)
  // Margin and manual stock are worked out from the record before the assignment, so
  // `marginOnCost` still sees the old cost beside the new one.
  return Object.assign(product, {
    recipe_cost: recipe.unitCost,
    cost: recipe.unitCost,
    margin_percent: marginOnCost(record, recipe.unitCost),
    stock: recipe.stockMode === 'manual' ? numberOf(record.stock) : buildable,
    storefront_combo_items_json: JSON.stringify(recipe.components.map(comboItem)),
  })
}

/** A component as the online store lists it. */
export const comboItem = ({ componentProductId, name, quantity, unit }: RecipeSnapshot['components'][number]) => ({
  code: String(componentProductId),
  name,
  quantity,
  unit,
  description: `${quantity.toLocaleString('pt-BR', { maximumFractionDigits: 3 })} ${unit}`,
})
