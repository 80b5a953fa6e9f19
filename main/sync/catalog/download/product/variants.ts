/*
 * Brings the stored sizes and colours of one product into line with a received list. The work goes
 * in three steps that depend on their order: matchVariants pairs both sides, freeMovedVariantCodes
 * deletes what is gone and clears codes that change, and applySharedCatalogVariants writes the
 * rows. The plan made first travels through all three and keeps the stored rows as they were read,
 * even after their codes were cleared in the database. A shorter path beside it compares and
 * writes stock alone.
 */
import { cleanCatalogKey, resolveVariantIdentity } from '../../../../../common/catalog/identity'
import { type Fields, isSet, listOf, numberOf, positive, textOf } from '../../../../../common/fields'
import { recordOf } from '../../../../../common/json'
import { normalizeSha256 } from '../../../../../common/text'
import { identityConflict } from '../../../../catalog/codes/identity'
import { makeCodesFit } from '../../../../catalog/codes/repair'
import { sharedCatalogImageSignature } from '../../../../catalog/images/photo-signature'
import { sharedCatalogHttpsImageUrl } from '../../../../catalog/images/shared-photo'
import { createVariantCloudSyncKey } from '../../../../catalog/keys/product-binding'
import { receiveSize } from '../../../../catalog/price-and-stock/received'
import type { VariantRow } from '../../../../catalog/product-rows'
import { productVariants } from '../../../../database/schema/catalog'
import { statement } from '../../../../database/statements'
import { updateRow } from '../../../../database/write-row'
import { appendRuntimeLog } from '../../../../frame/runtime-log'
import { state } from '../../../../frame/state'
import { readNumber } from './columns'
import { differing } from './differing'

export const storedVariants = (productId: number): VariantRow[] =>
  statement<VariantRow>(state.db, 'SELECT * FROM product_variants WHERE product_id = ? ORDER BY id').all(productId)

/** A number in `id` is another computer's and says nothing here. */
const keyOf = (variant: Fields): string => {
  // The first value with text wins, even if cleanCatalogKey then makes nothing of it; the later
  // ones are not tried.
  const named = [variant.catalogKey, variant.catalog_key, variant.cloud_sync_key]
  const known = [...named, recordOf(variant.attributes).__pdv_cloud_sync_key, variant.id]
  return cleanCatalogKey(known.find(value => textOf(value)))
}

const marksOf = (variant: Fields) => ({
  variantCatalogKey: keyOf(variant),
  barcode: variant.barcode,
  sku: variant.sku,
  name: variant.name,
})

/**
 * The position counts nameless entries too: in P, nameless, M the last one has 2. It becomes the
 * sort order where none was received.
 */
type Match = { received: Fields; key: string; stored: VariantRow | null; position: number }
export type VariantMatches = { matches: Match[]; gone: VariantRow[] }

/**
 * Which size or colour here is which of the received ones, and which the sender no longer has. Null where it said nothing
 * of them.
 */
export function matchVariants(productId: number, received: unknown): VariantMatches | null {
  // An empty array is a statement as well: nothing matches, and every stored size ends up in gone.
  if (!Array.isArray(received)) return null
  // A stored row leaves this set once it is matched, so two received sizes can't both claim it.
  // What remains at the end is what the sender no longer has. Product id 0 has no rows to offer.
  const free = new Set(productId ? storedVariants(productId) : [])
  const matches: Match[] = []
  let unclear = false
  listOf(received).forEach((variant, position) => {
    const name = textOf(variant.name)
    if (!name) return
    const key = keyOf(variant)
    // A received key rules out rows that carry a different one, so a size bound elsewhere isn't
    // taken over because its name is the same. Rows without a key stay eligible, and without a
    // received key every free row does.
    const candidates = [...free].filter(row => !key || ['', key].includes(cleanCatalogKey(row.cloud_sync_key)))
    const { row, ambiguous } = resolveVariantIdentity(candidates, marksOf(variant), {
      activeOnly: false,
      allowUnverifiedLocalId: false,
    })
    if (ambiguous) {
      // One unclear size keeps all unmatched rows from being deleted, including one that the
      // sender really dropped. That one goes with the next list in which everything can be told.
      unclear = true
      appendRuntimeLog(
        `Variação “${name}” ficou pendente porque há mais de um SKU/nome local possível no produto ${productId}.`,
      )
      return
    }
    if (row) free.delete(row)
    matches.push({ received: variant, key, stored: row, position })
  })
  // One of the others may be the one that could not be told.
  return { matches, gone: unclear ? [] : [...free] }
}

/**
 * Codes that move between a product and its sizes, or from one size to another, are free before anybody takes them: the
 * database refuses a code that two have, were it for a moment.
 */
export function freeMovedVariantCodes({ matches, gone }: VariantMatches, keepsBarcodes = false): void {
  // This has to run before applySharedCatalogVariants. If P goes from 10 to 20 and M from 20 to
  // 10, writing P first would meet M's 20; with both cleared, either order works.
  const { db } = state
  for (const { id } of gone) statement(db, 'DELETE FROM product_variants WHERE id = ?').run(id)
  for (const { stored, received } of matches) {
    const [barcode, sku] = [textOf(received.barcode), textOf(received.sku)]
    // An empty received barcode clears the stored one unless barcodes are to be kept. The SKU
    // below has no such exception.
    if (stored?.barcode && barcode !== stored.barcode && (barcode || !keepsBarcodes))
      updateRow(db, productVariants, stored.id, { barcode: null })
    if (stored?.sku && sku !== stored.sku) updateRow(db, productVariants, stored.id, { sku: '' })
  }
}

export type VariantOptions = {
  stamp: string
  /**
   * False keeps the stock of a size that is already here; a new size takes the received one in
   * either case.
   */
  remoteStock: boolean
  /** Photos of this computer's own stay when the cloud has none. */
  isHost: boolean
  /**
   * Nothing but true lets photoColumns take over a new photo signature.
   */
  uploadAccepted?: boolean | undefined
  /**
   * Has to agree with keepsBarcodes of freeMovedVariantCodes. If only this one were set, the
   * barcode would be cleared there, then compare as unchanged with the row read earlier, and with
   * no other difference it would not be written back.
   */
  preserveExistingBarcodes?: boolean | undefined
}

/** Makes the product's sizes and colours those that were received. Answers whether anything changed. */
export function applySharedCatalogVariants(productId: number, plan: VariantMatches, options: VariantOptions): boolean {
  // The gone rows were deleted by freeMovedVariantCodes; here they only count as a change.
  let changed = plan.gone.length > 0
  for (const match of plan.matches) {
    const { stored } = match
    const row = variantRow(productId, match, options)
    const differ = stored ? differing(stored, row) : row
    // A size without differences isn't written, so its updated_at stays as it was.
    if (!Object.keys(differ).length) continue
    changed = true
    // The other holder has to lose the key before this row takes it.
    if (row.cloud_sync_key !== stored?.cloud_sync_key) detachKey(productId, row.cloud_sync_key, stored, options.stamp)
    // Id 0 stands for a size not stored yet and excludes nobody from the search. The difference
    // was taken before this step, which is why the write below reads both codes from the row
    // again.
    if ('barcode' in differ || 'sku' in differ) {
      makeCodesFit(row, { kind: 'variant', id: stored?.id ?? 0, key: row.cloud_sync_key })
      assertBarcodeIsFree(row.barcode, stored?.id ?? 0)
    }
    if (stored)
      receiveSize(stored.id, {
        ...differ,
        // Both may have been set aside a moment ago.
        sku: row.sku,
        barcode: row.barcode,
        updated_at: options.stamp,
      })
    else receiveSize(undefined, { ...row, created_at: options.stamp, updated_at: options.stamp })
  }
  return changed
}

function variantRow(productId: number, { received, key, stored, position }: Match, options: VariantOptions) {
  // An unreadable amount keeps the stored one, or 0 for a new size, and a negative one becomes 0.
  // With 10 stored, an unreadable price gives 10 and -3 gives 0.
  const amount = (name: 'cost' | 'price' | 'min_stock' | 'quantity_price_value') => {
    const read = readNumber(received[name])
    return read === undefined ? (stored?.[name] ?? 0) : Math.max(0, read)
  }
  // The received key comes first, then the one the row has already, and a new one is made only
  // where both are empty.
  const ownKey = cleanCatalogKey(stored?.cloud_sync_key)
  // Unlike the amounts, stock may be negative. With 5 stored and 4 received, remoteStock decides
  // between 4 and 5; an unreadable value leaves 5.
  const receivedStock = readNumber(received.stock)
  const attributes = recordOf(received.attributes)
  return {
    product_id: productId,
    cloud_sync_key: key || ownKey || createVariantCloudSyncKey(productId, { ...received, id: 0 }),
    name: textOf(received.name),
    sku: textOf(received.sku),
    barcode: textOf(received.barcode) || (options.preserveExistingBarcodes && textOf(stored?.barcode)) || null,
    ...photoColumns(received, stored, options),
    attributes_json: JSON.stringify(attributes),
    cost: amount('cost'),
    price: amount('price'),
    stock: (options.remoteStock || !stored ? receivedStock : undefined) ?? stored?.stock ?? 0,
    min_stock: amount('min_stock'),
    quantity_price_override: numberOf(received.quantity_price_override) === 0 ? 0 : 1,
    quantity_price_enabled: numberOf(received.quantity_price_enabled) === 0 ? 0 : 1,
    quantity_price_min: Math.max(1, positive(received.quantity_price_min) || 6),
    quantity_price_mode: received.quantity_price_mode === 'discount' ? 'discount' : 'fixed',
    quantity_price_value: amount('quantity_price_value'),
    active: isSet(received.active ?? 1) ? 1 : 0,
    sort_order: readNumber(received.sort_order) ?? position,
  }
}

function photoColumns(received: Fields, stored: VariantRow | null, { isHost, uploadAccepted }: VariantOptions) {
  const path = textOf(stored?.image_path)
  const url = sharedCatalogHttpsImageUrl(received.imageUrl || received.image_path)
  const hash = normalizeSha256(received.imageSha256 || received.image_sha256)
  const signature = sharedCatalogImageSignature(path)
  const known = textOf(stored?.cloud_image_signature)
  // Without an address and a hash the cloud has no photo, so the path here is emptied along with
  // the cloud columns. On the Host a photo with a signature stays.
  if (!url && !hash && !(isHost && signature))
    return { image_path: '', cloud_image_signature: '', cloud_image_hash: '', cloud_image_url: '' }
  const sent = textOf(received.imageSignature || received.image_signature)
  // The signature is noted as accepted only if the photo here is still the one that was sent. If
  // it was replaced during the upload, the former signature stays and the two differ.
  const accepted = uploadAccepted === true && url !== '' && hash !== '' && signature !== '' && signature === sent
  return {
    image_path: path,
    cloud_image_signature: accepted ? signature : known,
    cloud_image_hash: hash,
    cloud_image_url: url,
  }
}

/** A key names one variant: whoever else has it keeps everything but that. */
function detachKey(productId: number, key: string, own: VariantRow | null, stamp: string): void {
  // The search covers all products, since a key may have been left on a size of another one. An
  // empty key finds nobody, although many rows have one.
  const holder = statement<{ id: number }>(
    state.db,
    "SELECT id FROM product_variants WHERE cloud_sync_key = ? AND trim(COALESCE(cloud_sync_key,''))<>'' AND id <> ?",
  ).get(key, own?.id ?? 0)
  if (!holder) return
  updateRow(state.db, productVariants, holder.id, {
    cloud_sync_key: '',
    cloud_image_hash: '',
    cloud_image_signature: '',
    cloud_image_url: '',
    updated_at: stamp,
  })
  appendRuntimeLog(
    `Variação canônica reassociada ao produto ${productId}; vínculo legado ${holder.id} foi preservado sem bloquear a sincronização.`,
  )
}

function assertBarcodeIsFree(barcode: string | null, own: number): void {
  if (!barcode) return
  // Asks the sizes of all products, not only of this one. The refusal below may come after earlier
  // sizes of the same list were written, so a caller that wants all or nothing needs a transaction
  // around the whole list.
  const holder = statement<{ id: number; gone: number }>(
    state.db,
    `SELECT v.id, COALESCE(p.deleted_at, '') <> '' AS gone FROM product_variants v JOIN products p ON p.id = v.product_id
     WHERE v.barcode = ? AND v.barcode IS NOT NULL AND trim(v.barcode)<>'' AND v.id <> ?`,
  ).get(barcode, own)
  if (!holder) return
  // A product that is gone sells nothing under its codes.
  if (holder.gone) updateRow(state.db, productVariants, holder.id, { barcode: null })
  else
    throw identityConflict(
      `Código de barras da variação já pertence ao cadastro ${holder.id}. Nenhum código foi removido.`,
    )
}

/** The sizes whose stock here is another than the received one. */
export function otherVariantStocks(productId: number, received: unknown): { id: number; stock: number }[] {
  // The database isn't asked when no sizes were received.
  const variants = listOf(received)
  const stored = variants.length ? storedVariants(productId) : []
  return variants.flatMap(variant => {
    const stock = readNumber(variant.stock)
    if (!textOf(variant.name) || stock === undefined) return []
    const found = { activeOnly: false, allowUnverifiedLocalId: false }
    const { row } = resolveVariantIdentity(stored, marksOf(variant), found)
    // The tolerance is half of the sixth decimal place: 5 and 5.0000001 count as the same stock, 5
    // and 5.001 don't.
    return row && Math.abs(row.stock - stock) >= 0.0000005 ? [{ id: row.id, stock }] : []
  })
}

/** For a product whose other data here are newer. Answers how many sizes have another stock now. */
export function applySharedCatalogVariantStockOnly(productId: number, received: unknown): number {
  // Only the differing sizes are written, and with nothing but their stock, so newer names, codes
  // and prices here survive.
  const others = otherVariantStocks(productId, received)
  for (const { id, stock } of others) receiveSize(id, { stock })
  return others.length
}
