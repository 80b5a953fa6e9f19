/*
 * Turns what was scanned or typed at the till into one product, together with how it is to be
 * sold: as a variant, a package, a unit or a ready-made portion. A code is tried first by its
 * exact identity, then as a barcode without its punctuation, then as the code of a portion. Only
 * if none of these finds it, and the caller allows more than exact codes, do the words go to the
 * search index. The product grid uses the same code lookup and the same set of favourites.
 */
import { barcodeKey } from '../../../common/catalog/keys'
import { isMeant } from '../../../common/catalog/name-match'
import { isSet, textOf } from '../../../common/fields'
import { type FractionOption, fractionPresetFields, normalizedFractionOptions } from '../../../common/pricing/fractions'
import { foldSearchText } from '../../../common/text'
import { resolveExact } from '../../catalog/codes/identity'
import { type DecoratedProductRow, decorateProductRow } from '../../catalog/decorate'
import { forSale, type ProductRow, productById, type VariantRow } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { eachMatch } from './search-index'

export type FoundProduct = DecoratedProductRow & {
  selected_variant?: VariantRow
  selected_variant_id?: number
  fraction_sale_mode?: 'preset' | 'package' | 'unit'
}

/** The products that a barcode means however it was typed: "789-1000.0001-4" is "789100000014". */
function byNormalizedCode(code: string): ProductRow[] {
  const key = barcodeKey(code)
  // Without a key there is nothing to look for, and an empty one could match products that have no
  // barcode.
  if (!key) return []
  // Two rows a field are enough to tell a code with one owner from a shared one. A product that
  // carries the code in two fields comes up twice, so the rows are reduced by id before anybody
  // counts them.
  const found = ['barcode', 'sale_unit_barcode', 'sale_package_barcode'].flatMap(field =>
    statement<ProductRow>(
      state.db,
      `SELECT * FROM products WHERE pdv_barcode_key(COALESCE(${field}, '')) = ?
         AND active = 1 AND COALESCE(deleted_at, '') = '' LIMIT 2`,
    ).all(key),
  )
  return [...new Map(found.map(product => [product.id, product])).values()]
}

/** Products with a ready-made portion ("Dose 50 ml") of this code. */
const byPortionCode = (code: string): ProductRow[] =>
  statement<ProductRow>(
    state.db,
    `SELECT * FROM products WHERE fraction_sale_enabled = 1 AND ${forSale}
       AND id IN (SELECT product_id FROM catalog_portion_codes WHERE barcode_key = ?) LIMIT 2`,
  ).all(barcodeKey(code))

/**
 * Options that cannot be read count as no portion: the product is still found, only without a
 * preset.
 */
function portionOf(product: ProductRow, code: string): FractionOption | undefined {
  try {
    return normalizedFractionOptions(product.fraction_options_json, product).find(option =>
      [option.barcode, option.code].some(mark => isCode(mark, code)),
    )
  } catch {
    return undefined
  }
}

/**
 * An empty mark is refused first, or a missing code would equal a query whose key is empty.
 */
const isCode = (mark: unknown, code: string) => textOf(mark) !== '' && barcodeKey(mark) === barcodeKey(code)

function asFound(product: ProductRow, variant: VariantRow | null, code: string): FoundProduct {
  const row = decorateProductRow(product)
  if (variant) {
    // A variant with a price, cost or picture of its own uses it; zero or nothing falls back to
    // the product's. Barcode and SKU have no such fallback.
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
  // The package is asked before the unit, so it wins if both carry the same code.
  if (isCode(product.sale_package_barcode, code)) return { ...row, fraction_sale_mode: 'package' }
  if (isCode(product.sale_unit_barcode, code)) return { ...row, fraction_sale_mode: 'unit' }
  const portion = portionOf(product, code)
  return portion ? { ...row, fraction_sale_mode: 'preset', ...fractionPresetFields(portion) } : row
}

/** The one product that a code means. Fails for a code that two products have: the till never guesses. */
export function productByCode(query: unknown): FoundProduct | null {
  const code = textOf(query)
  if (!code) return null
  const exact = resolveExact(code)
  if (exact) return asFound(exact.product, exact.variant, code)
  // The first way that finds anything decides. If it finds two products, the answer is null and
  // the next way is not tried: 12345 is the barcode of one product and the unit barcode of
  // another, so neither is sold.
  for (const find of [byNormalizedCode, byPortionCode]) {
    const [product, another] = find(code)
    if (product) return another ? null : asFound(product, null, code)
  }
  return null
}

/** What a code means, or, for words, the product that was probably looked for. */
export function findProduct({ query, exactOnly }: { query: string; exactOnly?: boolean }): FoundProduct | null {
  const search = foldSearchText(query)
  if (!search) return null
  const found = productByCode(query)
  if (found || exactOnly) return found
  const favorites = favoriteIds()
  const best = { favorite: 0, any: 0 }
  eachMatch(search, ({ id, text, words }) => {
    // The index also matches within codes. Only the part before them is judged here, so that a
    // piece of a barcode does not pick a product.
    if (!isMeant(text.slice(0, words), search)) return
    // Matches come in the order of the grid, and the first one stays; 0 means none yet. A
    // favourite further down still goes before it.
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
