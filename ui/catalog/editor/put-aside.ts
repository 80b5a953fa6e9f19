import { isSet } from '../../../common/fields'
import { isRecord } from '../../../common/json'
import type { EditedProduct } from './product'

/** What depends on how a product is sold and on whose stock it takes. */
const ownToWay = [
  ...['product_type', 'fiscal_item_type', 'unit', 'package_quantity', 'package_unit', 'stock_in_use', 'variants'],
  ...['recipe_enabled', 'recipe_items_json', 'scale_code', 'scale_label_value_type', 'scale_label_profile'],
]
/** What a combo works out from its parts, and how. */
const figures = ['stock', 'cost', 'recipe_cost', 'margin_percent', 'recipe_stock_mode', 'recipe_allow_negative']

const keyOf = (choice: string) => `_before_${choice}`

const putAside = (product: EditedProduct, choice: string, fields: readonly string[]) => ({
  [keyOf(choice)]: Object.fromEntries(fields.map(field => [field, product[field]])),
})

/** The product with what was put aside; the same one when nothing was. */
function takeBack(product: EditedProduct, choice: string): EditedProduct {
  const { [keyOf(choice)]: before, ...rest } = product
  return isRecord(before) ? { ...rest, ...before } : product
}

/** The product was sold in this way until a choice that is not saved yet. */
export const cameFrom = (product: EditedProduct, way: string): boolean => keyOf(way) in product

/**
 * Sells the product in another way. A look at one that clears something costs nothing: until the product is saved,
 * whoever goes back finds all that stood there.
 */
export function turn(product: EditedProduct, from: string, to: string, change: EditedProduct): EditedProduct {
  const left = { ...product, ...putAside(product, from, ownToWay) }
  const known = takeBack(left, to)
  const turned = known === left ? { ...left, ...change } : known

  const [wasCombo, isCombo] = [isSet(product.recipe_enabled), isSet(turned.recipe_enabled)]
  if (wasCombo === isCombo) return turned
  const kept = { ...turned, ...putAside(product, wasCombo ? 'combo_figures' : 'own_figures', figures) }
  const back = takeBack(kept, isCombo ? 'combo_figures' : 'own_figures')
  // What the parts of a combo could make lies on no shelf.
  return back === kept && wasCombo ? { ...kept, stock: 0 } : back
}
