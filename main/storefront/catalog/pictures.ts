/*
 * Makes a product's own photos ready for the store and tells by a signature whether they have
 * changed. Both start from the same list, which leaves out web addresses and duplicates. Each
 * photo ends as a data address or, if it can't be used, as an empty text, so one bad photo doesn't
 * stop the others.
 */
import { textOf } from '../../../common/fields'
import { readPhotoSignature } from '../../catalog/images/photo-signature'
import { messageOf } from '../../frame/failure'
import { detectProductImageBuffer, type ImageType } from '../../frame/images/format'
import { localProductImagePath, readProductImage } from '../../frame/images/store'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { galleryPaths, type Pictures } from './item'

type Pictured = { image_path: unknown; storefront_gallery_json: unknown }

const mostBytes = 5 * 1024 * 1024
const enough = 4.2 * 1024 * 1024
/**
 * Base64 writes 4 characters for 3 bytes, so 5 MiB become about 6.7 MiB of text, which fits.
 */
const mostWebpText = 7 * 1024 * 1024
const webp = 'data:image/webp;base64,'

/** Whatever the store can't fetch by itself. */
const ownPictures = (product: Pictured): string[] => [
  ...new Set(
    [textOf(product.image_path), ...galleryPaths(product)].filter(path => path && !/^https?:\/\//i.test(path)),
  ),
]

/** Changes whenever one of a product's own photos does; empty where it has none. */
export async function photosSignature(product: Pictured): Promise<string> {
  // The signatures keep the order of the photos, so swapping two of them counts as a change too.
  const signatures = await Promise.all(
    ownPictures(product).map(path => (isData(path) ? sha256(path) : readPhotoSignature(path))),
  )
  return signatures.some(Boolean) ? sha256(signatures.join('|')) : ''
}

export async function picturesOf(product: Pictured): Promise<Pictures> {
  const pictures = new Map<string, string>()
  // One at a time, so that only one photo is being decoded.
  for (const path of ownPictures(product)) pictures.set(path, await storefrontPicture(path))
  return pictures
}

const isData = (path: string) => /^data:image\//i.test(path)

/** A photo as the store takes it: small enough, and within the text that carries it. Empty for one that can't be used. */
export async function storefrontPicture(path: string): Promise<string> {
  try {
    if (isData(path) && path.startsWith(webp) && path.length <= mostWebpText) return path
    const bytes = isData(path)
      ? Buffer.from(path.slice(path.indexOf(',') + 1), 'base64')
      : await readProductImage(localProductImagePath(path).absolute)
    const type = detectProductImageBuffer(bytes)
    // A WebP within the limit goes untouched; a larger one is re-encoded below.
    if (type.extension === '.webp' && bytes.length <= mostBytes) return webp + bytes.toString('base64')
    return await shrunk(bytes, type)
  } catch (error) {
    appendRuntimeLog(`Imagem do produto não preparada para o site: ${messageOf(error)}`)
    return ''
  }
}

async function shrunk(bytes: Uint8Array, { extension }: ImageType): Promise<string> {
  const picture = await state.desktop.picture(bytes, 1600)
  if (picture.empty) return ''
  // JPEG and BMP skip the search through the pixels.
  const seeThrough = !['.jpg', '.bmp'].includes(extension) && hasTransparency(picture.bitmap())
  let [photo, mime] = seeThrough ? [await picture.photoPng(), 'image/png'] : [await picture.jpeg(82), 'image/jpeg']
  for (const [side, quality] of [
    [1200, 76],
    [900, 68],
  ] as const) {
    // Each step starts from the original bytes, not from the smaller photo, and always yields a
    // JPEG, so a PNG that is too large loses its transparency here.
    if (photo.length <= enough) break
    ;[photo, mime] = [await (await state.desktop.picture(bytes, side)).jpeg(quality), 'image/jpeg']
  }
  // The last step isn't measured against the lower mark: 4.5 MiB still go, more than 5 don't.
  if (!photo.length || photo.length > mostBytes) return ''
  return `data:${mime};base64,${Buffer.from(photo).toString('base64')}`
}

function hasTransparency(bitmap: Uint8Array): boolean {
  // Every fourth byte is an alpha value, starting at index 3; the first one below 255 settles it.
  for (let alpha = 3; alpha < bitmap.length; alpha += 4) if (bitmap[alpha] !== 255) return true
  return false
}
