/*
 * Turns stored product and variant rows into the record that is shared between the company's
 * computers, and hashes such a record to tell whether its entered data changed. The product's
 * fields are filled in by lists of names, then either recipe fields or variants are added. Missing
 * supplier names and variants are read from the database, and nothing is written. The order in
 * which fields are set matters, because the hash is taken over the JSON text.
 */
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
import { sharedFlags, sharedNumbers, sharedPartNumbers, sharedTexts } from './shared-fields'

/** The record by which the company's computers tell each other of a product. */
export type CatalogRecord = Record<string, unknown>

const flag = (on: boolean) => (on ? 1 : 0)

/** Field by field into one object: thousands of products are described at a time, and copies of such records are dear. */
export function sharedCatalogPayload(
  product: ProductRow & { supplier_name?: string | null },
  variants: readonly VariantRow[],
): CatalogRecord {
  const row: Fields = product
  const record: CatalogRecord = {}
  for (const name of sharedTexts) record[name] = textOf(row[name])
  // A product without a code of its own goes by its number, which is another one on each computer.
  record.sku ||= String(product.id)
  // A caller that has joined the supplier's name spares a query per product; only null or
  // undefined leads to the lookup.
  record.supplierName = textOf(product.supplier_name ?? supplierName(product.supplier_id))
  for (const name of sharedNumbers) record[name] = numberOf(row[name])
  for (const name of sharedFlags) record[name] = flag(numberOf(row[name]) !== 0)
  for (const name of sharedPartNumbers()) record[name] = textOf(row[name])
  // Only a stored 0 switches a product off; a missing value counts as active.
  record.active = flag(product.active !== 0)
  record.quantity_price_enabled = flag(numberOf(row.quantity_price_value) > 0)
  record.package_quantity_price_enabled = flag(numberOf(row.package_quantity_price_value) > 0)
  record.quantity_price_mode = row.quantity_price_mode === 'discount' ? 'discount' : 'fixed'
  // A product with a recipe is sent with an empty variant list, even if variant rows were passed
  // in.
  if (isSet(product.recipe_enabled)) return Object.assign(record, cloudRecipeFields(product), { variants: [] })
  return Object.assign(record, noRecipe, {
    variants: variants.map(variant => sharedCatalogVariantPayload(variant, product)).filter(({ name }) => name),
  })
}

/** A stored product as it would be sent now: its variants in the shop's order. */
export const sharedCatalogRecordOf = (product: ProductRow): CatalogRecord =>
  sharedCatalogPayload(product, variantsInOrder(product.id))

/**
 * The id settles equal sort_order values, so that unchanged variants come in the same order and
 * give the same hash.
 */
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
  // An enabled portion has no stock of its own: it is the product's, divided and rounded down,
  // never below 0. Stock 10 at a multiplier of 0.25 gives 40. The tiny addition keeps float error
  // from costing a unit: 0.3 / 0.1 falls just under 3 and would become 2.
  const portion = variantFractionStockInfo(product, variant)
  const imageSignature = sharedCatalogImageSignature(variant.image_path)
  // The stored address belongs to the photo whose signature was kept with it. If the photo has
  // changed since, the address is withheld, or others would be shown the old picture.
  const sent = imageSignature === variant.cloud_image_signature ? variant.cloud_image_url : ''
  const imageUrl = sharedCatalogHttpsImageUrl(variant.image_path) || sharedCatalogHttpsImageUrl(sent)
  // The key is written after the stored attributes, so it wins over an older one among them. A
  // quantity_price_min of 0 is sent as 6.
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
  // JSON keeps the order of the keys, so setting the same fields in another order gives another
  // hash. The caller's record stays untouched, since stock was left out of a copy.
  return sha256(JSON.stringify(fields))
}
