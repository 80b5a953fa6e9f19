import { sharedCatalogImageSignature } from '../../../../catalog/images/photo-signature'
import { type PhotoUpload, sharedCatalogImageUpload } from '../../../../catalog/images/photo-upload'
import { productById, type VariantRow } from '../../../../catalog/product-rows'
import { variantsInOrder } from '../../payload'

export type PhotoPart = PhotoUpload & { sourceSignature: string }

/** A photo that goes up with its product; without a variant it is the product's own. */
export type ItemPhoto = { part: PhotoPart; variant?: VariantRow }

type Pictured = { image_path: string | null; cloud_image_signature: string | null; cloud_image_url: string | null }

/** The cloud lacks the photo, or has the one before it. */
function isWanted(row: Pictured, signature: string, force = false): boolean {
  return signature !== '' && (force || signature !== row.cloud_image_signature || !row.cloud_image_url)
}

/** Whether the cloud has the photos of a product and its variants as they are in their files. */
export const photosAreSent = (rows: readonly Pictured[]): boolean =>
  rows.every(row => !isWanted(row, sharedCatalogImageSignature(row.image_path)))

/** A product's photos that the cloud must get, at most so many. One that can't be prepared is left for later. */
export async function wantedPhotos(productId: number, most: number, force: boolean): Promise<ItemPhoto[]> {
  const product = productById(productId)
  if (!product || product.deleted_at) return []
  const found: ItemPhoto[] = []
  const add = async (row: Pictured, always: boolean, variant?: VariantRow) => {
    if (!row.image_path || found.length >= most) return
    const sourceSignature = sharedCatalogImageSignature(row.image_path)
    if (!isWanted(row, sourceSignature, always)) return
    const upload = await sharedCatalogImageUpload(row.image_path)
    if (upload) found.push({ part: { ...upload, sourceSignature }, ...(variant && { variant }) })
  }
  if (product.cloud_image_remove_pending !== 1) await add(product, force)
  for (const variant of variantsInOrder(productId)) await add(variant, false, variant)
  return found
}
