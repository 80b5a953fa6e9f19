import { type Fields, idOf, textOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { normalizedImportHeader } from '../../../../common/text'

/* Which product or variant a line of a document means. One that fits, or none: never a guess. */

const keyOf = (record: Fields, names: readonly string[]) =>
  names.map(name => textOf(record[name]).toLowerCase()).find(Boolean) ?? ''

const nameOf = (record: Fields, ...names: string[]) => normalizedImportHeader(keyOf(record, names))

const marks: { ofItem: string[]; ofProduct: string[] }[] = [
  {
    ofItem: [
      'product_cloud_sync_key',
      'cloud_sync_key',
      'catalogKey',
      'catalog_key',
      'productCatalogKey',
      'product_catalog_key',
    ],
    ofProduct: ['cloud_sync_key', 'catalogKey', 'catalog_key'],
  },
  { ofItem: ['product_barcode', 'barcode', 'gtin', 'ean'], ofProduct: ['barcode', 'gtin', 'ean'] },
  { ofItem: ['product_sku', 'sku', 'productSku', 'product_sku_code'], ofProduct: ['sku'] },
]

/** The product that an item stands for, among those that the till holds. */
export function matchCatalogProduct(item: Fields, products: readonly Fields[]): Fields | null {
  const attached = recordOf(item.catalog_product ?? item.catalogProduct)
  if (idOf(attached.id))
    return {
      ...attached,
      regular_price: attached.regular_price ?? attached.price,
      price: attached.effective_price ?? attached.price,
    }
  const only = (found: readonly Fields[]) => (found.length === 1 ? found[0]! : null)
  let named = false
  for (const { ofItem, ofProduct } of marks) {
    const key = keyOf(item, ofItem)
    if (!key) continue
    named = true
    const found = products.filter(product => keyOf(product, ofProduct) === key)
    if (found.length) return only(found)
  }
  const name = nameOf(item, 'name', 'item_name', 'description')
  if (!name && !named) {
    const id = idOf(item.product_local_id ?? item.local_id ?? item.productId ?? item.product_id)
    return id ? (products.find(product => idOf(product.id) === id) ?? null) : null
  }
  if (!name) return null
  const known = products.map(product => ({ product, name: nameOf(product, 'name') }))
  const same = known.filter(entry => entry.name === name)
  const alike =
    same.length || name.length < 3
      ? same
      : known.filter(entry => entry.name && (entry.name.includes(name) || name.includes(entry.name)))
  return only(alike.map(({ product }) => product))
}

/** The variant of an item that keeps it under its own names, as tables and orders do. */
export function variantIdentity(item: Fields) {
  const chosen = recordOf(item.selected_variant)
  return {
    variant_id: idOf(item.variant_id ?? item.variantId ?? item.selected_variant_id ?? chosen.id) || null,
    variant_cloud_sync_key: textOf(item.variant_cloud_sync_key) || textOf(chosen.cloud_sync_key),
    variant_name: textOf(item.variant_name) || textOf(chosen.name),
    variant_sku: textOf(item.variant_sku) || textOf(chosen.sku),
    variant_barcode: textOf(item.variant_barcode) || textOf(chosen.barcode),
  }
}
