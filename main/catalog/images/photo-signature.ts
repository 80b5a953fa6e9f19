import { type Stats, statSync } from 'node:fs'
import { stat } from 'node:fs/promises'
import { textOf } from '../../../common/fields'
import { largestImage, localProductImagePath } from '../../frame/images/store'
import { sha256 } from '../../frame/sha256'

/** Changes whenever a photo's file on this computer does; empty where there is none. */
export function sharedCatalogImageSignature(reference: unknown): string {
  try {
    const path = pathOf(reference)
    return path && signatureOf(path, statSync(path))
  } catch {
    return ''
  }
}

/** The same for whoever looks at one photo after the other: on a slow disk the till must not wait for it. */
export async function readPhotoSignature(reference: unknown): Promise<string> {
  try {
    const path = pathOf(reference)
    return path && signatureOf(path, await stat(path))
  } catch {
    return ''
  }
}

function pathOf(reference: unknown): string {
  const path = textOf(reference)
  return !path || /^https?:\/\//i.test(path) ? '' : localProductImagePath(path, { verifyFile: false }).absolute
}

const signatureOf = (path: string, file: Stats): string =>
  file.isFile() && file.size <= largestImage ? sha256([path, file.size, file.mtimeMs, file.ctimeMs].join('|')) : ''
