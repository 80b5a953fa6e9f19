import { cleanCatalogKey, sharedCatalogText } from '../../../common/catalog/identity'
import { productCodeKey, productNameKey } from '../../../common/catalog/keys'
import {
  cloudRecipeItems,
  hasUnresolvedRecipeItems,
  isStableRecipeRow,
  localizeRecipeItems,
  type PartsBy,
  partIdOf,
} from '../../../common/catalog/recipe-identity'
import { type Fields, isSet, listOf, positive, textOf } from '../../../common/fields'
import { forSale, type ProductRow } from '../../catalog/product-rows'
import { deviceRoleState } from '../../computer/role'
import { products } from '../../database/schema/catalog'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { Failure } from '../../frame/failure'
import { state } from '../../frame/state'
import type { CatalogRecord } from './payload'

/** What a product of this computer can be recognised by. */
type PartRow = Pick<
  ProductRow,
  'id' | 'name' | 'barcode' | 'sku' | 'unit' | 'package_unit' | 'cloud_sync_key' | 'deleted_at'
>

const columns = 'id, name, barcode, sku, unit, package_unit, cloud_sync_key, deleted_at'
const live = "COALESCE(deleted_at, '') = ''"

type Combo = Pick<ProductRow, 'name' | 'recipe_items_json' | 'storefront_combo_items_json'>

/** The products that recipes name, deleted ones too: a combo keeps its parts until somebody edits it. */
function partsOf(recipes: readonly string[]): PartRow[] {
  const ids = new Set(recipes.flatMap(recipe => listOf(recipe).map(partIdOf)))
  return statement<PartRow>(
    state.db,
    `SELECT ${columns} FROM products WHERE id IN (SELECT value FROM json_each(?))`,
  ).all(JSON.stringify([...ids]))
}

/** Every part with the key by which all computers know it, or nothing when one has none. */
function namedParts(combo: Combo, parts: readonly Fields[]) {
  const wanted = listOf(combo.recipe_items_json).filter(entry => positive(entry.quantity ?? entry.qty) > 0)
  const items = cloudRecipeItems(combo.recipe_items_json, parts, combo.storefront_combo_items_json)
  const whole = items.length > 0 && items.length === wanted.length && items.every(item => item.componentCatalogKey)
  return whole ? items : null
}

/** A combo's own fields as they travel. */
export function cloudRecipeFields(combo: Combo) {
  const items = namedParts(combo, partsOf([combo.recipe_items_json]))
  if (!items)
    throw new Failure(
      'RECIPE_COMPONENT_CATALOG_KEY_MISSING',
      `O combo ${combo.name} possui componente sem identidade estável no catálogo. Salve o componente e sincronize novamente.`,
    )
  const shown = items.map(({ componentCatalogKey, componentName, quantity, unit }) => ({
    code: componentCatalogKey,
    catalogKey: componentCatalogKey,
    name: componentName,
    quantity,
    unit,
    description: `${quantity.toLocaleString('pt-BR', { maximumFractionDigits: 3 })} ${unit}`,
  }))
  return { recipe_items_json: JSON.stringify(items), storefront_combo_items_json: JSON.stringify(shown) }
}

const anyKey = '0'.repeat(64)

/**
 * The combos on sale that cannot travel, because a part of theirs is nobody's product. The other computers never get
 * them, so no count that is compared between computers may hold them.
 */
export function unsendableCombos(): (Combo & Pick<ProductRow, 'id' | 'cloud_sync_key'>)[] {
  const combos = statement<ReturnType<typeof unsendableCombos>[number]>(
    state.db,
    `SELECT id, name, cloud_sync_key, recipe_items_json, storefront_combo_items_json FROM products
     WHERE recipe_enabled = 1 AND ${forSale}`,
  ).all()
  if (!combos.length) return []
  // A product gets its key with the next upload.
  const parts = partsOf(combos.map(combo => combo.recipe_items_json)).map(part => ({
    ...part,
    cloud_sync_key: cleanCatalogKey(part.cloud_sync_key) || (part.deleted_at ? '' : anyKey),
  }))
  const byId = new Map(parts.map(part => [part.id, part]))
  return combos.filter(combo => {
    const own = listOf(combo.recipe_items_json).flatMap(entry => byId.get(partIdOf(entry)) ?? [])
    return !namedParts(combo, own)
  })
}

/** Looks parts up by the indexes that also guard the catalog's codes. Deleted products are found by their key alone. */
const partsHere: PartsBy = {
  key: key => find("cloud_sync_key = ? AND COALESCE(cloud_sync_key, '') <> ''", key),
  barcode: barcode =>
    find(
      `pdv_product_code_key(barcode, 'barcode') = ? AND ${live} AND barcode <> ''`,
      productCodeKey(barcode, 'barcode'),
    ).filter(part => textOf(part.barcode) === barcode),
  sku: sku =>
    find(`pdv_product_code_key(sku, 'sku') = ? AND ${live} AND sku <> ''`, productCodeKey(sku, 'sku')).filter(
      part => sharedCatalogText(part.sku) === sharedCatalogText(sku),
    ),
  name: name => find(`pdv_product_name_key(name) = ? AND ${live}`, productNameKey(name)),
}

const find = (condition: string, value: string): PartRow[] =>
  statement<PartRow>(state.db, `SELECT ${columns} FROM products WHERE ${condition} ORDER BY id`).all(value)

export const noRecipe = {
  recipe_enabled: 0,
  recipe_items_json: '[]',
  recipe_cost: 0,
  recipe_stock_mode: 'auto',
  recipe_allow_negative: 0,
}

/** A received product whose combo names this computer's products. */
export function localizeSharedCatalogRecipePayload(
  received: CatalogRecord,
  local?: (Pick<ProductRow, 'recipe_items_json'> & Partial<Combo>) | null,
): CatalogRecord {
  if (!isSet(received.recipe_enabled)) return { ...received, ...noRecipe }
  const entries = listOf(received.recipe_items_json)
  const parts = localizeRecipeItems(entries, partsHere, received.storefront_combo_items_json)
  const stored = listOf(local?.recipe_items_json)
  // Numbers alone say nothing here: a Host that has the whole recipe keeps it.
  const keepsOwn =
    !entries.some(isStableRecipeRow) &&
    (!parts.length || hasUnresolvedRecipeItems(parts)) &&
    deviceRoleState().role !== 'terminal' &&
    stored.length > 0 &&
    !hasUnresolvedRecipeItems(stored)
  return {
    ...received,
    recipe_items_json: keepsOwn ? local!.recipe_items_json : JSON.stringify(parts),
    // Worked out here from the recipe, with this computer's numbers: in any other form it would look changed for ever.
    storefront_combo_items_json: local?.storefront_combo_items_json ?? received.storefront_combo_items_json,
    variants: [],
  }
}

/**
 * Gives combos the parts that arrived after them; answers how many found some. A part that has its product keeps it,
 * unless its key names another one: by its name alone it could become a product that merely took that name.
 */
export function reconcileSharedCatalogRecipeIdentities(): number {
  const { db } = state
  const combos = statement<Pick<ProductRow, 'id'> & Combo>(
    db,
    'SELECT id, name, recipe_items_json, storefront_combo_items_json FROM products WHERE recipe_enabled = 1',
  ).all()
  let rewritten = 0
  db.transaction(() => {
    const known = new Map(partsOf(combos.map(combo => combo.recipe_items_json)).map(part => [part.id, part]))
    for (const combo of combos) {
      const entries = listOf(combo.recipe_items_json)
      const settled = (entry: Fields) => {
        const key = cleanCatalogKey(entry.componentCatalogKey ?? entry.component_catalog_key)
        const part = known.get(partIdOf(entry))
        return part !== undefined && (!key || key === part.cloud_sync_key)
      }
      if (entries.every(settled)) continue
      const found = localizeRecipeItems(entries, partsHere, combo.storefront_combo_items_json)
      // The same list with its nothings left out, so that both stand in the same places.
      const old = entries.filter(entry => positive(entry.quantity ?? entry.qty) > 0)
      const next = JSON.stringify(
        old.map((entry, place) => (settled(entry) || !found[place]!.componentProductId ? entry : found[place])),
      )
      if (next === combo.recipe_items_json) continue
      updateRow(db, products, combo.id, { recipe_items_json: next })
      rewritten++
    }
  })()
  return rewritten
}
