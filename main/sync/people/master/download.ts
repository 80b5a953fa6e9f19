/*
 * Brings a terminal up to the Host's state while reporting progress to the PIN login. The settings
 * decide between the whole copy and the changes alone; only after either has succeeded is the copy
 * marked as ready and as read by this version. The tenant context taken at the start is asserted
 * again after the long waits, before the result is recorded or returned.
 */
import { positive } from '../../../../common/fields'
import { refreshFiscalStateFromCloud } from '../../../fiscal/mode/refresh'
import { Failure, messageOf } from '../../../frame/failure'
import { getSetting, setSettings } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../frame/tenant-context'
import { emitPinLoginSyncState } from '../../cycle/login-state'
import type { HostMasterSync } from '../host-master'
import { applyHostMasterSnapshot, type MasterApplied } from './apply'
import {
  assertCompatibleMasterContract,
  contractOf,
  hostMasterContract,
  type MasterState,
  revisionOf,
} from './contract'
import { pullHostMasterChanges } from './pull-changes'
import { wholeCopy } from './whole-copy'

/** A terminal's part: the Host's whole copy the first time, then what changed since. */
export async function downloadHostMasterData(master: MasterState): Promise<HostMasterSync> {
  const context = tenantRequestContext()
  emitPinLoginSyncState({
    status: 'syncing',
    message: 'Baixando configuracoes, funcionarios, clientes e fornecedores do Host...',
    progress: { stage: 'master_data', current: 0, total: 1, percent: 10 },
  })
  // Stricter than the takeover itself, which refuses only an explicit `false`: here a missing
  // value stops it too.
  if (master.ready !== true) throw hostStillSends()
  assertCompatibleMasterContract(contractOf(master))
  // Revision 0 makes `isRead` below false, so a changed contract or an unfinished copy leads to
  // the whole copy again.
  if (getSetting('host_master_contract') !== hostMasterContract || getSetting('host_master_ready') !== '1')
    setSettings({ host_master_revision: '0', host_master_ready: '0', catalog_force_reconcile: '1' })

  // What an older version of this program left out of the copy comes with no change.
  const { version } = state.desktop
  const isRead = getSetting('host_master_read_by') === version && revisionOf(getSetting('host_master_revision')) > 0
  // A whole copy counts as one change, however much it brought.
  const applied = isRead ? await changes() : { ...(await firstCopy(master)), changed: 1 }
  assertTenantRequestContext(context)
  // Stored is the form this program reads, even where the Host sent the older one that is also
  // understood.
  setSettings({ host_master_contract: hostMasterContract, host_master_ready: '1', host_master_read_by: version })
  const count = positive(getSetting('host_master_expected_product_count'))
  emitPinLoginSyncState({
    status: 'syncing',
    message: `Dados principais do Host recebidos. Preparando ${count} produto(s)...`,
    progress: { stage: 'master_data', current: 1, total: 1, percent: 100 },
  })
  const fiscal = await fiscalState()
  assertTenantRequestContext(context)
  return { ...applied, ok: true, pulled: true, fiscal }
}

const hostStillSends = () =>
  new Failure(
    'HOST_INITIAL_UPLOAD_PENDING',
    'O computador Host ainda não concluiu o primeiro envio completo da empresa. Aguarde a confirmação no Host antes de entrar neste caixa.',
  )

async function firstCopy(master: MasterState): Promise<MasterApplied> {
  // With `force` an old revision is no reason to skip; what remains is a copy without a snapshot
  // or a revision, which must not pass for success.
  const applied = await applyHostMasterSnapshot(await wholeCopy(master), { force: true })
  if (applied.skipped) throw hostStillSends()
  return applied
}

async function changes() {
  const { last, ...pulled } = await pullHostMasterChanges({
    what: 'dados do Host',
    request: { timeout: 60_000, retries: 1 },
  })
  // `last` is undefined when nothing came, and then adds no fields. `pulled` goes second so that
  // its final revision wins.
  return { ...last, ...pulled }
}

/** Whether notes are issued is no reason to keep anybody from selling. */
async function fiscalState(): Promise<{ ok: boolean; error?: string }> {
  try {
    await refreshFiscalStateFromCloud()
    return { ok: true }
  } catch (error) {
    return { ok: false, error: messageOf(error) }
  }
}
