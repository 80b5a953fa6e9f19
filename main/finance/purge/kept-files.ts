import { rm } from 'node:fs/promises'
import { resolve, sep } from 'node:path'
import { tenantAssetDirectory } from '../../database/companies/active-account'
import { statement } from '../../database/statements'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'

/** Photos and papers of people who are forgotten. Only the company's own copies go. */
export function removeFiles(paths: readonly string[]): void {
  const { db } = state
  const folders = ['petshop-documents', 'product-images'].map(kind => resolve(tenantAssetDirectory(kind)) + sep)
  const own = paths.filter(path => path && folders.some(folder => resolve(path).startsWith(folder)))
  if (!own.length) return
  // Afterwards, for the deletion may still be taken back with everything around it.
  setImmediate(async () => {
    for (const path of own) {
      if (!db.open) return
      const isNamed = statement(
        db,
        `SELECT 1 FROM petshop_documents WHERE file_path = @path UNION ALL SELECT 1 FROM customer_pets WHERE photo_path = @path
         UNION ALL SELECT 1 FROM autoparts_customer_vehicles WHERE photo_path = @path`,
      ).get({ path })
      if (!isNamed)
        await rm(path, { force: true }).catch(error => appendRuntimeLog(`Arquivo ${path}: ${messageOf(error)}`))
    }
  })
}

/** A car's photo shows its plate: it goes with whoever is forgotten. The condition is about `customer_id`. */
export const removeCarPhotos = (condition = 'TRUE', ...values: unknown[]): void =>
  removeFiles(
    statement<string>(state.db, `SELECT photo_path FROM autoparts_customer_vehicles WHERE ${condition}`)
      .pluck()
      .all(...values),
  )
