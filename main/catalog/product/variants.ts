/*
 * Turns the variants that a form sends into drafts tied to their stored rows, checks them and
 * writes them as the variants of one product. `readVariants` must come first, since the later
 * steps trust the `id` and `before` that it sets. The save then compares drafts with stored rows
 * to decide whether stock was counted, lets `sharePortions` complete the drafts of a box, and
 * calls `storeVariants` inside its transaction. Drafts without a name travel along until that last
 * step, which leaves them out.
 */
import { cleanCatalogKey } from '../../../common/catalog/identity'
import { type Fields, idOf, isSet, numberOf, positive, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { parseProductAttributes, variantFractionStockInfo } from '../../../common/pricing/fractions'
import { statement } from '../../database/statements'
import { checkField } from '../../frame/field-refusal'
import { state } from '../../frame/state'
import { assertVariants } from '../codes/identity'
import { createVariantCloudSyncKey } from '../keys/product-binding'
import { addSize, differs, updateSize } from '../price-and-stock/sizes'
import type { ProductRow, VariantRow } from '../product-rows'
import { flagOf, type ProductDraft, typedNumber } from './rules'

/** A variant on its way into the catalog, with the stored one that it replaces. */
export type VariantDraft = ProductDraft & {
  /**
   * 0 means that no stored row was matched and the variant will be added; `before` is then
   * undefined.
   */
  id: number
  name: string
  active: 0 | 1
  stock: number
  before?: VariantRow
}

/**
 * The variants of a form. What it leaves out of one stays as it is stored: the form may know a part of it only, and its
 * stock may be older than the last sale.
 */
export function readVariants(list: readonly unknown[], stored: readonly VariantRow[]): VariantDraft[] {
  // Stored rows that no entry has claimed yet.
  const free = new Set(stored)
  // `delete` is true only the first time, so two entries can never claim one row.
  const take = (found: VariantRow | undefined) => (found && free.delete(found) ? found : undefined)
  const variants = list.map(recordOf)
  // Ids are settled for the whole list before anything is matched by code or name. Otherwise an
  // early entry without an id could take, by its name, a row that a later entry names by id.
  const byId = variants.map(variant => take(stored.find(({ id }) => id === idOf(variant.id))))
  return variants.map((variant, at) => {
    // One that was copied within the form brings the number of its original.
    const copied = !byId[at] && stored.some(({ id }) => id === idOf(variant.id))
    // A copy stays without a stored row and becomes a new variant, even if its name or code would
    // match another one.
    const before = byId[at] ?? (copied ? undefined : take(counterpart(variant, [...free])))
    // An undefined value would overwrite the stored one in the merge below. Null and empty text
    // are kept, as they mean that a field was cleared.
    const sent = Object.fromEntries(Object.entries(variant).filter(([, value]) => value !== undefined))
    // Without this the stored `attributes_json` would win over the attributes just sent.
    if (sent.attributes && !sent.attributes_json) sent.attributes_json = JSON.stringify(sent.attributes)
    const draft: ProductDraft = { ...before, ...sent }
    const name = textOf(draft.name)
    for (const figure of ['price', 'cost', 'stock']) {
      // A blank figure is left blank, so that a blank price or cost can later fall back to the
      // product's.
      if (!textOf(draft[figure])) continue
      draft[figure] = typedNumber(draft[figure])
      if (!Number.isFinite(draft[figure]))
        throw new Error(`Confira o preço, o custo e o estoque da variação “${name || 'sem nome'}”.`)
    }
    // A blank stock means unchanged, not zero; only a new variant starts at 0.
    const stock = textOf(draft.stock) ? numberOf(draft.stock) : (before?.stock ?? 0)
    // The id comes from the matched row and not from the form, so an unknown id leads to a new
    // variant instead of an update of nothing.
    return { ...draft, id: before?.id ?? 0, name, active: flagOf(draft.active ?? 1), stock, before }
  })
}

/**
 * A barcode decides before a SKU, and a SKU before a name. Capitals are ignored and blank text
 * matches nothing. The caller passes only unclaimed rows.
 */
function counterpart(variant: Fields, stored: readonly VariantRow[]): VariantRow | undefined {
  const same = (field: 'barcode' | 'sku' | 'name') => {
    const text = textOf(variant[field]).toLowerCase()
    return text ? stored.find(row => textOf(row[field]).toLowerCase() === text) : undefined
  }
  return same('barcode') ?? same('sku') ?? same('name')
}

/**
 * A draft without a stored row counts as changed, whatever its figures.
 */
export const variantFigureChanged = (drafts: readonly VariantDraft[], figure: 'price' | 'cost' | 'stock'): boolean =>
  drafts.some(({ before, ...draft }) => !before || differs(before[figure], numberOf(draft[figure])))

/**
 * The count reveals a removed size. If one is removed and another added, the count stays equal,
 * but the new draft has no `before` and is found by the second test.
 */
export const variantStockChanged = (drafts: readonly VariantDraft[], stored: readonly VariantRow[]): boolean =>
  drafts.filter(({ name }) => name).length !== stored.length || variantFigureChanged(drafts, 'stock')

/** Every portion takes its content from the one stock of its product, so each must say how much that is. */
export function sharePortions(product: Fields, drafts: readonly VariantDraft[]): void {
  for (const draft of drafts) {
    // An inactive portion is not sold and may lack its content.
    if (!draft.active) continue
    const portion = variantFractionStockInfo(product, draft)
    if (!portion.enabled)
      throw new Error(
        `Informe quanto a variação “${draft.name || 'sem nome'}” consome do estoque único (por exemplo, 200 ml ou 300 ml).`,
      )
    // Changes the draft in place, and `columnsOf` reads it later. A content found only in the
    // name, such as 300 in `Copo 300 ml`, is thereby stored as a figure.
    draft.attributes_json = JSON.stringify({
      ...portion.attributes,
      fraction_quantity: portion.quantity,
      fraction_unit: portion.unit,
      shared_stock: 1,
    })
  }
}

/** Sizes and colours of clothes: each pair once, and each with a name. */
function assertGrid(drafts: readonly VariantDraft[]): void {
  const pairs = new Set<string>()
  for (const draft of drafts) {
    const { size, color, credit_price } = parseProductAttributes(draft)
    // Plain variants without size, colour or credit price are not part of a grid. One that has any
    // of these but no name is refused here, which is why this check gets the drafts before
    // nameless ones are dropped.
    if (![size, color, credit_price].some(value => textOf(value))) continue
    if (!draft.name) throw new Error('Informe o nome, tamanho ou cor de cada variação.')
    if (textOf(credit_price) && !(typedNumber(credit_price) >= 0))
      throw new Error(`Preço a prazo inválido na variação ${draft.name}.`)
    const pair = [size, color].map(value => textOf(value).toLowerCase())
    // Inactive variants may repeat a pair. One half is enough to form a pair, so two active ones
    // with only size M also clash.
    if (!draft.active || !pair.some(Boolean)) continue
    if (pairs.has(pair.join('\n'))) throw new Error(`Tamanho e cor repetidos: ${draft.name}.`)
    pairs.add(pair.join('\n'))
  }
}

type Columns = Omit<VariantRow, 'id' | 'cloud_image_signature' | 'cloud_image_hash' | 'cloud_image_url'>

/**
 * Needs the product with the figures of this save, because portions and blank fields derive from
 * them. With cost 0.01 and stock 1000, a portion of 300 costs 3 and has a stock of 3. The tiny
 * amount added before dividing keeps rounding errors from losing a portion: 0.3 / 0.1 gives
 * 2.9999999999999996, which would otherwise be floored to 2.
 */
function columnsOf(product: ProductRow, draft: VariantDraft, position: number, stamp: string): Columns {
  const portion = variantFractionStockInfo(product, draft)
  // The quantity price is switched on by its value alone, whatever flag the draft carries.
  const value = positive(draft.quantity_price_value)
  return {
    product_id: product.id,
    cloud_sync_key: keyOf(product, draft),
    name: draft.name,
    sku: textOf(draft.sku),
    barcode: textOf(draft.barcode) || null,
    image_path: textOf(draft.image_path),
    attributes_json: JSON.stringify(parseProductAttributes(draft)),
    cost: textOf(draft.cost) ? positive(draft.cost) : product.cost * (portion.enabled ? portion.stockMultiplier : 1),
    price: variantPrice(product, draft),
    stock: portion.enabled
      ? Math.max(0, Math.floor((product.stock + 0.0000005) / portion.stockMultiplier))
      : draft.stock,
    min_stock: portion.enabled ? 0 : positive(draft.min_stock),
    quantity_price_override: isSet(draft.quantity_price_override) ? 1 : 0,
    quantity_price_enabled: value > 0 ? 1 : 0,
    quantity_price_min: Math.max(1, Math.trunc(numberOf(draft.quantity_price_min) || 6)),
    quantity_price_mode: draft.quantity_price_mode === 'discount' ? 'discount' : 'fixed',
    quantity_price_value: value,
    active: draft.active,
    sort_order: position,
    created_at: textOf(draft.created_at) || stamp,
    updated_at: stamp,
  }
}

/** A variant without a price of its own costs what its product costs. */
export const variantPrice = (product: Fields, variant: Fields): number =>
  positive(variant.price) || positive(product.price)

/** A copy within the form brings the key of its original, which only one of them can have. */
function keyOf(product: ProductRow, draft: VariantDraft): string {
  const own = cleanCatalogKey(draft.cloud_sync_key || draft.catalogKey || draft.catalog_key)
  // If the form sent the key blank, a matched row still keeps its stored one.
  const key = own || (draft.id ? cleanCatalogKey(draft.before?.cloud_sync_key) : '')
  const holder = statement(
    state.db,
    "SELECT 1 FROM product_variants WHERE cloud_sync_key = ? AND trim(COALESCE(cloud_sync_key, '')) <> '' AND id <> ?",
  )
  // For a new variant the id is 0, so any row that has the key counts as its holder and a fresh
  // key is made.
  if (key && !holder.get(key, draft.id)) return key
  const { name, sku, barcode } = draft
  return createVariantCloudSyncKey(product.id, { name, sku, barcode })
}

/** Replaces a product's variants by these. Runs inside the save's transaction, after the product itself is stored. */
export function storeVariants(product: ProductRow, drafts: readonly VariantDraft[], stamp: string): number {
  const { db } = state
  // The columns, keys included, are worked out before any row is deleted, so a key of a variant
  // about to go still counts as taken. Positions are counted after nameless drafts are dropped and
  // leave no gaps.
  const rows = drafts
    .filter(({ name }) => name)
    .map((draft, at) => ({ id: draft.id, ...columnsOf(product, draft, at, stamp) }))
  // All checks come before the first write to the variants.
  checkField('variants', () => {
    assertGrid(drafts)
    assertOwnCodes(product, rows)
    assertVariants(product, product.id, rows)
  })

  // New variants have id 0 and are filtered from the list. An empty list therefore deletes every
  // variant of the product.
  statement(db, 'DELETE FROM product_variants WHERE product_id = ? AND id NOT IN (SELECT value FROM json_each(?))').run(
    product.id,
    JSON.stringify(rows.map(({ id }) => id).filter(Boolean)),
  )
  // Two variants may have changed codes with each other.
  statement(db, "UPDATE product_variants SET sku = '', barcode = NULL WHERE product_id = ?").run(product.id)
  // New drafts share the key 0, which is harmless because only rows with an id are looked up.
  const stored = new Map(drafts.map(({ id, before }) => [id, before]))
  for (const { id, ...columns } of rows) {
    if (id) updateSize(stored.get(id)!, columns, stamp)
    else addSize(columns, stamp)
  }
  return rows.length
}

function assertOwnCodes(product: ProductRow, rows: readonly (Columns & { id: number })[]): void {
  // The product is already stored, so this compares with its new barcode.
  const main = rows.find(({ barcode }) => barcode && barcode === product.barcode)
  if (main)
    throw new Error(
      `O código de barras principal também foi informado na variação “${main.name}”. Use um código diferente em cada item.`,
    )
  // SKUs are compared without regard to capitals, barcodes exactly.
  const seen = { barcode: new Set<string>(), sku: new Set<string>() }
  for (const { product_id, barcode, sku } of rows) {
    if (barcode && seen.barcode.has(barcode)) throw new Error(`Código de barras repetido na grade: ${barcode}.`)
    if (sku && seen.sku.has(sku.toLowerCase())) throw new Error(`SKU repetido na grade: ${sku}.`)
    if (sku) seen.sku.add(sku.toLowerCase())
    if (!barcode) continue
    seen.barcode.add(barcode)
    // Variants of this product are left out, as their old codes are about to be replaced and
    // repeats within the list are caught by `seen`.
    const variant = statement<{ name: string }>(
      state.db,
      "SELECT name FROM product_variants WHERE barcode = ? AND barcode IS NOT NULL AND trim(barcode) <> '' AND product_id <> ?",
    ).get(barcode, product_id)
    if (variant) throw new Error(`O código de barras ${barcode} já pertence à grade “${variant.name}”.`)
    // This product needs no exception: its current barcode was refused above, and one it has just
    // given up is free for a variant.
    const owner = statement<{ name: string }>(state.db, 'SELECT name FROM products WHERE barcode = ?').get(barcode)
    if (owner) throw new Error(`O código de barras ${barcode} já pertence ao produto “${owner.name}”.`)
  }
}
