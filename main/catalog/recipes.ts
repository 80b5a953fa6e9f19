import { type Fields, idOf, isSet, numberOf, textOf } from '../../common/fields'
import { comboMargin } from '../../common/pricing/financials'
import { usedOfPackage } from '../../common/pricing/package'
import {
  normalizeRecipeItems,
  type RecipeItem,
  type RecipeOptions,
  type RecipeSnapshot,
  recipeSnapshot,
} from '../../common/pricing/recipe'
import type { Db } from '../database/connection'
import { statement } from '../database/statements'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { assertSizesAreClear } from './price-and-stock/sizes'
import { forSale, productsByIds } from './product-rows'

/** What a number of combos needs, costs and finds in stock right now. */
export function recipeSnapshotForProduct(combo: Fields, quantity = 1, options: RecipeOptions = {}): RecipeSnapshot {
  const parts = productsByIds(normalizeRecipeItems(combo.recipe_items_json).map(item => item.componentProductId))
  const recipe = recipeSnapshot(combo, quantity, id => parts.get(id), options)
  assertSizesAreClear([...parts.keys()], `O combo ${textOf(combo.name)}`)
  return recipe
}

let usedComponents: { db: Db; revision: string; ids: Set<number> } | null = null

/** The products that some active combo is made of; their opened packages are shown on the screens. */
export function activeRecipeComponentIds(): Set<number> {
  const { db } = state
  const revision = getSetting('data_revision')
  if (usedComponents?.db === db && usedComponents.revision === revision) return usedComponents.ids
  const combos = statement<{ recipe_items_json: string }>(
    db,
    `SELECT recipe_items_json FROM products WHERE recipe_enabled = 1 AND ${forSale}`,
  ).all()
  const ids = new Set(combos.flatMap(componentsOf).map(item => item.componentProductId))
  usedComponents = { db, revision, ids }
  return ids
}

/** What a combo is made of. One whose components are still on their way must not hide those of the others. */
export function componentsOf({ recipe_items_json }: { recipe_items_json: string }): RecipeItem[] {
  try {
    return normalizeRecipeItems(recipe_items_json)
  } catch {
    return []
  }
}

/** What a product's recipe settles about its other fields, before the product is stored. Changes the record. */
export function normalizeProductRecipeForSave<P extends Record<string, unknown>>(product: P, id = idOf(product.id)): P {
  const record: Record<string, unknown> = product
  if (!isSet(record.recipe_enabled)) {
    return Object.assign(product, {
      recipe_enabled: 0,
      recipe_items_json: '[]',
      recipe_cost: 0,
      recipe_stock_mode: 'auto',
      recipe_allow_negative: 0,
      stock_in_use: usedOfPackage(record),
    })
  }
  const items = normalizeRecipeItems(record.recipe_items_json)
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
  const buildable = recipe.allowNegative ? recipe.maxBuildable : Math.max(0, recipe.maxBuildable)
  return Object.assign(product, {
    recipe_cost: recipe.unitCost,
    cost: recipe.unitCost,
    margin_percent: comboMargin(record, recipe.unitCost),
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
