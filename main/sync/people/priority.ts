import { textOf } from '../../../common/fields'
import { emitSyncedDataUpdated } from '../../changes/data-updated'
import { deviceRoleState } from '../../computer/role'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { syncSavedOperators } from './confirm-operators'
import { type HostMasterSync, runningHostMasterSync, syncHostMasterData } from './host-master'
import { pullHostMasterChanges } from './master/pull-changes'
import { syncAccountOperators } from './operators'

/*
 * People, customers and rules change less often than sales, but a dismissed employee or a new PIN must be everywhere within
 * seconds: this runs beside the background cycle, which may be busy with thousands of products.
 */

const operatorsRevision = () => Number(getSetting('host_operators_revision')) || 0

export async function runPriorityMasterSync() {
  if (!state.databaseOpen || !getSetting('auth_token')) return { ok: true, skipped: true }
  const context = tenantRequestContext()
  const before = operatorsRevision()
  const { operators = 0 } = await syncAccountOperators({ required: true })
  assertTenantRequestContext(context)

  const { isHost } = deviceRoleState()
  if (isHost && getSetting('first_admin_pin_pending') === '1') return { ok: true, skipped: true }
  const result = isHost ? await shareMasterData() : await receiveMasterData()
  assertTenantRequestContext(context)
  if (!result.ok) throw new Error(textOf(result.error) || 'O Cloud ainda não confirmou os cadastros.')

  const changed = operatorsRevision() > before || (result.changed ?? 0) > 0 || result.pushed === true
  if (changed)
    emitSyncedDataUpdated({
      source: 'priority-master-sync',
      scopes: ['operators', 'customers', 'suppliers', 'categories', 'settings'],
    })
  return { ok: true, changed, operators }
}

const shareMasterData = (): Promise<HostMasterSync> =>
  getSetting('operator_sync_pending') === '1' ? syncSavedOperators() : syncHostMasterData()

const receiveMasterData = async (): Promise<HostMasterSync> =>
  runningHostMasterSync() ? { ok: true, skipped: true } : pullHostMasterChangesInBackground()

/** A terminal takes over what changed at the Host since it last asked. */
export async function pullHostMasterChangesInBackground(): Promise<HostMasterSync> {
  if (deviceRoleState().role !== 'terminal') return { ok: true, skipped: true, reason: 'host_is_source' }
  if (!(Number(getSetting('host_master_revision')) > 0) || getSetting('host_master_ready') !== '1')
    return syncHostMasterData()
  const pulled = await pullHostMasterChanges({
    what: 'sincronização em segundo plano',
    request: { timeout: 20_000, retries: 0, priority: 'background' },
  })
  if (pulled.changed > 0)
    emitSyncedDataUpdated({
      source: 'host-master-pull',
      appliedMasterChanges: pulled.changed,
      scopes: ['products', 'categories', 'customers', 'suppliers', 'operators', 'payment-methods', 'settings'],
    })
  return { ok: true, pulled: true, ...pulled }
}
