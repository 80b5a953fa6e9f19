import { uploadIsHeld } from '../../../changes/hold-upload'
import { Failure } from '../../../frame/failure'
import { getSetting } from '../../../frame/settings'
import { emitPinLoginSyncState } from '../../cycle/login-state'
import { buildSharedCatalogBatch, searchAnew } from './batch'
import { type CatalogPush, refusalText, sendCatalogBatch } from './send'
import { sharedCatalogLocalStats } from './stats'

/** What a run has sent so far. */
export type Totals = {
  pushed: number
  conflicts: number
  unchanged: number
  applied: number
  batches: number
  uploadedPhotos: number
}

export const nothingSent = (): Totals => ({
  pushed: 0,
  conflicts: 0,
  unchanged: 0,
  applied: 0,
  batches: 0,
  uploadedPhotos: 0,
})

export function addPush(totals: Totals, push: CatalogPush, photos: number): void {
  totals.pushed += push.acceptedCount
  totals.conflicts += push.conflicts.length
  totals.unchanged += push.unchanged
  totals.applied += push.applied
  totals.batches += 1
  totals.uploadedPhotos += photos
}

/** The whole catalog goes up in the place of the cloud's, before anything is fetched. */
export const replacesCloudCatalog = (): boolean => getSetting('host_catalog_exact_sync_active') === '1'

const mostPasses = 1000
/** So many products at once are not refused for a code that another one has. */
const wholeBatch = 100

/**
 * Sends everything that the cloud doesn't have as it is here. Products that it refuses wait by themselves; only when it
 * passes over what was sent, twice in a row, there is no sense in going on. False when an import came in between.
 */
export async function pushCatalog(totals: Totals): Promise<boolean> {
  searchAnew()
  let stalled = 0
  for (let pass = 0; pass < mostPasses; pass++) {
    if (uploadIsHeld()) return false
    const authoritative = replacesCloudCatalog()
    const made = authoritative
      ? await buildSharedCatalogBatch(250, 0, { activeOnly: true })
      : await buildSharedCatalogBatch(120, 4)
    if (!made.batch.length) {
      if (made.scanHasMore) continue
      return true
    }
    const push = await sendCatalogBatch(made, { authoritative })
    addPush(totals, push, made.uploadCount)
    tellProgress(totals, push)
    const refusedOneByOne = !push.unanswered && made.batch.length < wholeBatch
    stalled = push.confirmed.length || refusedOneByOne ? 0 : stalled + 1
    if (stalled > 1) throw notConfirmed(push)
  }
  return false
}

function tellProgress({ pushed, unchanged }: Totals, { activeCount }: CatalogPush): void {
  const { active } = sharedCatalogLocalStats()
  const done = Math.min(active, Math.max(pushed + unchanged, activeCount))
  emitPinLoginSyncState({
    status: 'syncing',
    message: `Enviando produtos do Host: ${done} de ${active}...`,
    progress: { stage: 'products_upload', current: done, total: active, percent: percentOf(done, active) },
  })
}

export const percentOf = (done: number, total: number): number =>
  total > 0 ? Math.min(100, Math.round((done / total) * 100)) : 100

function notConfirmed({ conflicts }: CatalogPush): Failure {
  const why = refusalText(conflicts)
  return new Failure(
    'CATALOG_NOT_CONFIRMED',
    `O Cloud nao confirmou o lote do Host${why && `: ${why}`}. A copia continuara sem liberar os outros caixas.`,
  )
}
