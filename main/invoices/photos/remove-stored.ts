/*
 * Deletes picture files by comparing the given pages with those that the purchases in the database
 * still name, so the purchase that gives them up must be removed or changed before this is called.
 */
import { rmSync } from 'node:fs'
import { storedList } from '../../../common/json'
import type { StoredPhotoPage } from '../../../common/purchasing/import'
import { statement } from '../../database/statements'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { forgetPageFile, isPageFile, pagePath } from './pages'

/** Deletes the copies of pages that no purchase names any more. Answers with the names of those that stayed. */
export function removeStoredPhotos(pages: readonly StoredPhotoPage[]): string[] {
  if (!pages.length) return []
  const named = statement<{ photo_pages_json: string }>(
    state.db,
    "SELECT photo_pages_json FROM purchases WHERE photo_pages_json NOT IN ('', '[]')",
  ).all()
  const needed = new Set(
    named.flatMap(({ photo_pages_json }) => storedList<StoredPhotoPage>(photo_pages_json).map(({ file }) => file)),
  )
  return pages.flatMap(({ file, name }) => {
    // A name that has not the form of a page file is never made into a path, nor reported as left
    // over.
    if (!isPageFile(file) || needed.has(file)) return []
    try {
      // With `force` an absent file counts as deleted. The page is forgotten after that, so a
      // failed deletion leaves it known.
      rmSync(pagePath(file), { force: true })
      forgetPageFile(file)
      return []
    } catch (error) {
      appendRuntimeLog(`Foto da nota não removida: ${messageOf(error)}`)
      return name || file
    }
  })
}
