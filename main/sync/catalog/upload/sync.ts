/*
 * Runs one exchange of the shared catalog at a time for a company and turns its outcome into a
 * plain result. Callers that come during a run get the same promise. The role of the computer
 * decides which exchange is done, and the settings then keep the outcome for later. A failure is
 * logged and answered with ok false instead of being thrown.
 */
import { deviceRoleState } from '../../../computer/role'
import { now } from '../../../frame/clock'
import { messageOf } from '../../../frame/failure'
import { appendRuntimeLog } from '../../../frame/runtime-log'
import { getSetting, setSetting, setSettings } from '../../../frame/settings'
import { tenantContextChanged, tenantRequestContext } from '../../../frame/tenant-context'
import { missingRoute } from '../../../server/answer'
import type { CatalogPreflight } from './preflight'
import type { Totals } from './push-all'
import type { Replica } from './replica/replica'
import { exchangeAsHost } from './sync-host'
import { exchangeAsTerminal } from './sync-terminal'

export type CatalogSyncResult = Partial<Totals> & {
  ok: boolean
  skipped?: boolean
  reason?: string
  error?: string
  /** A terminal sends nothing. */
  pulledOnly?: boolean
  deviceRole?: string
  /** Products that the next run can still send. */
  pendingUploads?: number
  authority?: Replica
  preflight?: CatalogPreflight
  initialPull?: unknown
  local?: unknown
  currentRevision?: number
  /** Photos that were fetched. */
  images?: number
  supplierProductLinks?: unknown
}

let running: { key: string; result: Promise<CatalogSyncResult> } | null = null

const companyNow = () => JSON.stringify(tenantRequestContext())

/** The run under way, for those who must not start beside it. */
export const runningSharedCatalogSync = (): Promise<CatalogSyncResult> | null =>
  running && running.key === companyNow() ? running.result : null

/**
 * This does not stop a run; it only lets the next call start another one beside it.
 */
export function forgetCatalogSync(): void {
  running = null
}

/** Brings the shared catalog and this computer's into step: a Host sends, a terminal fetches. It never fails. */
export function syncSharedCatalog(): Promise<CatalogSyncResult> {
  const known = runningSharedCatalogSync()
  if (known) return known
  const started = { key: companyNow(), result: run() }
  running = started
  const forget = () => {
    // The comparison keeps an old run that ends late from clearing a newer one.
    if (running === started) running = null
  }
  started.result.then(forget, forget)
  return started.result
}

async function run(): Promise<CatalogSyncResult> {
  // Only the exact value 0 switches the exchange off; an unset setting leaves it on.
  if (getSetting('catalog_shared_enabled') === '0') return { ok: true, skipped: true, reason: 'disabled' }
  const context = tenantRequestContext()
  try {
    const result = deviceRoleState().role === 'terminal' ? await exchangeAsTerminal() : await exchangeAsHost()
    // A forced reconcile is cleared only after success, so a failed run leaves the wish standing.
    // A conflict warning is carried into the last error although the run succeeded.
    setSettings({
      catalog_force_reconcile: '0',
      catalog_last_sync_at: now(),
      catalog_last_error: getSetting('catalog_conflict_warning'),
      catalog_sync_supported: '1',
    })
    // The revision is read after the exchange, which may have moved it.
    return { ok: true, ...result, currentRevision: cursor() }
  } catch (error) {
    const message = messageOf(error)
    appendRuntimeLog(`Catálogo compartilhado: ${message}`)
    // What another company's exchange came to is nothing to this one.
    if (tenantContextChanged(context)) return { ok: false, skipped: false, reason: 'sync_error', error: message }
    const lacksCatalog = missingRoute(error) || oldCloud.test(message)
    setSetting('catalog_last_error', message)
    // This stays at 0 until a run succeeds and sets it back to 1.
    if (lacksCatalog) setSetting('catalog_sync_supported', '0')
    return {
      ok: false,
      skipped: lacksCatalog,
      reason: lacksCatalog ? 'cloud_update_required' : 'sync_error',
      error: message,
      currentRevision: cursor(),
    }
  }
}

/**
 * An empty or unreadable setting counts as revision 0.
 */
const cursor = () => Number(getSetting('catalog_cloud_revision')) || 0

/**
 * Clouds that answer with words instead of a recognizable missing route are known by these texts.
 */
const oldCloud = /catálogo compartilhado ainda não foi preparado|execute \/atualizarbanco|not found|rota/i
