import { earnedMargin, withPricesOfToday } from '../../../common/catalog/prices'
import { type Fields, isSet, numberOf } from '../../../common/fields'
import { sellsByPackage } from '../../../common/pricing/package'
import { heldStock } from './price/boxes'

/** What the company's line of business changes in the editor. */
export type EditorMode = { fashion: boolean; autoparts: boolean }

/**
 * The record that the editor works on: columns of a product, its variants, and names with an underscore for what only
 * the editor knows. Every control writes into it, and what the screen shows is read from it alone.
 */
export type EditedProduct = Fields

const usual: EditedProduct = {
  active: 1,
  favorite: 0,
  location: '',
  unit: 'UN',
  product_type: 'product',
  min_stock: 0,
  max_stock: 0,
  stock: 0,
  cost: 0,
  price: 0,
  fashion_collection: '',
  fashion_gender: '',
  fashion_season: '',
  fashion_style: '',
  quantity_price_enabled: 0,
  quantity_price_min: 6,
  quantity_price_mode: 'fixed',
  quantity_price_value: 0,
  fiscal_item_type: 'goods',
  merchandise_source: 'third_party',
  cfop_mode: 'auto',
  ibs_cbs_enabled: 1,
  ibs_cbs_cst: '000',
  ibs_cbs_class: '000001',
  ibs_uf_rate: 0.1,
  ibs_mun_rate: 0,
  cbs_rate: 0.9,
  promotion_enabled: 0,
  expiry_tracking: 0,
  lot_control: 0,
  storefront_published: 0,
  storefront_featured: 0,
  storefront_allow_backorder: 0,
  storefront_sort_order: 0,
  storefront_half_half_enabled: 0,
  storefront_billing_type: 'one_time',
  storefront_description: '',
  storefront_badge: '',
  storefront_gallery_json: '[]',
  storefront_variations_json: '[]',
  storefront_modifier_groups_json: '[]',
  storefront_combo_items_json: '[]',
  recipe_enabled: 0,
  recipe_items_json: '[]',
  recipe_cost: 0,
  recipe_stock_mode: 'auto',
  recipe_allow_negative: 1,
  package_quantity: 1,
  package_unit: 'UN',
  fraction_sale_enabled: 0,
  sale_package_unit: 'CX',
  sale_unit_price: 0,
  sale_package_price: 0,
  sale_unit_barcode: '',
  sale_package_barcode: '',
  fraction_options_json: '[]',
  _fraction_package_stock: 0,
  _fraction_loose_stock: 0,
  stock_in_use: 0,
  returnable_enabled: 0,
  return_product_id: '',
  return_product_catalog_key: '',
  return_quantity: 1,
  return_due_days: 0,
  variants: [],
}

const garment = { unit: 'PC', category: 'Moda e Vestuário' }
const part = {
  unit: 'UN',
  _autoparts_vehicle_ids: [],
  _autoparts_application: {},
  _autoparts_relations: [],
  _autoparts_locations: [],
}

export const newProductRecord = (mode: EditorMode, margin: number): EditedProduct => ({
  ...usual,
  margin_percent: margin,
  ...(mode.fashion && garment),
  ...(mode.autoparts && part),
})

/** What a known product earns says its price. Where it has none, a margin suggests one, and 0 would suggest the cost. */
function marginOf(product: Fields, usual: number): unknown {
  if (isSet(product.recipe_enabled)) return product.margin_percent
  return numberOf(product.price) > 0 ? earnedMargin(product) : numberOf(product.margin_percent) || usual
}

/** A stored product as the editor takes it: its own figures, not those that lists work out for combos and sizes. */
export function toEditableProduct(product: Fields, mode: EditorMode, margin: number): EditedProduct {
  const stored: EditedProduct = {
    ...newProductRecord(mode, margin),
    ...product,
    stock: numberOf(product.persisted_stock ?? product.stock),
    cost: numberOf(product.persisted_cost ?? product.cost),
  }
  const today = withPricesOfToday(stored)
  // What is sold loose has its price under two names, and the till sells at this one.
  const priced = { ...today, ...(sellsByPackage(today) && { price: today.sale_unit_price }) }
  const record: EditedProduct = { ...priced, margin_percent: marginOf(priced, margin) }
  // A box that is called like its content could never be told from it, and the catalog takes no such product.
  const unsound = isSet(record.fraction_sale_enabled) && !sellsByPackage(record)
  const { packages, loose } = heldStock(record)
  return {
    ...record,
    ...(unsound && { fraction_sale_enabled: 0, fraction_options_json: '[]', _unsound_boxes: true }),
    _fraction_package_stock: packages,
    _fraction_loose_stock: loose,
  }
}

export const productIdOf = (product: EditedProduct): number => numberOf(product.id)
