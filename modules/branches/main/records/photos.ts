/*
 * Copies a product photo into the current company's own picture folder and returns its new path,
 * while web addresses and plain relative paths pass through unchanged.
 */
import { existsSync, readFileSync, statSync } from 'node:fs'
import { extname, isAbsolute, join, resolve, sep } from 'node:path'
import { textOf } from '../../../../common/fields'
import { tenantAssetDirectory } from '../../../../main/database/companies/active-account'
import { sha256 } from '../../../../main/frame/sha256'
import { state } from '../../../../main/frame/state'
import { writeWhole } from '../../../../main/frame/whole-file'

const mostBytes = 10 * 1024 * 1024
const pictures = ['.png', '.jpg', '.jpeg', '.webp', '.gif']

/** Takes a photo along from the other company's folder; '' for a path that this company may not follow. */
export function importPhoto(value: unknown): string {
  const path = textOf(value).slice(0, 2000)
  if (!path || /^https:\/\//i.test(path)) return path
  if (!isAbsolute(path)) return path.split(/[\\/]/).includes('..') ? '' : path
  const source = resolve(path)
  // The closing separator keeps out a neighbour folder whose name merely begins the same way, such
  // as userData2.
  const own = `${resolve(state.desktop.folder('userData'))}${sep}`
  const extension = extname(source).toLowerCase()
  if (!source.toLowerCase().startsWith(own.toLowerCase()) || !pictures.includes(extension)) return ''
  const file = statSync(source, { throwIfNoEntry: false })
  if (!file?.isFile() || file.size > mostBytes) return ''
  const photo = readFileSync(source)
  // The name is the hash of the content, so the same photo taken along twice stays one file.
  const target = join(tenantAssetDirectory('product-images', 'branches'), `${sha256(photo)}${extension}`)
  if (!existsSync(target)) writeWhole(target, photo)
  return target
}
