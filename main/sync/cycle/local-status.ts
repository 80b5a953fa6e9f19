/*
 * Puts together how the exchange with the cloud stands, from stored settings, counts in the
 * database and the background status. `localSyncStatus` reads all this without waiting;
 * `syncStatus` sets the cloud's answer beside it and reads the local part anew once the answer or
 * the failure is there. The tenant context is noted before the wait and checked after it on both
 * paths, so that an answer isn't told under another company.
 */
import { storedRecord } from '../../../common/json'
import { shownDeviceRole } from '../../computer/role'
import { statement } from '../../database/statements'
import { normalizeCloudBaseUrl } from '../../frame/cloud-address'
import { messageOf } from '../../frame/failure'
import { programVersion } from '../../frame/program-version'
import { deviceFingerprint, getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { pendingReturns } from '../../returns/sync/sync'
import { serverRequest } from '../../server/request'
import { backgroundSyncStatus } from './status'

/**
 * An empty setting, or one that is no number, counts as revision 0.
 */
const revisionIn = (key: Parameters<typeof getSetting>[0]): number => Number(getSetting(key)) || 0

/** How far this computer's exchange with the cloud is, as it stands this very moment. */
export function localSyncStatus() {
  const background = backgroundSyncStatus()
  // Three counts in one statement. A SELECT without FROM gives exactly one row even if the tables
  // are empty, which is why the result may be asserted.
  const goods = statement<{ products: number; customers: number; purchases: number }>(
    state.db,
    `SELECT
       (SELECT count(*) FROM products WHERE active = 1 AND COALESCE(deleted_at, '') = '') AS products,
       (SELECT count(*) FROM customers WHERE active = 1) AS customers,
       (SELECT count(*) FROM purchase_list_items WHERE status IN ('open', 'ordered')) AS purchases`,
  ).get()!
  const apiUrl = normalizeCloudBaseUrl(getSetting('api_url'))
  return {
    ok: true as const,
    configured: apiUrl !== '',
    apiUrl,
    authenticated: getSetting('auth_token') !== '',
    lastSyncAt: getSetting('last_sync_at'),
    lastAttemptAt: getSetting('sync_last_attempt_at'),
    lastStatus: getSetting('sync_last_status') || 'never',
    lastError: getSetting('sync_last_error'),
    pendingSales: background.pendingSales,
    pendingReturns: pendingReturns(),
    pendingStockMovements: background.pendingStockMovements,
    background,
    returnsRevision: revisionIn('returns_cloud_revision'),
    returnsLastSyncAt: getSetting('returns_last_sync_at'),
    returnsLastError: getSetting('returns_last_sync_error'),
    productCount: goods.products,
    customerCount: goods.customers,
    purchaseCount: goods.purchases,
    deviceFingerprint: deviceFingerprint(),
    appVersion: programVersion(),
    cloudVersion: getSetting('sync_cloud_version'),
    catalogRevision: revisionIn('catalog_cloud_revision'),
    catalogLastSyncAt: getSetting('catalog_last_sync_at'),
    catalogLastError: getSetting('catalog_last_error'),
    deviceRole: shownDeviceRole(),
    hostMasterRevision: revisionIn('host_master_revision'),
    hostMasterSyncedAt: getSetting('host_master_synced_at'),
    lastPayload: storedRecord(getSetting('sync_last_payload')),
  }
}

export type LocalSyncStatus = ReturnType<typeof localSyncStatus>

/** The same, beside what the cloud says of the company's computers. Its silence is told, not thrown. */
export async function syncStatus() {
  const local = localSyncStatus()
  // No `error` here: that field sets a failed request apart from a missing login, as `cloud` is
  // null in both cases.
  if (!local.authenticated) return { local, cloud: null }
  const context = tenantRequestContext()
  try {
    const cloud = await serverRequest('/api/sync/status', { timeout: 20_000, retries: 1, cacheTtl: 5000 })
    assertTenantRequestContext(context)
    // Read a second time, because settings may have changed during a wait of up to 20 seconds per
    // try.
    return { local: localSyncStatus(), cloud }
  } catch (failure) {
    // If the check inside the `try` throws, it lands here as well. Without this second one a
    // change of company would be told as a failure of the cloud.
    assertTenantRequestContext(context)
    const error = messageOf(failure)
    // The failure covers the stored status only in this answer; no setting is written.
    return { local: { ...localSyncStatus(), lastError: error, lastStatus: 'error' }, cloud: null, error }
  }
}
