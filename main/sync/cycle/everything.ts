import { hydrateCompanyBootstrapFromCloud } from '../../access/company/bootstrap'
import { flushPendingBranding } from '../../access/company/record/upload'
import { createInFlightGate } from '../../database/caches/in-flight-gate'
import { messageOf } from '../../frame/failure'
import { getSetting } from '../../frame/settings'
import { tenantRequestContext } from '../../frame/tenant-context'
import { syncLocalData } from '../push/local-data'

const oneAtATime = createInFlightGate()

/** Everything that this computer and the cloud owe each other. */
export const synchronizeEverything = ({ forceFullSnapshot = true } = {}) =>
  oneAtATime(JSON.stringify([tenantRequestContext(), forceFullSnapshot]), async () => {
    const companyBootstrap = await hydrateCompanyBootstrapFromCloud({ timeout: 8000 })
    const branding = await flushPendingBranding().catch(error => ({ ok: false, error: messageOf(error) }))
    const pushed = await syncLocalData({ forceFullSnapshot })
    // TODO(sync): support messages and the commands of the company's other computers follow.
    return { ...pushed, companyBootstrap, branding }
  })

/** Once, when the start is over and the first operator has long begun to work. */
export const synchronizeAfterStart = async () => getSetting('auth_token') && synchronizeEverything()

/** Keeps the company's computers in step while the program runs. */
export function startBackgroundSyncController(): void {
  // TODO(sync): nothing runs in the background yet.
}
