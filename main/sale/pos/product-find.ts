import { barcodeKey } from '../../../common/keys'
import { isSet, textOf } from '../../../common/pricing/fields'
import { fractionPresetFields, normalizedFractionOptions } from '../../../common/pricing/fractions'
import { foldSearchText } from '../../../common/text'
import { type DecoratedProductRow, decorateProductRow } from '../../catalog/decorate'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { forSale, type ProductRow, productById, type VariantRow } from '../rows'
import { eachMatch } from './search-index'

export type FoundProduct = DecoratedProductRow & {
  selected_variant?: VariantRow
  selected_variant_id?: number
  fraction_sale_mode?: 'preset' | 'package' | 'unit'
}

/** At most two: the second one only tells that the code is shared. */
const rows = (condition: string, value: string, live = forSale) =>
  statement<ProductRow>(state.db, `SELECT * FROM products WHERE ${condition} AND ${live} LIMIT 2`).all(value)

/** Where the index itself is one of the products for sale. */
const indexedForSale = "active = 1 AND COALESCE(deleted_at, '') = ''"

type Match = { product: ProductRow; variant?: VariantRow }

/** Products and variants with exactly this code, each looked up by its own index. */
function exactMatches(code: string): Match[] {
  const found = new Map<string, Match>()
  const products = [
    ...rows('barcode = ?', code),
    ...rows("sku = ? COLLATE NOCASE AND TRIM(COALESCE(sku, '')) <> ''", code),
    ...rows("scale_code = ? AND scale_code <> ''", code),
    ...rows('sale_unit_barcode = ? COLLATE NOCASE', code, indexedForSale),
    ...rows('sale_package_barcode = ? COLLATE NOCASE', code, indexedForSale),
  ]
  for (const product of products) found.set(`${product.id}`, { product })
  const variants = [
    ...statement<VariantRow>(
      state.db,
      `SELECT * FROM product_variants
       WHERE barcode = ? AND barcode IS NOT NULL AND trim(barcode) <> '' AND active = 1 LIMIT 2`,
    ).all(code),
    ...statement<VariantRow>(
      state.db,
      `SELECT * FROM product_variants
       WHERE sku = ? COLLATE NOCASE AND TRIM(COALESCE(sku, '')) <> '' AND active = 1 LIMIT 2`,
    ).all(code),
  ]
  for (const variant of variants) {
    const product = productById(variant.product_id)
    if (product?.active === 1 && !textOf(product.deleted_at))
      found.set(`${product.id}:${variant.id}`, { product, variant })
  }
  return [...found.values()]
}

function byNormalizedCode(code: string): Match[] {
  const key = barcodeKey(code)
  if (!key) return []
  const found = new Map<number, Match>()
  for (const field of ['barcode', 'sale_unit_barcode', 'sale_package_barcode'])
    for (const product of rows(`pdv_barcode_key(COALESCE(${field}, '')) = ?`, key, indexedForSale))
      found.set(product.id, { product })
  return [...found.values()]
}

/** A ready-made portion ("Dose 50 ml") has codes of its own. */
function byFractionCode(code: string): FoundProduct | null {
  const key = barcodeKey(code)
  const candidates = statement<ProductRow>(
    state.db,
    `SELECT * FROM products WHERE fraction_sale_enabled = 1 AND ${forSale} AND fraction_options_json <> '[]' ORDER BY id`,
  ).all()
  const found = candidates.flatMap(product => {
    const option = fractionOptionsOf(product).find(({ barcode, code: own }) =>
      [barcode, own].some(mark => mark && barcodeKey(mark) === key),
    )
    return option ? [{ product, option }] : []
  })
  if (found.length !== 1) return null
  const { product, option } = found[0]!
  return { ...decorateProductRow(product), fraction_sale_mode: 'preset', ...fractionPresetFields(option) }
}

function fractionOptionsOf(product: ProductRow) {
  try {
    return normalizedFractionOptions(product.fraction_options_json, product)
  } catch {
    return []
  }
}

function decorated({ product, variant }: Match, code: string): FoundProduct {
  const row = decorateProductRow(product)
  if (variant) {
    const price = variant.price || row.price
    return {
      ...row,
      price,
      regular_price: price,
      effective_price: price,
      cost: variant.cost || row.cost,
      stock: row.variants.find(({ id }) => id === variant.id)?.stock ?? variant.stock,
      barcode: variant.barcode,
      sku: variant.sku,
      image_path: variant.image_path || row.image_path,
      selected_variant: variant,
      selected_variant_id: variant.id,
    }
  }
  if (!isSet(product.fraction_sale_enabled)) return row
  const means = (barcode: unknown) => textOf(barcode) !== '' && barcodeKey(barcode) === barcodeKey(code)
  if (means(product.sale_package_barcode)) return { ...row, fraction_sale_mode: 'package' }
  return means(product.sale_unit_barcode) ? { ...row, fraction_sale_mode: 'unit' } : row
}

/** The one product that a code means. A code that two products share means none: the till never guesses. */
export function productByCode(query: unknown): FoundProduct | null {
  const code = textOf(query)
  if (!code) return null
  const exact = exactMatches(code)
  const matches = exact.length ? exact : byNormalizedCode(code)
  if (matches.length) return matches.length === 1 ? decorated(matches[0]!, code) : null
  return byFractionCode(code)
}

export function findProduct({ query, exactOnly }: { query: string; exactOnly?: boolean }): FoundProduct | null {
  const search = foldSearchText(query)
  if (!search) return null
  const found = productByCode(query)
  if (found || exactOnly || exactMatches(textOf(query)).length > 1) return found
  const favorites = favoriteIds()
  const best = { favorite: 0, any: 0 }
  eachMatch(search, ({ id }) => {
    best.any ||= id
    if (!best.favorite && favorites.has(id)) best.favorite = id
  })
  const product = productById(best.favorite || best.any)
  return product ? decorateProductRow(product) : null
}

/** The products that the shop chose for its till. */
export const favoriteIds = (): Set<number> =>
  new Set(
    statement<{ id: number }>(state.db, `SELECT id FROM products WHERE favorite = 1 AND ${forSale}`)
      .all()
      .map(({ id }) => id),
  )
