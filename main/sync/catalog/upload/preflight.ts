/*
 * Asks the cloud for the figures of its catalog, sets them beside the local ones and decides
 * whether the next pull can go on from its cursor. The tenant binding comes first, as its result
 * outranks the other reasons. The decision is returned and also kept in the settings, together
 * with the cloud's signature and counts.
 */
import { deviceFingerprint, getSetting, setSettings } from '../../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../../frame/tenant-context'
import { serverRequest } from '../../../server/request'
import { bindSharedCatalogTenant } from '../account-binding'
import { type CatalogStats, sharedCatalogLocalStats } from './stats'

export type CatalogPreflight = {
  ok: true
  /** The next pull must begin at the beginning. */
  forceFull: boolean
  /**
   * The first that applies, in this order; each but 'incremental' sets forceFull.
   */
  reason: 'tenant_or_upgrade' | 'forced' | 'invalid_cursor' | 'incremental'
  binding: ReturnType<typeof bindSharedCatalogTenant>
  local: CatalogStats
  remote: {
    total: number
    active: number
    deleted: number
    images: number
    currentRevision: number
    signature: string
  }
}

/**
 * How the cloud's catalog and this computer's stand to each other. How many products each has says nothing before both
 * have told what waits, so it is no reason for anything here.
 */
export async function sharedCatalogPreflight(): Promise<CatalogPreflight> {
  const context = tenantRequestContext()
  const binding = bindSharedCatalogTenant()
  const fingerprint = encodeURIComponent(deviceFingerprint())
  // Only the figures matter here, so it asks for a single row without its details and accepts no
  // cached answer.
  const answer = await serverRequest(
    `/api/sync/catalog/pull?fingerprint=${fingerprint}&since=0&limit=1&metadataOnly=1`,
    { timeout: 30_000, retries: 1, cacheTtl: 0, requireFresh: true },
  )
  // The tenant may have changed during the request; its answer must not reach the settings of
  // another.
  assertTenantRequestContext(context)
  // Missing, unreadable or negative figures become 0, which is why the two that decide are checked
  // separately below.
  const count = (name: string) => Math.max(0, Number(answer[name]) || 0)
  // Half an answer would say that the cloud is empty.
  if (![answer.activeCount, answer.currentRevision].every(value => Number.isFinite(Number(value ?? Number.NaN))))
    throw new Error('O Cloud enviou uma resposta incompleta do catálogo. A sincronização será repetida.')
  const remote = {
    total: count('totalCount'),
    active: count('activeCount'),
    deleted: count('deletedCount'),
    images: count('imageCount'),
    currentRevision: count('currentRevision'),
    signature: typeof answer.catalogSignature === 'string' ? answer.catalogSignature : '',
  }

  const local = sharedCatalogLocalStats()
  const cursor = Number(getSetting('catalog_cloud_revision')) || 0
  // A cursor ahead of the cloud can't be its own: with cursor 40, a local revision of 52 and the
  // cloud at 50, 52 > 50 gives 'invalid_cursor'.
  const reason = binding.reconcileRequired
    ? 'tenant_or_upgrade'
    : getSetting('catalog_force_reconcile') === '1'
      ? 'forced'
      : Math.max(cursor, local.maxRevision) > remote.currentRevision
        ? 'invalid_cursor'
        : 'incremental'
  const forceFull = reason !== 'incremental'
  // The flag outlives this call: until it is cleared elsewhere, the next preflight gives 'forced'
  // even if the first cause is gone.
  setSettings({
    ...(forceFull && { catalog_cloud_revision: '0', catalog_force_reconcile: '1' }),
    catalog_remote_signature: remote.signature,
    catalog_remote_active_count: remote.active,
    catalog_remote_total_count: remote.total,
  })
  return { ok: true, forceFull, reason, binding, local, remote }
}
