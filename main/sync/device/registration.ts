import { hostname } from 'node:os'
import { textOf } from '../../../common/fields'
import { isRecord } from '../../../common/json'
import type { DeviceRoleState } from '../../../common/people/device-role'
import { deviceSecurityPayload } from '../../computer/identity'
import { deviceRoleState, type RoleAssignment, saveDeviceRoleState } from '../../computer/role'
import { now } from '../../frame/clock'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { deviceFingerprint } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { assertCloudTenantResponse } from '../../server/own-company'
import { type CloudRecord, serverRequest } from '../../server/request'
import { localSyncStatus } from '../cycle/local-status'
import { syncHostMasterData } from '../people/host-master'

export type DeviceRegistration = CloudRecord & { deviceRole: DeviceRoleState }

/**
 * Makes this computer known to its company and takes over the part that it gets there. With a token of its own this comes
 * before the company is signed in, when nothing else can be exchanged yet.
 */
export async function registerCurrentAccountDevice({
  expectInitialHost = false,
  token = '',
} = {}): Promise<DeviceRegistration> {
  const context = tenantRequestContext()
  const headers = token ? { authorization: `Bearer ${token}` } : undefined
  const urgent = { timeout: 30_000, retries: 1, priority: 'interactive', headers } as const
  const answer = assertCloudTenantResponse(
    await serverRequest('/api/devices/register', {
      ...urgent,
      method: 'POST',
      body: deviceSecurityPayload({ name: hostname(), claimInitialHost: expectInitialHost }),
    }),
    'registro do computador',
  )

  let assignment: RoleAssignment | null = isRecord(answer.deviceRole) ? answer.deviceRole : null
  if (!assignment) {
    const path = `/api/sync/device-role?fingerprint=${encodeURIComponent(deviceFingerprint())}`
    const { deviceRole } = assertCloudTenantResponse(
      await serverRequest(path, { ...urgent, cacheTtl: 0 }),
      'papel Host/caixa',
    )
    if (isRecord(deviceRole)) assignment = deviceRole
  }
  if (expectInitialHost && assignment?.isHost !== true && !namesAnotherHost(assignment))
    assignment = firstHost(isRecord(answer.device) ? answer.device : {})

  assertTenantRequestContext(context)
  return { ...answer, deviceRole: assignment ? saveDeviceRoleState(assignment) : deviceRoleState() }
}

/** A company that already has its Host gets no second one, even when somebody registers it again. */
function namesAnotherHost(assignment: RoleAssignment | null): boolean {
  const host = textOf(assignment?.hostDeviceId)
  return host !== '' && host !== textOf(assignment?.deviceId ?? assignment?.device_id)
}

/** A new company's first computer is its Host, also while the cloud has not said so yet. */
function firstHost(device: CloudRecord): RoleAssignment {
  const id = textOf(device.id)
  if (!id) throw new Error('A conta foi criada, mas o Cloud não devolveu a identificação do primeiro computador Host.')
  appendRuntimeLog(
    `Primeiro computador protegido localmente como Host enquanto o Cloud conclui a atribuição inicial (${id}).`,
  )
  return {
    role: 'host',
    isHost: true,
    deviceId: id,
    hostDeviceId: id,
    hostName: textOf(device.name) || hostname(),
    hostAssignedAt: now(),
    assignmentLocked: true,
    changeRequiresPlatformAdmin: true,
  }
}

/** Asks the cloud for this computer's part, with an exchange of master data behind it. */
export async function deviceRoleNow() {
  const master = await syncHostMasterData()
  return { ok: true, deviceRole: deviceRoleState(), master, local: localSyncStatus() }
}

export function claimHost(): never {
  throw new Error(
    'A troca do computador Host e feita somente pelo administrador da plataforma, nos detalhes do cliente no Cloud.',
  )
}
