import { deviceRoleState } from '../../computer/role'
import { processFiscalRetryQueue } from '../../fiscal/queue/run'
import { messageOf } from '../../frame/failure'
import { getSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { flushSupportOutbox } from '../../support/outbox'
import { forceSynchronizeEverything, synchronizeEverything } from '../../sync/cycle/everything'
import { localSyncStatus } from '../../sync/cycle/local-status'
import { accountState } from './state'

/**
 * Sends and receives because somebody asked for it. The cloud's answers themselves stay here: they hold the company's
 * people and its fiscal set-up.
 */
export async function syncNow({ forceFull = false }: { forceFull?: boolean } = {}) {
  const context = tenantRequestContext()
  const { catalog } = forceFull === true ? await forceSynchronizeEverything() : await ordinary()
  assertTenantRequestContext(context)
  const told = (error: unknown) => {
    assertTenantRequestContext(context)
    return { ok: false as const, error: messageOf(error) }
  }
  const fiscalRetry = await processFiscalRetryQueue({ limit: 1 }).catch(told)
  const support = await flushSupportOutbox().catch(told)
  const status = await accountState({ allowOffline: false, backgroundSync: false }).catch(told)
  assertTenantRequestContext(context)
  return {
    result: { ok: true, role: deviceRoleState(), local: localSyncStatus(), catalog },
    fiscalRetry,
    support,
    status: 'active' in status ? status : undefined,
    lastSyncAt: getSetting('last_sync_at'),
  }
}

async function ordinary() {
  const { ok } = await synchronizeEverything()
  if (!ok) throw new Error('Entre com o login da empresa para ativar este computador.')
  return { catalog: undefined }
}
