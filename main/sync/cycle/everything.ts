import { emitSyncedDataUpdated } from '../../changes/data-updated'
import { hydrateCompanyBootstrapFromCloud } from '../../company/bootstrap'
import { flushPendingBranding } from '../../company/record/upload'
import { shownDeviceRole } from '../../computer/role'
import { createInFlightGate } from '../../database/caches/in-flight-gate'
import { messageOf } from '../../frame/failure'
import { getSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { renewReceivingInBackground } from '../../payments/providers/receiving'
import { flushSupportOutbox } from '../../support/outbox'
import { pullSharedCatalogChanges } from '../catalog/download/pull'
import { pullAndApplyRemoteCommands } from '../commands/pull'
import { syncHostMasterData } from '../people/host-master'
import { syncLocalData } from '../push/local-data'

const oneAtATime = createInFlightGate()
const oneForcedAtATime = createInFlightGate()

const told = (error: unknown) => ({ ok: false as const, error: messageOf(error) })

/** Everything that this computer and the cloud owe each other. Whoever asks while it runs gets that run's result. */
export const synchronizeEverything = ({ forceFullSnapshot = true } = {}) => {
  const context = tenantRequestContext()
  return oneAtATime(JSON.stringify(context), async () => {
    const companyBootstrap = await hydrateCompanyBootstrapFromCloud({ timeout: 8000 }).catch(told)
    assertTenantRequestContext(context)
    const brandingSync = await flushPendingBranding().catch(told)
    assertTenantRequestContext(context)
    await renewReceivingInBackground()
    assertTenantRequestContext(context)
    const pushed = await syncLocalData({ forceFullSnapshot })
    assertTenantRequestContext(context)
    const support = await flushSupportOutbox().catch(told)
    assertTenantRequestContext(context)
    const commands = await doRemoteCommands()
    return { ...pushed, companyBootstrap, brandingSync, support, commands }
  })
}

/** What the company's other computers asked of this one; its effects travel back at once. */
async function doRemoteCommands() {
  const context = tenantRequestContext()
  const commands = await pullAndApplyRemoteCommands()
  assertTenantRequestContext(context)
  if (commands.applied) await syncLocalData()
  assertTenantRequestContext(context)
  return commands
}

/** The same, and then every product, person and rule is compared once more, because somebody asked for it. */
export const forceSynchronizeEverything = () => {
  const context = tenantRequestContext()
  return oneForcedAtATime(JSON.stringify(context), async () => {
    const outbound = await synchronizeEverything()
    const commands = await doRemoteCommands()
    const catalog = await pullSharedCatalogChanges({ forceFull: true, authoritativeStock: true })
    assertTenantRequestContext(context)
    const master = await syncHostMasterData()
    assertTenantRequestContext(context)
    const confirmation = await syncLocalData()
    assertTenantRequestContext(context)
    const update = emitSyncedDataUpdated({
      source: 'manual-force-sync',
      forced: true,
      applied: catalog.applied,
      removedLocalExtras: catalog.removedLocalExtras,
      scopes: ['products', 'stock', 'variations', 'combos', 'sales', 'customers'],
    })
    const role = shownDeviceRole()
    return { ok: true as const, forced: true as const, outbound, commands, catalog, master, confirmation, update, role }
  })
}

/** Once, when the start is over and the first operator has long begun to work. */
export const synchronizeAfterStart = async () => getSetting('auth_token') && synchronizeEverything()
