import { cleanCatalogKey, cleanText } from '../../../common/catalog/identity'
import { isSet, textOf } from '../../../common/fields'
import { recordOf, storedList } from '../../../common/json'
import type { CloudRecord } from '../../server/request'
import { sharedCatalogHttpsImageUrl } from '../images/shared-photo'

/** One photo of the library that a product is to show. */
export type LibraryImage = {
  imageSha256: string
  /** Of the bytes that will arrive. */
  downloadSha256: string
  imageUrl: string
  imageMime: 'image/webp'
  imageWidth: number
  imageHeight: number
  imageBytes: number
  canonical: boolean
  displayOrder: number
}

export const mostImages = 12

/** A SHA-256 in hexadecimal digits, else nothing; catalog keys look the same. */
export const digestOf = cleanCatalogKey

const either = (row: CloudRecord, ...names: string[]) =>
  names.map(name => row[name]).find(value => value !== undefined && value !== null && value !== '')

const count = (value: unknown) => Math.max(0, Number(value) || 0)

/** The usable photos of an answer of the cloud, in whichever of its spellings. */
export function imageLibraryAssignmentImages(assignment: CloudRecord): LibraryImage[] {
  const list = Array.isArray(assignment.images) ? assignment.images : recordOf(assignment.product).images
  const images: LibraryImage[] = []
  for (const row of Array.isArray(list) ? list.map(recordOf) : []) {
    const imageSha256 = digestOf(either(row, 'imageSha256', 'image_sha256', 'sha256'))
    const downloadSha256 = digestOf(either(row, 'downloadSha256', 'download_sha256') ?? imageSha256)
    const imageUrl = sharedCatalogHttpsImageUrl(either(row, 'imageUrl', 'image_url', 'url'))
    const mime = cleanText(either(row, 'imageMime', 'image_mime', 'mime'))
    if (!imageSha256 || !downloadSha256 || !imageUrl || !mime.includes('webp')) continue
    if (images.some(image => image.imageSha256 === imageSha256)) continue
    images.push({
      imageSha256,
      downloadSha256,
      imageUrl,
      imageMime: 'image/webp',
      imageWidth: count(either(row, 'imageWidth', 'image_width')),
      imageHeight: count(either(row, 'imageHeight', 'image_height')),
      imageBytes: count(either(row, 'imageBytes', 'image_bytes')),
      canonical: isSet(either(row, 'canonical', 'is_canonical')),
      displayOrder: count(either(row, 'displayOrder', 'display_order') ?? images.length),
    })
    if (images.length === mostImages) break
  }
  return images
}

/** The main photo first, then the others as they are to be shown. */
export function inShownOrder(images: readonly LibraryImage[], canonicalSha256: unknown): LibraryImage[] {
  const wanted = digestOf(canonicalSha256)
  const main = images.find(image => image.imageSha256 === wanted) ?? images.find(image => image.canonical) ?? images[0]
  if (!main) return []
  const others = images.filter(image => image !== main).sort((one, other) => one.displayOrder - other.displayOrder)
  return [main, ...others]
}

type GalleryEntry = string | { path?: unknown; url?: unknown }

const addressOf = (entry: GalleryEntry): string =>
  typeof entry === 'string' ? entry.trim() : textOf(entry?.path) || textOf(entry?.url)

/** A product's gallery with these photos added, or with them alone. */
export function imageLibraryNextGallery(stored: unknown, addresses: readonly string[], replace: boolean) {
  const seen = new Set<string>()
  const entries: GalleryEntry[] = [...(replace ? [] : storedList<GalleryEntry>(stored)), ...addresses]
  return entries
    .filter(entry => {
      const address = addressOf(entry).toLowerCase()
      return address && !seen.has(address) && seen.add(address)
    })
    .slice(0, mostImages)
}
