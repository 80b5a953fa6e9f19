/*
 * Turns a decorated product row of the till into the plain records that the online store is sent.
 * storefrontItem builds the product itself; sizesOf then takes that finished item together with
 * the same row and makes one record per size, so the item has to be built first. Photos come in
 * ready-made as a map, and its keys must be the very texts that image_path and galleryPaths yield,
 * or the lookups miss. Nothing here reads the database or keeps state between calls.
 */
import { type Fields, isSet, listOf, numberOf, textOf } from '../../../common/fields'
import { isRecord, storedList } from '../../../common/json'
import { parseProductAttributes } from '../../../common/pricing/fractions'
import type { RecipeSnapshot } from '../../../common/pricing/recipe'
import { safeHttpUrl } from '../../../common/web-address'
import type { DecoratedProductRow } from '../../catalog/decorate'
import { comboItem } from '../../catalog/recipes'

/** What the store makes of a product: its price and stock are the till's. */
export type StorefrontItem = { [field: string]: unknown; localId: string; published: boolean; variations: Fields[] }

/** Photos that were made ready for the store, by what the product names them. */
export type Pictures = ReadonlyMap<string, string>
/**
 * The default for callers that send goods without photos. imageData is then empty, and a gallery
 * photo that lies on this computer goes as its bare path.
 */
const none: Pictures = new Map()

export function storefrontItem(product: DecoratedProductRow, pictures = none): StorefrontItem {
  // This text is the key into the pictures as well as the test for removeImage. A product whose
  // photo wasn't made ready gets an empty imageData but removeImage false, so "not sent this time"
  // stays distinct from "has no photo".
  const image = textOf(product.image_path)
  const isCombo = isSet(product.recipe_enabled)
  // How many combos the parts allow, with the combo's own stock as fallback; 0 for a plain
  // product. It also stands in for a missing stock: a combo with stock null and 7 buildable goes
  // with stock 7, one with stock 3 and 7 buildable goes with stock 3 and availableEquivalent 7.
  const buildable = isCombo ? numberOf(product.recipe_max_buildable ?? product.stock) : 0
  // An empty text counts as missing here, so a blank unit becomes UN.
  const text = (field: keyof typeof product, otherwise = '') => textOf(product[field]) || otherwise
  // Numbers take their default through ??, so only null or undefined is replaced: a stored
  // package_quantity of 0 stays 0. The typed variations in storefront_variations_json count only
  // for a product with no variant rows at all. If it has rows and all are inactive, the list is
  // empty and the typed ones stay unused.
  return {
    localId: String(product.id),
    itemType: product.product_type === 'service' ? 'service' : 'product',
    name: textOf(product.name),
    description: text('storefront_description') || text('notes'),
    category: text('category'),
    imageUrl: safeHttpUrl(image),
    imageData: pictures.get(image) ?? '',
    removeImage: image === '',
    price: numberOf(product.price),
    cost: numberOf(product.cost),
    promotionPrice: isSet(product.promotion_enabled) ? numberOf(product.promotion_price) : 0,
    billingType: product.storefront_billing_type === 'monthly' ? 'monthly' : 'one_time',
    billingInterval: 1,
    stock: numberOf(product.stock ?? buildable),
    unit: isCombo ? 'UN' : text('unit', 'UN'),
    recipeEnabled: isCombo,
    recipeCost: isCombo ? numberOf(product.recipe_cost ?? product.cost) : numberOf(product.recipe_cost),
    recipeItems: isCombo ? componentsOf(product) : [],
    packageQuantity: numberOf(product.package_quantity ?? 1),
    packageUnit: text('package_unit', 'UN'),
    stockInUse: numberOf(product.stock_in_use),
    availableEquivalent: buildable,
    allowBackorder: isSet(product.storefront_allow_backorder),
    published: isSet(product.storefront_published) && isSet(product.active) && !product.deleted_at,
    featured: isSet(product.storefront_featured),
    sortOrder: numberOf(product.storefront_sort_order),
    gallery: galleryOf(product, pictures),
    variations: product.variants.length
      ? product.variants.filter(({ active }) => active !== 0).map(size => sizeOf(size, product))
      : listOf(product.storefront_variations_json),
    modifierGroups: storedList(product.storefront_modifier_groups_json),
    comboItems: isCombo ? componentsOf(product).map(comboItem) : storedList(product.storefront_combo_items_json),
    allowHalfHalf: isSet(product.storefront_half_half_enabled),
    badge: text('storefront_badge'),
    shippingWeightKg: numberOf(product.shipping_weight_kg),
    shippingWidthCm: numberOf(product.shipping_width_cm),
    shippingHeightCm: numberOf(product.shipping_height_cm),
    shippingLengthCm: numberOf(product.shipping_length_cm),
    serviceDurationMinutes: numberOf(product.service_duration_minutes ?? 30),
    requiresAppointment: isSet(product.requires_appointment),
    appointmentDepositPercent: numberOf(product.appointment_deposit_percent),
    metadata: {
      barcode: text('barcode'),
      sku: text('sku'),
      brand: text('brand'),
      promotionStart: text('promotion_start'),
      promotionEnd: text('promotion_end'),
      ncm: text('ncm'),
      cest: text('cest'),
      cfop: text('cfop'),
      cfopMode: text('cfop_mode', 'auto'),
      cfopSameState: text('cfop_same_state'),
      cfopOtherState: text('cfop_other_state'),
      csosn: text('csosn'),
      cst: text('cst'),
      origin: text('origin', '0'),
      taxRate: numberOf(product.tax_rate),
      fiscalItemType: text('fiscal_item_type') || text('product_type', 'goods'),
      merchandiseSource: text('merchandise_source', 'third_party'),
      ibsCbsEnabled: isSet(product.ibs_cbs_enabled),
      ibsCbsCst: text('ibs_cbs_cst'),
      ibsCbsClass: text('ibs_cbs_class'),
      ibsUfRate: numberOf(product.ibs_uf_rate),
      ibsMunRate: numberOf(product.ibs_mun_rate),
      cbsRate: numberOf(product.cbs_rate),
    },
  }
}

/** Nobody can order what has left the database altogether. */
export const withdrawnItem = (id: number): StorefrontItem => ({
  ...{ localId: String(id), itemType: 'product', name: 'Produto excluído', price: 0, stock: 0 },
  ...{ published: false, variations: [] },
})

/**
 * Anything but an array counts as no parts, so a combo whose components weren't loaded goes with
 * empty recipeItems and comboItems instead of failing.
 */
const componentsOf = ({ recipe_components }: DecoratedProductRow): RecipeSnapshot['components'] =>
  Array.isArray(recipe_components) ? recipe_components : []

/** A size without a price of its own costs what its product costs. */
function sizeOf(size: DecoratedProductRow['variants'][number], product: DecoratedProductRow): Fields {
  // The parsed size is renamed because size already means the whole row here.
  const { color, size: named } = parseProductAttributes(size)
  // A price of 0 counts as none: in a product of 50, a size at 0 goes at 50 and a size at 60 at
  // 60. The record is marked active whatever the row says, so sizesOf has to overwrite that, and
  // the stock, for the ended ones.
  return {
    id: String(size.id),
    name: textOf(size.name) || textOf(size.sku),
    color: textOf(color),
    size: textOf(named),
    sku: textOf(size.sku),
    barcode: textOf(size.barcode),
    price: numberOf(size.price) || numberOf(product.price),
    stock: numberOf(size.stock),
    active: true,
  }
}

/** The further photos of a product, as it names them. */
export const galleryPaths = ({ storefront_gallery_json }: { storefront_gallery_json: unknown }): string[] =>
  storedList(storefront_gallery_json).map(entry => textOf(isRecord(entry) ? entry.url || entry.path : entry))

/**
 * An entry takes one of three forms: a web address as plain text, a photo with its data and a
 * name, or a record with the bare path. Empty entries drop out at the end.
 */
const galleryOf = (product: DecoratedProductRow, pictures: Pictures) =>
  galleryPaths(product)
    .map((path, at) => {
      // Web addresses are never among the prepared pictures, so they leave before the lookup.
      if (/^https?:\/\//i.test(path)) return path
      const data = pictures.get(path)
      // A photo that couldn't be made ready has empty data and falls back to its path. The number
      // is the place in the product's own list, counted before empty entries are dropped: behind
      // one web address, the first local photo is gallery-2.
      return data ? { data, name: `gallery-${at + 1}` } : path && { url: path }
    })
    .filter(Boolean)

/** The sizes of a product, each a record of its own. One that is no longer sold is told as well: the store may have it. */
export const sizesOf = (item: StorefrontItem, product: DecoratedProductRow): Fields[] =>
  [
    ...item.variations,
    ...product.variants
      .filter(({ active }) => active === 0)
      .map(size => ({ ...sizeOf(size, product), stock: 0, active: false })),
  ].map((size, at) => sizeRecord(item, size, at))

/**
 * Takes sizes of two origins: those that sizeOf built, and those typed into
 * storefront_variations_json, which may have a label, a priceDelta or no id. That is why most
 * fields have a fallback.
 */
function sizeRecord(item: StorefrontItem, size: Fields, at: number): Fields {
  const { color = '', size: named = '', weight = '' } = size
  // A price of its own beats any priceDelta. Without one, the difference is added to the product's
  // price: 50 with a priceDelta of 5 gives 55.
  const hasPrice = textOf(size.price) !== ''
  // A size without an id is named by its place, so the third one of product 12 is 12-3, and
  // reordering such a list changes which size an id means. Ended sizes come last in sizesOf and
  // thus don't shift the places of the others. A stock of 0 is kept, only a missing one takes the
  // product's, and a size counts as active unless it says false.
  return {
    localId: textOf(size.id) || `${item.localId}-${at + 1}`,
    productLocalId: item.localId,
    name: textOf(size.label) || textOf(size.name) || `Variação ${at + 1}`,
    sku: textOf(size.sku),
    barcode: textOf(size.barcode),
    attributes: isRecord(size.attributes) ? size.attributes : { color, size: named, weight },
    imageUrl: safeHttpUrl(size.imageUrl || size.image_url),
    price: hasPrice ? numberOf(size.price) : numberOf(item.price) + numberOf(size.priceDelta),
    cost: numberOf(size.cost),
    stock: numberOf(size.stock ?? item.stock),
    unit: textOf(size.unit) || textOf(item.unit) || 'UN',
    active: size.active !== false,
    sortOrder: numberOf(size.sortOrder ?? at),
  }
}
