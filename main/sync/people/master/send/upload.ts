import { isRecord, recordOf } from '../../../../../common/json'
import { forgetHostIds } from '../../../../computer/host-ids'
import { deviceRoleState, saveDeviceRoleState } from '../../../../computer/role'
import { keepTold, receiptsSoFar } from '../../../../credit/owner/tell-host'
import { deviceFingerprint, getSetting, setSetting, setSettings } from '../../../../frame/settings'
import { state } from '../../../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../frame/tenant-context'
import { assertCloudTenantResponse } from '../../../../server/own-company'
import { serverRequest } from '../../../../server/request'
import { pullSharedCatalogChanges } from '../../../catalog/download/pull'
import { emitPinLoginSyncState } from '../../../cycle/login-state'
import type { HostMasterSync } from '../../host-master'
import { applyHostMasterSnapshot } from '../apply'
import { contractOf, hostMasterContract, type MasterState, revisionOf } from '../contract'
import { inheritFrom } from '../inherit'
import { forCompany } from '../turns'
import { wholeCopy } from '../whole-copy'
import { buildHostMasterTransfer } from './transfer'

/** The Host's part: what changed here goes to the cloud, and counts as sent when the cloud confirms it. */
export async function uploadHostMasterData(
  master: MasterState,
  { bootstrapRequired }: { bootstrapRequired: boolean },
): Promise<HostMasterSync> {
  const context = tenantRequestContext()
  const isCurrent = cloudHoldsThisHost(master)
  const hasSent = getSetting('host_master_row_state') !== ''
  if (getSetting('host_bootstrap_pending544') === '1' || (!hasSent && revisionOf(master.revision) > 0)) {
    // Its own copy is older than its books.
    if (!isCurrent || !hasSent) await takeOverCompany(master)
    if (bootstrapRequired) await tellTakenOver(revisionOf(master.revision))
    assertTenantRequestContext(context)
    beginAsHost()
  }

  // A new company's owner has no PIN yet; sent like this, the copy would count as its people, and nobody could choose one.
  if (getSetting('first_admin_pin_pending') === '1') return { ok: true, skipped: true, reason: 'first_pin_pending' }

  // A cloud that was put back from an older copy has lost what this Host believes to be there.
  const hasLostSome = revisionOf(master.revision) < revisionOf(getSetting('host_master_revision'))
  const received = receiptsSoFar()
  const transfer = await forCompany(() => buildHostMasterTransfer({ forceFull: !isCurrent || hasLostSome }))
  try {
    assertTenantRequestContext(context)
    setSetting('host_master_expected_product_count', transfer.productCount)
    if (!transfer.hasChanges && revisionOf(master.revision) > 0) {
      settle(revisionOf(master.revision))
      return { ok: true, skipped: true, unchanged: true, revision: revisionOf(master.revision) }
    }
    // Should the answer be lost, what the cloud then has is this computer's own.
    if (!hasSent) setSetting('host_master_row_state', '{"version":0}')
    const answer = assertCloudTenantResponse(
      await serverRequest('/api/sync/master', {
        method: 'POST',
        text: transfer.body,
        timeout: 180_000,
        retries: 1,
        priority: 'realtime',
      }),
      'envio do Host',
    )
    assertTenantRequestContext(context)
    if (isRecord(answer.deviceRole)) saveDeviceRoleState(answer.deviceRole)
    const { ready, revision } = recordOf(answer.master)
    if (ready !== true || !revisionOf(revision))
      throw new Error('O Cloud recebeu os dados, mas ainda não confirmou a primeira carga completa do Host.')

    await forCompany(transfer.confirm)
    keepTold(received)
    settle(revisionOf(revision))
    const { mode, changed, removed } = transfer
    return { ok: true, pushed: true, mode, changed, removed, revision: revisionOf(revision) }
  } catch (error) {
    transfer.giveBack()
    throw error
  }
}

const settle = (revision: number) =>
  setSettings({
    // What older versions sent was part of the customers' balances.
    host_master_sent_voucher: 0,
    host_master_revision: revision,
    host_operators_revision: revision,
    host_master_contract: hostMasterContract,
    host_master_ready: '1',
    host_operators_ready: '1',
  })

/** Another form of the data, another Host or half an upload: then everything is sent. */
const cloudHoldsThisHost = (master: MasterState): boolean =>
  master.ready === true &&
  contractOf(master) === hostMasterContract &&
  master.hostDeviceId === (deviceRoleState().hostDeviceId || deviceFingerprint())

/**
 * A computer that has just become the Host first takes over what the company has: else its own, perhaps empty, books would
 * become everybody's.
 */
async function takeOverCompany(master: MasterState): Promise<void> {
  if (!revisionOf(master.revision)) return
  const context = tenantRequestContext()
  if (master.ready !== true)
    throw new Error('A cópia da empresa ainda não está pronta. O novo Host aguardará para preservar os cadastros.')
  emitPinLoginSyncState({
    status: 'syncing',
    message: 'Recuperando clientes, funcionários e configurações da empresa no novo Host...',
  })
  const copy = await wholeCopy(master)
  await applyHostMasterSnapshot(copy, { force: true })
  assertTenantRequestContext(context)
  await pullSharedCatalogChanges({ forceFull: true })
  assertTenantRequestContext(context)
  inheritFrom(copy)
}

const tellTakenOver = (revision: number) =>
  serverRequest('/api/sync/host-bootstrap544', {
    method: 'POST',
    body: { fingerprint: deviceFingerprint(), revision },
    timeout: 20_000,
    retries: 0,
  })

/** From now on its own numbers count. Those of the former Host would mean other records. */
function beginAsHost(): void {
  state.db
    .transaction(() => {
      forgetHostIds()
      setSettings({ host_bootstrap_pending544: '0', host_history_cursor544: '' })
    })
    .immediate()
}
