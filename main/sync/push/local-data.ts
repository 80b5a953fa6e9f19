import { createInFlightGate } from '../../database/caches/in-flight-gate'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { pendingReturns, type ReturnsSync, syncProductReturns } from '../../returns/sync/sync'

type ReturnsPush = ReturnsSync | { ok: false; pending: number; error: string }
export type LocalPush = { ok: boolean; skipped?: boolean; error?: string; returns?: ReturnsPush }

const oneAtATime = createInFlightGate()

/** Sends what this computer did to the cloud; a call while one runs joins it. */
export async function syncLocalData(_options: { forceFullSnapshot?: boolean } = {}): Promise<LocalPush> {
  const context = tenantRequestContext()
  // TODO(sync): sales, stock and the till are not sent yet; they wait in the database.
  return oneAtATime(JSON.stringify(context), async () => ({
    ok: false,
    skipped: true,
    returns: await pushReturns(context),
  }))
}

/** What else is to be sent goes on without them. */
async function pushReturns(context: TenantRequestContext): Promise<ReturnsPush> {
  if (getSetting('operational_sync_enabled') === '0')
    return { ok: false, skipped: true, reason: 'operational_sync_disabled' }
  try {
    return await syncProductReturns()
  } catch (error) {
    assertTenantRequestContext(context)
    return { ok: false, pending: pendingReturns(), error: messageOf(error) }
  }
}

/** For work that is done whether or not the cloud hears of it now. */
export function syncLocalDataInBackground(options: { forceFullSnapshot?: boolean } = {}, pending = ''): void {
  syncLocalData(options).catch(error => {
    if (pending) appendRuntimeLog(`${pending}: ${messageOf(error)}`)
  })
}
