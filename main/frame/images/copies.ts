import { randomUUID } from 'node:crypto'
import { constants, copyFileSync, mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { parsed } from '../../../common/json'
import { tenantAssetDirectory } from '../../database/companies/active-account'
import { localProductImagePath } from './store'

/** Gives one duplicated record pictures of its own, so that removing the original's takes nothing from the copy. */
export function productCopyImageCloner() {
  const copies = new Map<string, string>()
  const made: string[] = []

  function clone(reference: unknown): string {
    const source = String(reference ?? '').trim()
    if (!source || /^(https?|data):/i.test(source)) return source
    const known = copies.get(source)
    if (known) return known
    let found: { absolute: string; extension: string }
    try {
      found = localProductImagePath(source)
    } catch {
      // A picture that is gone or lies elsewhere stays what the original says.
      return source
    }
    const folder = tenantAssetDirectory('product-images', 'duplicates')
    mkdirSync(folder, { recursive: true })
    const copy = join(folder, `produto-${randomUUID()}${found.extension}`)
    copyFileSync(found.absolute, copy, constants.COPYFILE_EXCL)
    made.push(copy)
    copies.set(source, copy)
    return copy
  }

  function gallery(text: unknown): string {
    const stored = String(text || '[]')
    const pictures = parsed(stored)
    if (!Array.isArray(pictures)) return stored
    return JSON.stringify(
      pictures.map(picture => {
        if (typeof picture === 'string') return clone(picture)
        if (typeof picture !== 'object' || picture === null) return picture
        const copy = { ...picture }
        for (const field of ['path', 'url']) if (copy[field]) copy[field] = clone(copy[field])
        return copy
      }),
    )
  }

  /** The record was not duplicated after all. */
  function rollback(): void {
    for (const copy of made) {
      try {
        rmSync(copy, { force: true })
      } catch {
        // A copy too many harms nobody.
      }
    }
  }

  return { clone, gallery, rollback }
}
