import { deviceRoleState } from '../../../../computer/role'
import { statement } from '../../../../database/statements'
import { now } from '../../../../frame/clock'
import { deviceFingerprint, getSetting, setSettings } from '../../../../frame/settings'
import { state } from '../../../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../frame/tenant-context'
import { inTurns } from '../../../../frame/turns'
import { type CloudRecord, serverRequest } from '../../../../server/request'
import { emitPinLoginSyncState } from '../../../cycle/login-state'
import { isBeingTold, salesAreBeingTold } from '../../../push/stock/travel'
import { sharedCatalogDeferredActiveCount } from '../../download/conflicts'
import { pullSharedCatalogChanges } from '../../download/pull'
import { type CatalogStats, sharedCatalogLocalStats, sharedProductCount } from '../stats'

/*
 * A computer that becomes the company's Host puts its catalog in the place of the cloud's: it takes in what is there, has
 * a fresh copy staged, sends every product and names the complete list at the end.
 */

export type Replica =
  | {
      ok: true
      skipped: true
      reason: 'not_managed_host' | 'already_initialized' | 'sales_waiting' | 'conflicts_waiting' | 'counts_agree'
    }
  | { ok: true; initialized: true; reason: string; local: CatalogStats; response: CloudRecord }

type Reason = 'initial_host_copy' | 'initial_host_assignment' | 'host_catalog_count_mismatch'

const skipped = (reason: Extract<Replica, { skipped: true }>['reason']): Replica => ({
  ok: true,
  skipped: true,
  reason,
})

const isManagedHost = (): boolean => {
  const { isHost, managed } = deviceRoleState()
  return isHost && managed
}

const conflictsWaiting =
  'Há produtos com códigos de barras pendentes de conferência. Os demais foram sincronizados e o catálogo do Cloud foi preservado. Confira Avisos antes de confirmar a cópia completa.'

/**
 * Prepares the copy. It waits while the cloud may still hear of sales that were made here: their goods would count
 * twice. Until then the catalog is exchanged as on any other day.
 */
export async function resetHostCatalogForExactReplica({
  authorityKey = '',
  reason = 'initial_host_copy' as Reason,
} = {}): Promise<Replica> {
  if (!isManagedHost()) return skipped('not_managed_host')
  if (salesAreBeingTold()) return skipped('sales_waiting')
  const context = tenantRequestContext()
  const { activeCount } = await pullSharedCatalogChanges({ forceFull: true })
  assertTenantRequestContext(context)
  // What was missing here may have come with it.
  if (reason === 'host_catalog_count_mismatch' && activeCount === sharedProductCount()) return skipped('counts_agree')
  if (sharedCatalogDeferredActiveCount() > 0) throw new Error(conflictsWaiting)

  const local = sharedCatalogLocalStats()
  emitPinLoginSyncState({
    status: 'syncing',
    message: `Preparando envio seguro do Host: ${local.active} produto(s)...`,
    progress: { stage: 'host_catalog_stage', current: 0, total: local.active, percent: 0 },
  })
  const response = await serverRequest('/api/sync/catalog/host-stage', {
    method: 'POST',
    body: { fingerprint: deviceFingerprint(), confirmed: true, expectedProducts: local.active, reason },
    timeout: 45_000,
    retries: 1,
  })
  assertTenantRequestContext(context)
  if (salesAreBeingTold()) return skipped('sales_waiting')
  // From here on the copy is made, however often the program stops before it is whole.
  setSettings({
    catalog_force_reconcile: '0',
    host_catalog_exact_sync_active: '1',
    host_catalog_exact_sync_target: local.active,
    host_catalog_exact_sync_started_at: now(),
  })
  await inTurns(forgetAcknowledgements())
  assertTenantRequestContext(context)
  setSettings({
    catalog_cloud_revision: Math.max(0, Number(response.currentRevision) || 0),
    ...(authorityKey && { host_catalog_authority_key: authorityKey }),
  })
  return { ok: true, initialized: true, local, response, reason }
}

const acknowledgement = {
  cloud_payload_hash: '',
  cloud_image_hash: '',
  cloud_image_signature: '',
  cloud_image_url: '',
  cloud_synced_at: '',
  cloud_image_remove_pending: 0,
}
const stockToo = { cloud_revision: 0, cloud_stock_revision: 0, cloud_stock_force: 1 }

const setClause = (values: Record<string, string | number>) =>
  Object.entries(values)
    .map(([column, value]) => `${column} = ${typeof value === 'number' ? value : `'${value}'`}`)
    .join(', ')

const productsAtOnce = 200

/**
 * From now on every product and photo goes up anew, with the stock that is here. One that is sold at this very moment
 * keeps its stock in the cloud, where the sale may have arrived already.
 */
function* forgetAcknowledgements() {
  const { db } = state
  const next = statement<number>(db, `SELECT id FROM products WHERE id > ? ORDER BY id LIMIT ${productsAtOnce}`).pluck()
  const forgetAll = statement(
    db,
    `UPDATE products SET ${setClause({ ...acknowledgement, ...stockToo })} WHERE id IN (SELECT value FROM json_each(?))`,
  )
  const forgetRecord = statement(db, `UPDATE products SET ${setClause(acknowledgement)} WHERE id = ?`)
  const forgetPhotos = statement(
    db,
    `UPDATE product_variants SET cloud_image_hash = '', cloud_image_signature = '', cloud_image_url = ''
     WHERE product_id IN (SELECT value FROM json_each(?)) AND cloud_image_signature || cloud_image_url <> ''`,
  )
  for (let ids = next.all(0) as number[]; ids.length; ids = next.all(ids.at(-1)!) as number[]) {
    db.transaction(() => {
      const sold = salesAreBeingTold() ? ids.filter(isBeingTold) : []
      for (const id of sold) forgetRecord.run(id)
      forgetAll.run(JSON.stringify(ids.filter(id => !sold.includes(id))))
      forgetPhotos.run(JSON.stringify(ids))
    })()
    yield
    if (!state.databaseOpen || state.db !== db) return
  }
}

/** Once for each new Host; a copy that couldn't begin is tried again with the next exchange. */
export async function ensureHostCatalogAuthority(): Promise<Replica> {
  if (!isManagedHost()) return skipped('not_managed_host')
  const { hostDeviceId, hostAssignedAt } = deviceRoleState()
  const authorityKey = [
    getSetting('tenant_id'),
    hostDeviceId || deviceFingerprint(),
    hostAssignedAt || 'initial',
    'catalog-v2-staged',
  ].join('|')
  if (getSetting('host_catalog_authority_key') === authorityKey) return skipped('already_initialized')
  // One product that waits for another code must not keep everything else from travelling.
  if (sharedCatalogDeferredActiveCount() > 0) return skipped('conflicts_waiting')
  return resetHostCatalogForExactReplica({ authorityKey, reason: 'initial_host_assignment' })
}
