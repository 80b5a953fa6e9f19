import { statSync } from 'node:fs'
import { textOf } from '../../../../common/fields'
import { localProductImagePath } from '../../../frame/images/store'
import { sha256 } from '../../../frame/sha256'

/** Changes whenever a photo's file on this computer does; empty where there is none. */
export function sharedCatalogImageSignature(reference: unknown): string {
  const path = textOf(reference)
  if (!path || /^https?:\/\//i.test(path)) return ''
  try {
    const { absolute } = localProductImagePath(path)
    const { size, mtimeMs, ctimeMs } = statSync(absolute)
    return sha256([absolute, size, mtimeMs, ctimeMs].join('|'))
  } catch {
    return ''
  }
}
