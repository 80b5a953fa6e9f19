import { type Fields, isSet, numberOf, textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { variantFractionStockInfo } from '../../../common/pricing/fractions'
import { sharedCatalogImageSignature } from '../../catalog/images/photo-signature'
import { sharedCatalogHttpsImageUrl } from '../../catalog/images/shared-photo'
import { createVariantCloudSyncKey } from '../../catalog/keys/product-binding'
import type { ProductRow, VariantRow } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { cloudRecipeFields, noRecipe } from './recipes'

/**
 * The record by which the company's computers tell each other of a product. Its hash is compared between them, so the
 * order of the fields is part of it.
 */
const texts = `package_quantity_price_mode name barcode sku category subcategory brand fashion_collection fashion_gender
  fashion_season fashion_style unit supplierName ncm cest cfop csosn cst origin product_type fiscal_item_type
  merchandise_source cfop_mode cfop_same_state cfop_other_state ibs_cbs_cst ibs_cbs_class service_list_code
  service_municipal_code service_cnae service_city_code service_taxation_nature service_description scale_code
  scale_label_value_type scale_label_profile expiration_date notes promotion_start promotion_end storefront_billing_type
  storefront_description storefront_badge package_unit sale_package_unit sale_unit_barcode sale_package_barcode
  fraction_options_json recipe_stock_mode recipe_items_json storefront_gallery_json storefront_variations_json
  storefront_modifier_groups_json storefront_combo_items_json return_product_catalog_key extra_costs_json`.split(/\s+/)

const numbers = `package_quantity_price_min package_quantity_price_value cost price stock min_stock max_stock
  margin_percent quantity_price_min quantity_price_value tax_rate ibs_uf_rate ibs_mun_rate cbs_rate service_iss_rate
  promotion_price default_shelf_life_days storefront_sort_order recipe_cost package_quantity stock_in_use
  fraction_sale_enabled sale_unit_price sale_package_price shipping_weight_kg shipping_width_cm shipping_height_cm
  shipping_length_cm service_duration_minutes appointment_deposit_percent return_quantity return_due_days`.split(/\s+/)

const flags = `package_quantity_price_enabled active quantity_price_enabled ibs_cbs_enabled service_iss_withheld
  promotion_enabled expiry_tracking lot_control favorite storefront_published storefront_featured
  storefront_allow_backorder storefront_half_half_enabled recipe_enabled recipe_allow_negative requires_appointment
  returnable_enabled`.split(/\s+/)

export type CatalogRecord = Record<string, unknown>

const flag = (on: boolean) => (on ? 1 : 0)

/** Field by field into one object: thousands of products are described at a time, and copies of such records are dear. */
export function sharedCatalogPayload(
  product: ProductRow & { supplier_name?: string | null },
  variants: readonly VariantRow[],
): CatalogRecord {
  const row: Fields = product
  const record: CatalogRecord = {}
  for (const name of texts) record[name] = textOf(row[name])
  // A product without a code of its own goes by its number, which is another one on each computer.
  record.sku ||= String(product.id)
  record.supplierName = textOf(product.supplier_name ?? supplierName(product.supplier_id))
  for (const name of numbers) record[name] = numberOf(row[name])
  for (const name of flags) record[name] = flag(numberOf(row[name]) !== 0)
  record.active = flag(product.active !== 0)
  record.quantity_price_enabled = flag(numberOf(row.quantity_price_value) > 0)
  record.package_quantity_price_enabled = flag(numberOf(row.package_quantity_price_value) > 0)
  record.quantity_price_mode = row.quantity_price_mode === 'discount' ? 'discount' : 'fixed'
  if (isSet(product.recipe_enabled)) return Object.assign(record, cloudRecipeFields(product), { variants: [] })
  return Object.assign(record, noRecipe, {
    variants: variants.map(variant => sharedCatalogVariantPayload(variant, product)).filter(({ name }) => name),
  })
}

/** A stored product as it would be sent now: its variants in the shop's order. */
export const sharedCatalogRecordOf = (product: ProductRow): CatalogRecord =>
  sharedCatalogPayload(product, variantsInOrder(product.id))

export const variantsInOrder = (productId: number): VariantRow[] =>
  statement<VariantRow>(state.db, 'SELECT * FROM product_variants WHERE product_id = ? ORDER BY sort_order, id').all(
    productId,
  )

function supplierName(id: number | null): string {
  if (!id) return ''
  return textOf(statement<{ name: string }>(state.db, 'SELECT name FROM suppliers WHERE id = ?').get(id)?.name)
}

function sharedCatalogVariantPayload(variant: VariantRow, product: ProductRow) {
  const catalogKey = createVariantCloudSyncKey(product.id, variant)
  const portion = variantFractionStockInfo(product, variant)
  const imageSignature = sharedCatalogImageSignature(variant.image_path)
  const sent = imageSignature === variant.cloud_image_signature ? variant.cloud_image_url : ''
  const imageUrl = sharedCatalogHttpsImageUrl(variant.image_path) || sharedCatalogHttpsImageUrl(sent)
  return {
    id: String(variant.id),
    catalogKey,
    cloud_sync_key: catalogKey,
    localId: String(variant.id),
    imageUrl,
    imageSignature,
    imageSha256: imageUrl ? textOf(variant.cloud_image_hash) : '',
    name: textOf(variant.name),
    sku: textOf(variant.sku),
    barcode: textOf(variant.barcode),
    attributes: { ...storedRecord(variant.attributes_json), __pdv_cloud_sync_key: catalogKey },
    cost: numberOf(variant.cost),
    price: numberOf(variant.price),
    stock: portion.enabled
      ? Math.max(0, Math.floor((numberOf(product.stock) + 0.0000005) / portion.stockMultiplier))
      : numberOf(variant.stock),
    min_stock: portion.enabled ? 0 : numberOf(variant.min_stock),
    quantity_price_override: numberOf(variant.quantity_price_override),
    quantity_price_enabled: flag(numberOf(variant.quantity_price_value) > 0),
    quantity_price_min: numberOf(variant.quantity_price_min) || 6,
    quantity_price_mode: textOf(variant.quantity_price_mode) || 'fixed',
    quantity_price_value: numberOf(variant.quantity_price_value),
    active: flag(variant.active !== 0),
    sort_order: numberOf(variant.sort_order),
  }
}

const withoutPhotos = new Set([
  'stock',
  'imageUrl',
  'image_url',
  'imagePath',
  'image_path',
  'imageSha256',
  'image_sha256',
])

/** Two records differ in what a person entered exactly when this differs; stock and photos travel apart. */
export function sharedCatalogMetadataHash(record: CatalogRecord): string {
  const fields: CatalogRecord = {}
  for (const name of Object.keys(record)) if (name !== 'stock') fields[name] = record[name]
  if (Array.isArray(fields.variants))
    fields.variants = fields.variants.map(variant =>
      Object.fromEntries(Object.entries(variant).filter(([name]) => !withoutPhotos.has(name))),
    )
  return sha256(JSON.stringify(fields))
}
