import { resolveProductIdentity } from '../../common/catalog/identity'
import { type Fields, idOf, isSet, listOf, textOf } from '../../common/fields'
import { grouped } from '../../common/grouped'
import { tableVariantIdentity521 } from '../../common/selling/table-variant'
import { foldSearchText } from '../../common/text'
import { type DecoratedProductRow, decorateProductRows } from '../catalog/decorate'
import { forSale, type ProductRow, productById } from '../catalog/product-rows'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { localProductIdentityCandidates } from '../sale/pricing/identity'
import type { TableItem } from './types'

/*
 * Which stored row a line of the till continues, and which product of the catalog it means today. Ids of products and
 * variants differ between computers, and products are deleted while a tab is open.
 */

const wholeId = (value: unknown): number => (Number.isSafeInteger(Number(value)) ? Math.max(0, Number(value)) : 0)

/** "table-item:12" and "table-row:12:3" name row 12. */
export const tableItemIdFromLineKey = (key: unknown): number =>
  wholeId(/^table-(?:item|row):(\d+)(?::|$)/i.exec(textOf(key))?.[1])

const ownId = (line: Fields) => wholeId(line.tableItemId || line.table_item_id)
const keyId = (line: Fields) => tableItemIdFromLineKey(line.lineKey || line.line_key)

/** Every stored row that the lines name: their own, and those of the goods whose containers they charge. */
export function collectTableItemReferenceIds(lines: readonly Fields[]): number[] {
  const source = (line: Fields) => wholeId(line.returnableSourceTableItemId || line.returnable_source_table_item_id)
  const ids = lines.flatMap(line => [ownId(line), keyId(line), source(line)])
  return [...new Set(ids)].filter(id => id > 0)
}

/** What makes two lines the same dish. Quantity, price and time are not part of it. */
export function stableTableItemIdentity(line: Fields): string {
  const variant = tableVariantIdentity521(line)
  return [
    idOf(line.productId || line.product_id),
    variant.variant_cloud_sync_key || variant.variant_sku || variant.variant_barcode || variant.variant_id || '',
    textOf(line.fraction_mode || line.fractionMode),
    textOf(line.name || line.item_name).toLowerCase(),
    textOf(line.notes).toLowerCase(),
    isSet(line.returnableCharge ?? line.returnable_charge) ? 1 : 0,
    idOf(line.returnableSourceProductId || line.returnable_source_product_id),
  ].join('|')
}

type TabLine = Fields & { tableItemId?: unknown; addedAt?: unknown; addedAtProvided?: unknown; productId?: unknown }

/**
 * A till that never heard that its order was stored sends it again. It gives each line the moment at which it was typed, and
 * nobody types the same product twice in one.
 */
export const isUnheard = (line: TabLine, row: Pick<TableItem, 'created_at' | 'product_id'>): boolean =>
  line.addedAtProvided === true && line.addedAt === row.created_at && idOf(line.productId) === idOf(row.product_id)

/**
 * Gives each line the stored row that it continues, oldest rows first; a row is continued once. Where the till's ids are
 * complete, the same dish ordered again is a new row: then nothing is matched by identity.
 */
export function reconcileTableItemReferences<Line extends TabLine>(
  lines: Line[],
  stored: readonly TableItem[],
  { matchByIdentity = true } = {},
): Line[] {
  const free = new Map(stored.map(row => [row.id, row]))
  const same = new Map(grouped(stored, stableTableItemIdentity))
  const alike = (line: Line) => {
    if (matchByIdentity) return same.get(stableTableItemIdentity(line))?.find(({ id }) => free.has(id))
    return ownId(line) ? undefined : [...free.values()].find(row => isUnheard(line, row))
  }
  for (const line of lines) {
    const row = free.get(ownId(line)) ?? free.get(keyId(line)) ?? alike(line)
    if (!row) continue
    free.delete(row.id)
    line.tableItemId = row.id
    if (line.addedAtProvided === false) line.addedAt = row.created_at
  }
  return lines
}

/** The first of several names that says anything: each kind of document has its own. */
const first = (item: Fields, ...names: string[]): string => names.map(name => textOf(item[name])).find(Boolean) ?? ''

export type SourceProduct = { product: ProductRow | null; matchedBy: string }

/** The product that a stored line means today: by its id, else by its marks, never a guess. */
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
  const candidates = localProductIdentityCandidates(hints, { activeOnly: true })
  const { row, ambiguous, matchedBy } = resolveProductIdentity(candidates, hints)
  if (row) return { product: row, matchedBy }
  const named = productsCalled(hints.name)
  if (named.length === 1) return { product: named[0]!, matchedBy: 'foldedName' }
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
