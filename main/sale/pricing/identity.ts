import {
  type ProductCandidates,
  productMarks,
  resolveCheckoutVariantIdentity,
  resolveProductIdentity,
  type VariantDecision,
} from '../../../common/catalog/identity'
import { type Fields, idOf, textOf } from '../../../common/fields'
import type { ProductRow, VariantRow } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { agreedPriceOf, isSettled } from '../sale-line'

type CandidateOptions = { activeOnly?: boolean; localId?: unknown; includeDeletedByCatalogKey?: boolean }

/** The products that a record from elsewhere could mean, by each mark that it carries. */
export function localProductIdentityCandidates(
  hints: Fields,
  { activeOnly = false, localId, includeDeletedByCatalogKey = false }: CandidateOptions = {},
): ProductCandidates<ProductRow> {
  const marks = productMarks(hints)
  const find = (asked: boolean, condition: string, value: unknown, most: number, withDeleted = false) => {
    if (!asked) return []
    const live = withDeleted ? '' : "AND COALESCE(deleted_at, '') = ''"
    const active = activeOnly ? 'AND active = 1' : ''
    const sql = `SELECT * FROM products WHERE ${condition} ${live} ${active} ORDER BY active DESC, id LIMIT ${most}`
    return statement<ProductRow>(state.db, sql).all(value)
  }
  const sku = textOf(hints.sku)
  const name = textOf(hints.name || hints.productName || hints.product_name)
  const id = textOf(localId ?? hints.productId ?? hints.product_id ?? hints.localId)
  // Word by word what the two partial indexes say; no other condition finds them.
  const byKey = "cloud_sync_key = ? AND COALESCE(cloud_sync_key,'')<>''"
  const bySku = "sku = ? COLLATE NOCASE AND TRIM(COALESCE(sku,''))<>''"
  return {
    byCatalogKey: find(!!marks.key, byKey, marks.key, 3, includeDeletedByCatalogKey),
    byBarcode: find(!!marks.barcode, 'barcode = ?', marks.barcode, 3),
    bySku: find(!!sku, bySku, sku, 3),
    byName: find(!!name, 'lower(trim(name)) = lower(?)', name, 4),
    byLocalId: find(/^\d+$/.test(id), 'id = ?', Number(id), 1),
  }
}

/** The id by which a line names its product. */
export const productIdOf = (hint: Fields) => idOf(hint.id) || idOf(hint.productId) || idOf(hint.product_id)

const isForSale = ({ active, deleted_at }: ProductRow) => active === 1 && !textOf(deleted_at)

/**
 * The product by its id or, when that is no longer for sale, by the marks that the line carries; never a guess. What was
 * promised or handed over stays that product, and leaves its stock, also where nobody sells it any more.
 */
export function productOf(hint: Fields, known: Map<number, ProductRow>): ProductRow | null {
  const id = productIdOf(hint)
  const agreed = agreedPriceOf(hint) !== undefined
  const byId = known.get(id)
  if (byId && isForSale(byId)) return byId
  // An agreed line without a product may be called like one: labour, a free text. Only its codes can name a product.
  const marks = agreed && !id ? { ...hint, name: '', productName: '', product_name: '' } : hint
  const candidates = localProductIdentityCandidates(marks, { activeOnly: true, localId: id || '' })
  const { row } = resolveProductIdentity(candidates, marks)
  if (row) return row
  if (byId && isSettled(hint)) return byId
  if (agreed) return null
  throw new Error(
    `O produto ${textOf(hint.name) || `#${id}`} não está disponível. Atualize o catálogo antes de vender.`,
  )
}

type VariantOptions = { allowBase?: boolean; preferLocalId?: boolean }

/** Which variant of a product a line means. `variants` saves the query where they are known. */
export function resolveCheckoutVariantReference(
  productId: number,
  hints: Fields,
  { allowBase = false, preferLocalId = true }: VariantOptions = {},
  variants?: readonly VariantRow[],
): VariantDecision<VariantRow> {
  const rows =
    variants ??
    statement<VariantRow>(
      state.db,
      'SELECT * FROM product_variants WHERE product_id = ? AND active = 1 ORDER BY id',
    ).all(productId)
  const decision = resolveCheckoutVariantIdentity(rows, hints, { allowBase, preferLocalId })
  if (decision.ambiguous)
    appendRuntimeLog(
      `Checkout bloqueado: variação ambígua em “${textOf(hints.variantName || hints.variant_name || hints.name) || productId}”.`,
    )
  return decision
}

/** A line's own variant marks, wherever the page or a stored item keeps them. */
export function variantHints(line: Fields): Fields {
  const chosen = (line.selected_variant ?? line.selectedVariation ?? {}) as Fields
  return {
    name: line.name,
    variantId: idOf(line.variant_id) || idOf(line.variantId) || idOf(line.selected_variant_id) || idOf(chosen.id),
    variantCatalogKey:
      textOf(line.variant_cloud_sync_key || line.variantCatalogKey) ||
      textOf(chosen.cloud_sync_key || chosen.catalogKey),
    variantBarcode: textOf(line.variant_barcode || line.variantBarcode) || textOf(chosen.barcode),
    variantSku: textOf(line.variant_sku || line.variantSku) || textOf(chosen.sku),
    variantName: textOf(line.variant_name || line.variantName) || textOf(chosen.name),
  }
}
