import { readFile } from 'node:fs/promises'
import { isWithin } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import { messageOf } from '../../frame/failure'
import { localProductImagePath } from '../../frame/images/store'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { readPhotoSignature } from './photo-signature'
import { validateSharedCatalogWebpBuffer } from './webp'

export type PhotoUpload = { imageBase64: string; imageMime: string; imageSha256: string; sourcePath: string }

const mostBytes = 2 * 1024 * 1024
/** Smaller and plainer until the photo fits: longest side, JPEG quality, and the size that is small enough. */
const attempts = [
  [1200, 84, 900 * 1024],
  [960, 78, 900 * 1024],
  [760, 72, 1250 * 1024],
  [640, 66, mostBytes],
] as const

/** Files that could not be used, and when: the catalog asks again every few seconds. */
const unusable = new Map<string, number>()
const unusableMs = 30_000
const mostUnusable = 2000

/** A product's photo as the cloud takes it; null when there is none on this computer or it cannot be used. */
export async function sharedCatalogImageUpload(reference: unknown): Promise<PhotoUpload | null> {
  const signature = await readPhotoSignature(reference)
  if (!signature || isWithin(unusable.get(signature) ?? 0, unusableMs)) return null
  const photo = await prepare(textOf(reference))
  unusable.delete(signature)
  if (!photo) unusable.set(signature, Date.now())
  if (unusable.size > mostUnusable) unusable.delete(unusable.keys().next().value!)
  return photo
}

async function prepare(sourcePath: string): Promise<PhotoUpload | null> {
  try {
    const bytes = await readFile(localProductImagePath(sourcePath).absolute)
    if (bytes.length <= mostBytes && isWholeWebp(bytes)) return upload(bytes, 'image/webp', sourcePath)
    for (const [side, quality, enough] of attempts) {
      const jpeg = await (await state.desktop.picture(bytes, side)).jpeg(quality)
      if (!jpeg.length) return null
      if (jpeg.length <= enough) return upload(jpeg, 'image/jpeg', sourcePath)
    }
  } catch (error) {
    appendRuntimeLog(`Foto não preparada para o catálogo: ${messageOf(error)}`)
  }
  return null
}

/** The other computers take no other. What a browser can still show of a damaged one goes up as a JPEG. */
function isWholeWebp(bytes: Buffer): boolean {
  try {
    validateSharedCatalogWebpBuffer(bytes)
    return true
  } catch {
    return false
  }
}

const upload = (bytes: Uint8Array, imageMime: string, sourcePath: string): PhotoUpload => ({
  imageBase64: Buffer.from(bytes).toString('base64'),
  imageMime,
  imageSha256: sha256(bytes),
  sourcePath,
})
