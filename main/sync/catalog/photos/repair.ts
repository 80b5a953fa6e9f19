import { setTimeout as wait } from 'node:timers/promises'
import { isWithin } from '../../../../common/dates'
import { emitSyncedDataUpdated } from '../../../changes/data-updated'
import { requestBackgroundSync } from '../../../changes/schedule'
import { messageOf } from '../../../frame/failure'
import { appendRuntimeLog } from '../../../frame/runtime-log'
import { getSetting, setSetting } from '../../../frame/settings'
import { MissingPhotos, type PhotoRepair } from './missing-photos'

let missing: MissingPhotos | null = null
let startedAt = 0

function missingPhotos(): MissingPhotos {
  if (!missing?.isCurrent()) missing = new MissingPhotos()
  return missing
}

export function forgetPhotoRepair(): void {
  missing = null
  startedAt = 0
}

/** How long an exchange waits for photos. Sales and prices are behind it. */
const patienceMs = 1000

/**
 * Fetches photos that are missing here. What takes longer goes on by itself, and an answer says only what was done until
 * then.
 */
export async function repairSharedCatalogImages(limit = 160): Promise<PhotoRepair> {
  const photos = missingPhotos()
  const pass = photos.run(limit)
  const late = wait(patienceMs, null, { ref: false })
  const done = await Promise.race([pass, late])
  if (done) return done
  pass.then(result => {
    if (!photos.isCurrent()) return
    tell(result)
    if (result.repaired && result.remaining) requestBackgroundSync('catalog-images-continue', { delayMs: 120 })
  }, logFailure)
  return { ok: true, repaired: 0, pending: 0, remaining: 1, deferred: true }
}

const everyMs = { missing: 4000, complete: 60_000 }

/** Goes on with the missing photos when it is time to. */
export function scheduleCatalogImageRepair(): void {
  const pause = getSetting('background_catalog_image_repair_pending') === '1' ? everyMs.missing : everyMs.complete
  if (isWithin(startedAt, pause)) return
  startedAt = Date.now()
  const photos = missingPhotos()
  photos.run(16).then(result => photos.isCurrent() && tell(result), logFailure)
}

const logFailure = (error: unknown) => appendRuntimeLog(`Fotos aguardando nova tentativa: ${messageOf(error)}`)

function tell({ repaired, remaining }: PhotoRepair): void {
  setSetting('background_catalog_image_repair_pending', remaining > 0 ? '1' : '0')
  if (repaired)
    emitSyncedDataUpdated({
      source: 'background-image-repair',
      repairedImages: repaired,
      scopes: ['products', 'variations'],
    })
}
