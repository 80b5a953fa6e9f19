import { isWithin } from '../../../../common/dates'
import { sharedRun } from '../../../../common/shared-run'
import { readPhotoSignature } from '../../../catalog/images/photo-signature'
import { deviceRoleState } from '../../../computer/role'
import { statement } from '../../../database/statements'
import { messageOf } from '../../../frame/failure'
import { appendRuntimeLog } from '../../../frame/runtime-log'
import { state } from '../../../frame/state'
import { nobodyAtTheTill } from './idle'
import { PhotoRound } from './photo-round'

const everyMs = 10_000
const atOnce = 100

const newRound = () => new PhotoRound("COALESCE(image_path, '') <> ''")

let round = newRound()
let startedAt = 0
const run = sharedRun<number>()

export function forgetPhotoAudit(): void {
  round = newRound()
  startedAt = 0
  run.forget()
}

/** Now and then the Host looks whether the files of its photos are still those that the cloud has. */
export function auditHostCatalogImages(): void {
  if (!deviceRoleState().isHost || isWithin(startedAt, everyMs)) return
  startedAt = Date.now()
  auditPhotos().catch(error => appendRuntimeLog(`Conferência de fotos será repetida: ${messageOf(error)}`))
}

/** Some more photos of the catalog. A product whose photo was replaced or never sent goes up again; answers how many. */
export const auditPhotos = (): Promise<number> => run.join(() => audit(round))

async function audit(photos: PhotoRound): Promise<number> {
  const { db } = state
  let found = 0
  for (const photo of photos.next(atOnce)) {
    const signature = await readPhotoSignature(photo.image_path)
    if (!state.databaseOpen || state.db !== db || !nobodyAtTheTill()) break
    photos.passed(photo)
    if (!signature || (signature === photo.cloud_image_signature && photo.cloud_image_url)) continue
    // The cloud may have confirmed this very photo since it was read: a product without news would wait for ever.
    found += statement(
      db,
      `UPDATE products SET cloud_synced_at = '' WHERE id = @product_id AND COALESCE(cloud_synced_at, '') <> ''
         AND EXISTS (SELECT 1 FROM ${photo.table} WHERE id = @id AND COALESCE(image_path, '') = @image_path
           AND COALESCE(cloud_image_signature, '') = @cloud_image_signature
           AND COALESCE(cloud_image_url, '') = @cloud_image_url)`,
    ).run(photo).changes
  }
  return found
}
