import { type ProductCandidates, resolveProductIdentity } from '../../common/catalog/identity'
import { type Fields, idOf, listOf, textOf } from '../../common/fields'
import { foldSearchText } from '../../common/text'
import { type DecoratedProductRow, decorateProductRows } from '../catalog/decorate'
import { forSale, type ProductRow, productById } from '../catalog/product-rows'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { localProductIdentityCandidates } from '../sale/pricing/identity'

/** The first of several names that says anything: each kind of document has its own. */
const first = (item: Fields, ...names: string[]): string => names.map(name => textOf(item[name])).find(Boolean) ?? ''

export type SourceProduct = { product: ProductRow | null; matchedBy: string }

/**
 * The product that a stored line means today: by its id, else by its marks, never a guess. Ids differ between computers, and
 * products are deleted while a tab is open. Where nobody sells such a product any more, it is the one that was sold then.
 */
export function resolveSourceItem(item: Fields): SourceProduct {
  const byId = productById(idOf(first(item, 'product_local_id', 'local_id', 'productId', 'product_id')))
  if (byId?.active === 1 && !textOf(byId.deleted_at)) return { product: byId, matchedBy: 'tableProductId' }

  const hints = {
    catalogKey: first(item, 'product_cloud_sync_key', 'cloud_sync_key', 'catalogKey', 'catalog_key'),
    barcode: first(item, 'product_barcode', 'barcode', 'gtin', 'ean'),
    sku: first(item, 'product_sku', 'sku'),
    name: first(item, 'item_name', 'name', 'description'),
    category: item.category,
    unit: item.unit,
  }
  const today = matching(localProductIdentityCandidates(hints, { activeOnly: true }), hints)
  if (today.product) return today
  const named = productsCalled(hints.name)
  if (named.length === 1) return { product: named[0]!, matchedBy: 'foldedName' }
  const then = matching({ ...noCandidates, byLocalId: byId ? [byId] : [] }, hints)
  if (then.product || today.matchedBy) return then.product ? then : today
  return matching(localProductIdentityCandidates(hints), hints)
}

const noCandidates = { byCatalogKey: [], byBarcode: [], bySku: [], byName: [], byLocalId: [] }

function matching(candidates: ProductCandidates<ProductRow>, hints: Fields): SourceProduct {
  const { row, ambiguous, matchedBy } = resolveProductIdentity(candidates, hints)
  if (row) return { product: row, matchedBy }
  return { product: null, matchedBy: ambiguous ? `ambiguous:${matchedBy || 'identity'}` : '' }
}

const productsCalled = (name: string): ProductRow[] =>
  name
    ? statement<ProductRow>(
        state.db,
        `SELECT * FROM products WHERE pdv_fold(name) = ? AND ${forSale} ORDER BY id LIMIT 3`,
      ).all(foldSearchText(name))
    : []

/** A source item with the product that it means, under every name by which screens ask for it. */
export type SourceItem = Fields & { catalog_match_status: string; catalog_product?: DecoratedProductRow }

const most = 500

/** What the till needs to put the lines of a stored document into a cart. */
export function resolveSourceItems({ items }: { items?: unknown } = {}): SourceItem[] {
  const asked = listOf(items).slice(0, most)
  const found = asked.map(resolveSourceItem)
  const products = new Map(found.flatMap(({ product }) => (product ? [[product.id, product] as const] : [])))
  const decorated = new Map(decorateProductRows([...products.values()]).map(product => [product.id, product]))
  return asked.map((item, index) => {
    const { product, matchedBy } = found[index]!
    if (!product) return { ...item, catalog_match_status: matchedBy || 'missing' }
    return {
      ...item,
      ...productMarks(product),
      catalog_match_status: matchedBy,
      catalog_product: decorated.get(product.id)!,
    }
  })
}

function productMarks({ id, cloud_sync_key, barcode, sku }: ProductRow) {
  const [key, code, ownSku] = [textOf(cloud_sync_key), textOf(barcode), textOf(sku)]
  return {
    ...{ product_id: id, product_local_id: id, product_cloud_sync_key: key, cloud_sync_key: key },
    ...{ product_barcode: code, barcode: code, product_sku: ownSku, sku: ownSku },
  }
}
