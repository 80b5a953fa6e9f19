/*
 * Ends the Host's full upload: it pulls once more, names the catalog keys of what is on sale to
 * the cloud, and marks the copy as complete in the settings only if the cloud counts the same
 * number. A failed request or a different count throws before that mark is set. The exchange sends
 * the photos afterwards, and only when the finalizing returned true. The tenant context taken at
 * the start is checked again after the pull and after the request, so an answer is not written
 * down for another tenant.
 */
import { cleanCatalogKey } from '../../../../../common/catalog/identity'
import { forSale } from '../../../../catalog/product-rows'
import { statement } from '../../../../database/statements'
import { now } from '../../../../frame/clock'
import { messageOf } from '../../../../frame/failure'
import { appendRuntimeLog } from '../../../../frame/runtime-log'
import { deviceFingerprint, setSettings } from '../../../../frame/settings'
import { state } from '../../../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../frame/tenant-context'
import { serverRequest } from '../../../../server/request'
import { emitPinLoginSyncState } from '../../../cycle/login-state'
import { sharedCatalogDeferredActiveCount } from '../../download/conflicts'
import { pullSharedCatalogChanges } from '../../download/pull'
import { unsendableCombos } from '../../recipes'
import { buildSharedCatalogBatch } from '../batch'
import { addPush, type Totals } from '../push-all'
import { sendCatalogBatch } from '../send'
import { sharedCatalogLocalStats } from '../stats'

/** Names everything that the cloud is to keep. False while products wait here for another code: they would be lost. */
export async function finalizeReplica(): Promise<boolean> {
  const context = tenantRequestContext()
  // What somebody made in the cloud's panel meanwhile is to stay.
  await pullSharedCatalogChanges()
  assertTenantRequestContext(context)
  // Leaving before the request keeps the settings as they are, so the copy does not count as
  // complete.
  if (sharedCatalogDeferredActiveCount() > 0) {
    appendRuntimeLog(
      'Os produtos sem conflito foram sincronizados. Confira os códigos de barras indicados em Avisos; o catálogo do Cloud continua preservado.',
    )
    return false
  }
  // Read only after the pull, so that products which just arrived are named too.
  const activeKeys = keysOnSale()
  const count = activeKeys.length
  emitPinLoginSyncState({
    status: 'syncing',
    message: `Confirmando catálogo do Host: ${count} produto(s)...`,
    progress: { stage: 'host_catalog_finalize', current: count, total: count || 1, percent: 95 },
  })
  const answer = await serverRequest('/api/sync/catalog/host-finalize', {
    method: 'POST',
    body: { fingerprint: deviceFingerprint(), activeKeys },
    timeout: 180_000,
    retries: 1,
  })
  assertTenantRequestContext(context)
  // An answer without a count becomes NaN, which equals no number, so it fails even when the list
  // is empty. With 120 keys, an answer of 118 throws as well.
  const confirmed = Number(answer.activeCount ?? Number.NaN)
  if (confirmed !== count)
    throw new Error(`O Cloud confirmou ${Number.isFinite(confirmed) ? confirmed : 0} de ${count} produtos do Host.`)
  replicaCompleted()
  return true
}

/** The Host's catalog and the cloud's are the same. */
export function replicaCompleted(): void {
  setSettings({
    host_catalog_exact_sync_active: '0',
    host_catalog_initial_exact_sync_completed: '1',
    host_catalog_initial_exact_sync_completed_at: now(),
  })
}

/** Of every product on sale that other computers can get. */
function keysOnSale(): string[] {
  // The result is also what the cloud's count is measured against, so combos that can't be sent
  // and keys that come out empty must be gone before it is counted.
  const unsendable = new Set(unsendableCombos().map(({ id }) => id))
  return statement<{ id: number; cloud_sync_key: string }>(
    state.db,
    `SELECT id, cloud_sync_key FROM products WHERE ${forSale} ORDER BY id`,
  )
    .all()
    .filter(({ id }) => !unsendable.has(id))
    .map(product => cleanCatalogKey(product.cloud_sync_key))
    .filter(Boolean)
}

/**
 * Passes that only move the scan on count towards this limit too.
 */
const mostPhotoBatches = 40

/** The photos follow the products. What doesn't get through goes up with the next changes. */
export async function sendReplicaPhotos(totals: Totals): Promise<void> {
  const context = tenantRequestContext()
  try {
    for (let pass = 0; pass < mostPhotoBatches; pass++) {
      const made = await buildSharedCatalogBatch(40, 4, { activeOnly: true })
      // An empty batch is the end only when the scan has nothing more to look at.
      if (!made.batch.length) {
        if (made.scanHasMore) continue
        return
      }
      addPush(totals, await sendCatalogBatch(made), made.uploadCount)
      const photos = totals.uploadedPhotos
      // The total is never below the photos already sent: 130 photos with 100 products on sale
      // show as 130 of 130.
      emitPinLoginSyncState({
        status: 'syncing',
        message: `Enviando fotos do Host: ${photos} concluída(s)...`,
        progress: {
          stage: 'product_images_upload',
          current: photos,
          total: Math.max(photos, sharedCatalogLocalStats().active),
          percent: 96,
        },
      })
    }
  } catch (error) {
    // Checked first, so that a change of tenant leaves as an error and is not logged as trouble
    // with photos. Other failures stop here, since the products are already confirmed.
    assertTenantRequestContext(context)
    appendRuntimeLog(`Fotos do catálogo do Host continuarão em segundo plano: ${messageOf(error)}`)
  }
}
