import { createHash } from 'node:crypto'
import { statSync } from 'node:fs'
import { textOf } from '../../../common/pricing/fields'
import { localProductImagePath } from '../../frame/images'

/** Changes whenever a photo's file on this computer does; empty where there is none. */
export function sharedCatalogImageSignature(reference: unknown): string {
  const path = textOf(reference)
  if (!path || /^https?:\/\//i.test(path)) return ''
  try {
    const { absolute } = localProductImagePath(path)
    const { size, mtimeMs, ctimeMs } = statSync(absolute)
    return createHash('sha256').update([absolute, size, mtimeMs, ctimeMs].join('|')).digest('hex')
  } catch {
    return ''
  }
}
