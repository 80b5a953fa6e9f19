import { type Fields, textOf } from '../../../../common/fields'
import { recordOf, storedList } from '../../../../common/json'

export const mostPictures = 12

/** A picture of a product, as its address alone or as a record around it. */
export type GalleryEntry = unknown

export const galleryOf = (product: Fields): GalleryEntry[] => storedList(product.storefront_gallery_json)

export function addressOf(entry: GalleryEntry): string {
  const { url, path } = recordOf(entry)
  return typeof entry === 'string' ? entry : textOf(url) || textOf(path)
}

export const withGallery = (product: Fields, gallery: readonly GalleryEntry[]): Fields => ({
  ...product,
  storefront_gallery_json: JSON.stringify(gallery),
})
