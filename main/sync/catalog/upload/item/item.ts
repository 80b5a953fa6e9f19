/*
 * Turns one product row, its variants and the photos prepared for it into the item that goes to
 * the cloud, paired with a note of the state it was built from. The builder is made once for a
 * batch and its function called once for each product, so they share one reckoning of the unsent
 * sales. Each build weighs the product against the revision and hash kept in its row and gives
 * null when there is nothing to tell. Only a stock that replaces the cloud's passes through that
 * reckoning.
 */
import { cleanCatalogKey } from '../../../../../common/catalog/identity'
import { subtractPendingStockOverlay } from '../../../../../common/catalog/stock-overlay'
import { textOf } from '../../../../../common/fields'
import { sharedCatalogImageSignature } from '../../../../catalog/images/photo-signature'
import { type ProductRow, productById, type VariantRow } from '../../../../catalog/product-rows'
import { backgroundMutationRevision } from '../../../../changes/schedule'
import { statement } from '../../../../database/statements'
import { now } from '../../../../frame/clock'
import { failureCode, messageOf } from '../../../../frame/failure'
import { appendRuntimeLog } from '../../../../frame/runtime-log'
import { getSetting } from '../../../../frame/settings'
import { sha256 } from '../../../../frame/sha256'
import { state } from '../../../../frame/state'
import { stockCounts } from '../../../../stock/absolute-stock'
import { stockOverlayAckRevision } from '../../../push/stock/ack-revision'
import { stockModeForUpload } from '../../../push/stock/travel'
import { pendingLocalCatalogStockOverlay } from '../../download/overlay'
import { type CatalogRecord, sharedCatalogMetadataHash, sharedCatalogPayload, variantsInOrder } from '../../payload'
import type { SentProduct } from '../sent'
import { type ItemPhoto, photosAreSent } from './photos'

/**
 * The item travels; `sent` stays here, filed under the item's catalogKey in batch.ts so that the
 * answer can be matched with it.
 */
export type BuiltProduct = { item: Record<string, unknown> & { catalogKey: string }; sent: SentProduct }

/**
 * Builds what the cloud is told of a product; null when it knows all of it. What moved the stock that is sent is settled
 * in the same transaction: it travels once.
 */
export function itemBuilder(force: boolean): (id: number, photos: readonly ItemPhoto[]) => BuiltProduct | null {
  const withSalesToCome = salesToCome()
  return (id, photos) => {
    try {
      // The build is synchronous, as a transaction can't span an await; that is why the photos are
      // prepared beforehand and handed in. An error undoes what the build had written.
      return state.db.transaction(() => build(id, photos, force, withSalesToCome))()
    } catch (error) {
      // A recipe with a bad component costs only its own product, which is logged and skipped. Any
      // other error ends the whole batch.
      if (!failureCode(error).startsWith('RECIPE_COMPONENT_')) throw error
      appendRuntimeLog(`Catálogo: ${messageOf(error)} O restante dos produtos continuará sincronizando.`)
      return null
    }
  }
}

function build(
  id: number,
  photos: readonly ItemPhoto[],
  force: boolean,
  withSalesToCome: (key: string, record: CatalogRecord) => CatalogRecord,
): BuiltProduct | null {
  const product = productById(id)
  const catalogKey = cleanCatalogKey(product?.cloud_sync_key)
  if (!product || !catalogKey) return null
  const variants = variantsInOrder(id)
  const record = sharedCatalogPayload(product, variants)
  const metadataHash = sharedCatalogMetadataHash(record)
  const deleted = textOf(product.deleted_at) !== ''
  const removeImage = product.cloud_image_remove_pending === 1
  const stockMode = stockModeForUpload(product)
  // A deleted product that is still marked active goes out even when its hash matches.
  const changed =
    force ||
    product.cloud_revision === 0 ||
    stockMode === 'replace' ||
    metadataHash !== product.cloud_payload_hash ||
    (deleted && product.active !== 0)
  // A pending photo removal or a wanted photo is reason enough to send a product that is otherwise
  // unchanged.
  if (!changed && !removeImage && !photos.length) {
    noteNoNews(product, variants)
    return null
  }

  const clearedBarcode = record.barcode ? '' : getSetting(`catalog_barcode_clear:${catalogKey}`)
  // Both hashes in `sent` come from the record as it is here, not from the one with waiting sales
  // put back.
  return {
    item: {
      catalogKey,
      baseRevision: product.cloud_revision,
      updatedAt: product.updated_at || now(),
      deleted,
      deletedAt: textOf(product.deleted_at),
      stockMode,
      product: stockMode === 'replace' ? withSalesToCome(catalogKey, record) : record,
      ...(clearedBarcode && { clearBarcode: clearedBarcode }),
      ...(removeImage && { removeImage }),
      ...photoFields(photos),
    },
    sent: {
      productId: id,
      updatedAt: textOf(product.updated_at),
      deleted,
      active: product.active === 0 ? 0 : 1,
      metadataHash,
      localStateHash: sha256(JSON.stringify(record)),
      imageSignature: sharedCatalogImageSignature(product.image_path),
      removeImage,
      stockCounts: stockMode === 'replace' ? stockCounts(id) : null,
    },
  }
}

/** A sale has touched the product, or an edit that was taken back. Else it would look as if it waited for ever. */
function noteNoNews(product: ProductRow, variants: readonly VariantRow[]): void {
  // Synced at 10:00, a variant touched at 10:05, same hash: the stamp moves to now, and that
  // variant no longer makes its product look changed. While a photo is lacking, say one that
  // couldn't be prepared, the stamp stays and the product remains pending.
  const since = textOf(product.cloud_synced_at)
  const rows = [product, ...variants]
  if ((since && rows.every(row => row.updated_at <= since)) || !photosAreSent(rows)) return
  statement(state.db, 'UPDATE products SET cloud_synced_at = ? WHERE id = ?').run(now(), product.id)
}

function photoFields(photos: readonly ItemPhoto[]) {
  const variantImages = photos.flatMap(({ part, variant }) =>
    variant
      ? {
          ...part,
          variantRef: String(variant.id),
          variantName: textOf(variant.name),
          variantSku: textOf(variant.sku),
          variantBarcode: textOf(variant.barcode),
        }
      : [],
  )
  // The product's own photo lies flat in the item, those of variants in a list. Without variant
  // photos the list is left out, not sent empty.
  return { ...photos.find(photo => !photo.variant)?.part, ...(variantImages.length && { variantImages }) }
}

/**
 * Sales that the cloud doesn't have yet take their goods from its stock when they arrive, so a whole stock is sent as if
 * they had not been. Which ones these are changes while products are built.
 */
function salesToCome(): (key: string, record: CatalogRecord) => CatalogRecord {
  let seen = ''
  let waiting: ReturnType<typeof pendingLocalCatalogStockOverlay> | undefined
  return (key, record) => {
    const last = statement<number>(
      state.db,
      "SELECT id FROM sales WHERE COALESCE(synced_at, '') = '' ORDER BY id DESC LIMIT 1",
    )
      .pluck()
      .get()
    if (!last) return record
    // With sale 57 and revisions 12 and 3 this reads '57:12:3'. A sale 58 made between two
    // products changes it, so the next product gets a fresh overlay; otherwise the last one is
    // used again.
    const mark = [last, backgroundMutationRevision(), stockOverlayAckRevision()].join(':')
    if (!waiting || mark !== seen) {
      waiting = pendingLocalCatalogStockOverlay()
      seen = mark
    }
    // Of 10 pieces, 2 are sold in a sale not sent yet: the row says 8, but 10 go up, and the sale
    // brings the cloud to 8 when it arrives. Sent as 8, the stock would lose them twice.
    return subtractPendingStockOverlay(record, waiting.get(key)).payload
  }
}
