import { isRecord, recordOf } from '../../../common/json'
import { sharedRun } from '../../../common/shared-run'
import { checkOperatorSession } from '../../access/till/single-device'
import { recoverHistoryInBackground } from '../../changes/schedule'
import { deviceRoleState, saveDeviceRoleState } from '../../computer/role'
import { tellNewHost } from '../../credit/owner/tell-host'
import { Failure, messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { deviceFingerprint, getSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { missingRoute } from '../../server/answer'
import { assertCloudTenantResponse } from '../../server/own-company'
import { serverRequest } from '../../server/request'
import type { MasterState } from './master/contract'
import { downloadHostMasterData } from './master/download'
import { uploadHostMasterData } from './master/send/upload'
import { wholeCopy } from './master/whole-copy'

export type HostMasterSync = {
  ok: boolean
  skipped?: boolean
  reason?: string
  error?: string
  unchanged?: boolean
  pushed?: boolean
  pulled?: boolean
  changed?: number
  revision?: number
  [field: string]: unknown
}

const run = sharedRun<HostMasterSync>()

/** The exchange of master data that runs just now. */
export const runningHostMasterSync = run.current

/** Another company's exchange is none of this one's business. */
export const forgetHostMasterSync = run.forget

/**
 * One exchange of people, prices' neighbours and rules with the cloud: the Host sends, a terminal receives. Whoever needs
 * a change of their own to travel asks for a run `afterCurrent`; everybody else joins the one that runs.
 */
export async function syncHostMasterData({ afterCurrent = false } = {}): Promise<HostMasterSync> {
  const context = tenantRequestContext()
  const current = run.current()
  if (afterCurrent && current) {
    await current.catch(() => {})
    assertTenantRequestContext(context)
  }
  // Of several who waited the first starts the next one: it begins after the changes of them all.
  return run.join(exchange)
}

async function exchange(): Promise<HostMasterSync> {
  if (!getSetting('auth_token'))
    return { ok: false, skipped: true, reason: 'not_authenticated', deviceRole: deviceRoleState() }
  const context = tenantRequestContext()
  try {
    // It may send somebody home, and keeps nothing waiting.
    checkOperatorSession().catch(error => appendRuntimeLog(`Sessão do operador: ${messageOf(error)}`))
    // The whole copy comes only to who has an older one.
    const known = `fingerprint=${encodeURIComponent(deviceFingerprint())}&revision=${getSetting('host_master_revision') || 0}`
    const answer = assertCloudTenantResponse(
      await serverRequest(`/api/sync/device-role?${known}`, {
        timeout: 45_000,
        retries: 1,
        cacheTtl: 0,
        requireFresh: true,
      }),
      'papel Host/caixa',
    )
    assertTenantRequestContext(context)
    if (!isRecord(answer.deviceRole) && !isRecord(answer.master))
      throw new Failure(
        'HOST_MASTER_RESPONSE_INVALID',
        'O Cloud devolveu uma resposta incompleta sobre este computador. Nada foi alterado.',
      )
    const master: MasterState = isRecord(answer.master) ? answer.master : await wholeCopy({})
    assertTenantRequestContext(context)
    // Half an answer would make a terminal its own Host, and its books everybody's.
    const deviceRole = isRecord(answer.deviceRole) ? saveDeviceRoleState(answer.deviceRole) : deviceRoleState()
    const bootstrapRequired =
      recordOf(answer.deviceRole).bootstrapRequired === true || answer.bootstrapRequired === true
    tellNewHost()
    const result = deviceRole.isHost
      ? await uploadHostMasterData(master, { bootstrapRequired })
      : await downloadHostMasterData(master)
    if (deviceRole.isHost) recoverHistoryInBackground('Histórico do Host')
    return { ...result, deviceRole: deviceRoleState() }
  } catch (error) {
    assertTenantRequestContext(context)
    if (!missingRoute(error)) throw error
    // An older cloud knows no roles: each computer is its own Host.
    return {
      ok: true,
      skipped: true,
      reason: 'cloud_update_required',
      deviceRole: saveDeviceRoleState({ role: 'legacy' }),
    }
  }
}
