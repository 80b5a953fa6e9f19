import { refreshLinkedCombos } from '../../../catalog/combos'
import { emitSyncedDataUpdated } from '../../../changes/data-updated'
import { uploadIsHeld } from '../../../changes/hold-upload'
import { requestBackgroundSync } from '../../../changes/schedule'
import { now } from '../../../frame/clock'
import { getSetting } from '../../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../../frame/tenant-context'
import { applyHostSupplierProducts } from '../../people/master/apply'
import { salesAreBeingTold } from '../../push/stock/travel'
import { sharedCatalogDeferredActiveCount } from '../download/conflicts'
import { pullSharedCatalogChanges } from '../download/pull'
import { sharedCatalogPendingUploadCount } from '../photos/pending-uploads'
import { repairSharedCatalogImages } from '../photos/repair'
import { waitsSince } from './item/unsent'
import { sharedCatalogPreflight } from './preflight'
import { nothingSent, pushCatalog, replacesCloudCatalog, type Totals } from './push-all'
import { finalizeReplica, replicaCompleted, sendReplicaPhotos } from './replica/finalize'
import { ensureHostCatalogAuthority, resetHostCatalogForExactReplica } from './replica/replica'
import { sharedCatalogLocalStats, sharedProductCount } from './stats'
import type { CatalogSyncResult } from './sync'
import { catalogScopes, photosAtOnce } from './sync-terminal'
import { noteStuckUpload } from './waiting'

/** Takes in what the cloud has that is new here, and sends what was changed. */
export async function exchangeAsHost(): Promise<Omit<CatalogSyncResult, 'ok'>> {
  const context = tenantRequestContext()
  let authority = await ensureHostCatalogAuthority()
  const preflight = await sharedCatalogPreflight()
  const totals = nothingSent()
  let initialPull: CatalogSyncResult['initialPull'] = { ok: true, skipped: true, reason: 'host_uploads_first' }
  if (!replacesCloudCatalog()) {
    const pulled = await pullSharedCatalogChanges({ forceFull: preflight.forceFull })
    totals.applied += pulled.applied
    initialPull = pulled
  }
  assertTenantRequestContext(context)

  // Somebody may have changed one of the counts just now, so a difference is looked at twice.
  let counts = await exchange(totals)
  if (counts === 'differ') counts = await exchange(totals, { forceFull: true })
  const isClear = () => sharedCatalogDeferredActiveCount() === 0
  if (counts === 'differ' && isClear()) {
    const reset = await resetHostCatalogForExactReplica({ reason: 'host_catalog_count_mismatch' })
    if ('initialized' in reset) authority = reset
    counts = await exchange(totals)
  }
  if (counts === 'agree' && !replacesCloudCatalog()) replicaCompleted()
  else if (counts === 'differ' && isClear() && !salesAreBeingTold())
    throw new Error(
      `O Host enviou ${getSetting('catalog_remote_active_count')} de ${sharedProductCount()} produtos. A sincronizacao continuara automaticamente sem liberar uma copia incompleta.`,
    )

  const photos = await repairSharedCatalogImages(photosAtOnce)
  assertTenantRequestContext(context)
  const supplierProductLinks = await applyHostSupplierProducts()
  assertTenantRequestContext(context)
  if (totals.applied || totals.pushed || photos.repaired || totals.uploadedPhotos)
    emitSyncedDataUpdated({
      source: 'catalog-sync',
      applied: totals.applied,
      pushed: totals.pushed,
      repairedImages: photos.repaired,
      uploadedPhotos: totals.uploadedPhotos,
      scopes: catalogScopes,
    })
  return {
    ...totals,
    pendingUploads: continueLater(totals),
    authority,
    preflight,
    initialPull,
    local: sharedCatalogLocalStats(),
    images: photos.repaired,
    supplierProductLinks,
  }
}

/**
 * Sends and fetches what waits. Then the cloud has as many products on sale as this computer, unless somebody is just
 * adding some: that says nothing yet.
 */
async function exchange(totals: Totals, { forceFull = false } = {}): Promise<'agree' | 'differ' | 'changing'> {
  const context = tenantRequestContext()
  // What just came changed what can be made of it. Told later, it would take an exchange of its own.
  refreshLinkedCombos()
  const begun = now()
  const sentAll = await pushCatalog(totals)
  if (sentAll && replacesCloudCatalog() && (await finalizeReplica())) await sendReplicaPhotos(totals)
  totals.applied += (await pullSharedCatalogChanges({ forceFull })).applied
  assertTenantRequestContext(context)
  const { remote } = await sharedCatalogPreflight()
  if (remote.active === sharedProductCount()) return 'agree'
  return sentAll && !uploadIsHeld() && !waitsSince(begun) ? 'differ' : 'changing'
}

/** How many products another run at once could still send. The others are looked at again when it is time to. */
function continueLater({ pushed, unchanged, uploadedPhotos, batches }: Totals): number {
  const waiting = uploadIsHeld() ? 0 : sharedCatalogPendingUploadCount()
  if (!waiting) return 0
  if (getSetting('catalog_conflict_warning') === '' && pushed + unchanged + uploadedPhotos > 0) {
    requestBackgroundSync('catalog-upload-continue', { delayMs: 120 })
    return waiting
  }
  noteStuckUpload({ refused: batches > 0 })
  return 0
}
