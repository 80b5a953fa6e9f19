/*
 * Brings the photos that the cloud assigned to a product onto this computer and makes them its
 * main picture and gallery. Files are downloaded and checked first, then the product is read again
 * and written in one transaction with its audit entry. The older gallery table and the sync follow
 * after that commit. The tenant context is checked again after the waits, since the company could
 * have changed meanwhile.
 */
import { readFile } from 'node:fs/promises'
import { textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext } from '../../frame/tenant-context'
import { tableExists } from '../../frame/values'
import type { CloudRecord } from '../../server/request'
import { afterCatalogChange } from '../after-change'
import { decorateProductRow } from '../decorate'
import {
  downloadSharedCatalogImage,
  SHARED_CATALOG_IMAGE_SAFE_LIMITS as safeLimits,
  sharedCatalogImagePathMatchesHash,
} from '../images/shared-photo'
import { validateSharedCatalogWebpBuffer } from '../images/webp'
import { productById } from '../product-rows'
import { imageLibraryAssignmentImages, imageLibraryNextGallery, inShownOrder, type LibraryImage } from './images'
import { imageLibraryLocalProduct } from './product'

type Options = { canonicalSha256?: string; replace?: boolean; schedule?: boolean }
type StoredImage = LibraryImage & { path: string }

/**
 * Shows on this computer what the cloud linked to a product. Every photo is here and whole before the first word is
 * written: else the product keeps what it had.
 */
export async function applyImageLibraryAssignmentToLocal(
  productId: number,
  assignment: CloudRecord,
  context: TenantRequestContext,
  { canonicalSha256 = '', replace = true, schedule = true }: Options = {},
) {
  assertTenantRequestContext(context)
  imageLibraryLocalProduct(productId)
  // The order decides the roles: the first image becomes the main picture, the others the gallery.
  // A hash given by the caller goes before the assignment's.
  const images = inShownOrder(imageLibraryAssignmentImages(assignment), canonicalSha256 || assignment.canonicalSha256)
  if (!images.length) throw new Error('A Biblioteca não retornou nenhuma imagem WebP válida para este produto.')
  const stored: StoredImage[] = []
  // One after another; the first that fails throws, and the product's row is still untouched.
  for (const image of images) stored.push(await download(image, productId))
  const main = stored[0]!
  assertTenantRequestContext(context)
  const shown = imageLibraryLocalProduct(productId).image_path ?? ''
  // Compares the content of the shown file, not its path, so the same photo under another path
  // still counts as the same.
  const sameMain = await sharedCatalogImagePathMatchesHash(shown, main.downloadSha256, safeLimits)

  // From here on nothing is waited for: the product is as it was read.
  assertTenantRequestContext(context)
  const product = imageLibraryLocalProduct(productId)
  const gallery = imageLibraryNextGallery(
    product.storefront_gallery_json,
    stored.slice(1).map(({ imageUrl }) => imageUrl),
    replace,
  )
  const result = {
    productId,
    catalogKey: textOf(product.cloud_sync_key),
    gallery,
    canonicalSha256: main.imageSha256,
    downloadSha256: main.downloadSha256,
    imageSha256s: stored.map(({ imageSha256 }) => imageSha256),
  }
  const galleryText = JSON.stringify(gallery)
  // The hash was checked for the path read before the wait, so it only counts if the product still
  // has that path. When nothing differs, there is no write, audit entry or sync.
  if (sameMain && product.image_path === shown && (product.storefront_gallery_json || '[]') === galleryText)
    return { product: decorateProductRow(product), ...result, imagePath: shown, downloaded: 0, unchanged: true }

  const { db } = state
  db.transaction(() => {
    // Emptying the payload hash and sync time makes the row match unsentProduct again, and the old
    // picture's cloud address and hashes go with it.
    statement(
      db,
      `UPDATE products SET image_path = ?, storefront_gallery_json = ?, cloud_image_hash = '', cloud_image_signature = '',
         cloud_image_url = '', cloud_image_remove_pending = 0, cloud_payload_hash = '', cloud_synced_at = '',
         updated_at = ? WHERE id = ?`,
    ).run(main.path, galleryText, now(), productId)
    // The gallery's addresses stay out of the audit entry; the image hashes remain in it.
    const { gallery: _, ...told } = result
    audit(state.currentOperator?.id, 'image_library.product_applied', {
      ...told,
      imageWidth: main.imageWidth,
      imageHeight: main.imageHeight,
      replace,
      format: 'webp-validated',
      source: 'shared_webp_library',
    })
  }).immediate()
  // Runs after the commit and logs its own failures, so trouble in the older table doesn't undo
  // the product's new photos.
  persistLegacyProductGallery(
    productId,
    stored.slice(1).map(({ path }) => path),
    replace,
  )
  // With schedule false the caller has to see to the sync, for instance once for many products.
  if (schedule) scheduleImageLibraryProductSync([productId])
  return {
    product: decorateProductRow(productById(productId)!),
    ...result,
    imagePath: main.path,
    downloaded: stored.length,
    unchanged: false,
  }
}

async function download(image: LibraryImage, productId: number): Promise<StoredImage> {
  const path = await downloadSharedCatalogImage(image.imageUrl, image.downloadSha256, safeLimits)
  if (!path) throw new Error('Não foi possível baixar uma das imagens selecionadas.')
  const { width, height } = validateSharedCatalogWebpBuffer(await readFile(path), safeLimits)
  const { imageWidth, imageHeight } = image
  // A size that wasn't given is no mismatch. A wrong one is only logged, because the size measured
  // from the file is what gets stored.
  if ((imageWidth && imageWidth !== width) || (imageHeight && imageHeight !== height))
    appendRuntimeLog(
      `Biblioteca: dimensão informada ${imageWidth || '?'}x${imageHeight || '?'} corrigida para ${width}x${height} no produto ${productId}.`,
    )
  return { ...image, imageWidth: width, imageHeight: height, path }
}

/** Databases of older versions keep the gallery in a table of its own as well. */
function persistLegacyProductGallery(productId: number, paths: readonly string[], replace: boolean): void {
  if (!tableExists('product_gallery')) return
  const { db } = state
  try {
    db.transaction(() => {
      if (replace) statement(db, 'DELETE FROM product_gallery WHERE product_id = ?').run(productId)
      const present = statement<{ image_path: string; sort_order: number }>(
        db,
        'SELECT image_path, sort_order FROM product_gallery WHERE product_id = ?',
      ).all(productId)
      const seen = new Set(present.map(row => textOf(row.image_path).toLowerCase()))
      // New photos go after the highest position: after 0 and 4 comes 5. In an empty table the -1
      // makes the first one 0.
      let order = Math.max(-1, ...present.map(row => row.sort_order))
      for (const path of paths) {
        // Skips paths already in the table as well as repeats within the list, whatever their
        // capitals.
        if (seen.has(path.toLowerCase())) continue
        seen.add(path.toLowerCase())
        statement(
          db,
          'INSERT INTO product_gallery (product_id, image_path, sort_order, created_at) VALUES (?, ?, ?, ?)',
        ).run(productId, path, ++order, now())
      }
    }).immediate()
  } catch (error) {
    appendRuntimeLog(`Galeria legada do produto ${productId} pendente: ${messageOf(error)}`)
  }
}

export function scheduleImageLibraryProductSync(ids: readonly number[]): void {
  afterCatalogChange({
    ids,
    reason: 'das imagens da Biblioteca Compartilhada',
    source: 'image-library',
    marker: { imageLibrary: true },
    images: true,
  })
}
