import { textOf } from '../../common/fields'
import type { DeviceRoleState } from '../../common/people/device-role'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { appendRuntimeLog } from '../frame/runtime-log'
import { getSetting, setSetting, setSettings } from '../frame/settings'
import { state } from '../frame/state'
import { awaitOtherHost } from './host-ids'

const roles = new Set<DeviceRoleState['role']>(['legacy', 'host', 'terminal', 'unassigned'])

/** The part that this computer plays, as the cloud last assigned it. */
export function deviceRoleState(): DeviceRoleState {
  const stored = (getSetting('device_role', 'legacy').trim() || 'legacy') as DeviceRoleState['role']
  const role = roles.has(stored) ? stored : 'legacy'
  return {
    role,
    isHost: role === 'host' || role === 'legacy',
    deviceId: getSetting('cloud_device_id'),
    hostDeviceId: getSetting('host_device_id'),
    hostName: getSetting('host_device_name'),
    hostAssignedAt: getSetting('host_assigned_at'),
    managed: role !== 'legacy',
    requiresAdminAssignment: role === 'unassigned',
  }
}

/** The same for the page, which leads people to where their records lie. */
export function shownDeviceRole(): DeviceRoleState {
  const role = deviceRoleState()
  const isTerminal = role.role === 'terminal'
  const has = (table: string) => statement(state.db, `SELECT 1 FROM ${table} LIMIT 1`).get() !== undefined
  return {
    ...role,
    // Only a Host takes cars and claims in.
    ...(isTerminal && (has('autoparts_work_orders') || has('autoparts_warranties')) && { endsWorkshop: true }),
    ...((isTerminal || has('host_history544')) && { isOneOfSeveral: true }),
  }
}

/** What the cloud says about this computer's part. Only the platform's administrator moves the Host. */
export type RoleAssignment = {
  role?: unknown
  isHost?: unknown
  hostDeviceId?: unknown
  deviceId?: unknown
  device_id?: unknown
  currentDeviceId?: unknown
  current_device_id?: unknown
  hostName?: unknown
  hostAssignedAt?: unknown
  assignmentLocked?: unknown
  changeRequiresPlatformAdmin?: unknown
  bootstrapRequired?: unknown
}

/**
 * Takes over the part that the cloud assigns. A Host owns the company's master data and never turns into a terminal by
 * an ordinary answer: that needs an assignment which names the new Host and is marked as the administrator's.
 */
export function saveDeviceRoleState(assignment: RoleAssignment): DeviceRoleState {
  const before = deviceRoleState()
  const named = textOf(assignment.role).toLowerCase()
  const role =
    assignment.isHost === true ? 'host' : named === 'terminal' || named === 'unassigned' ? named : ('legacy' as const)
  const hostDeviceId = textOf(assignment.hostDeviceId)
  const deviceId = textOf(
    assignment.deviceId ?? assignment.device_id ?? assignment.currentDeviceId ?? assignment.current_device_id,
  )
  const hostAssignedAt = textOf(assignment.hostAssignedAt)

  const previousHostId = before.hostDeviceId || before.deviceId
  const protectedAssignment = assignment.assignmentLocked === true && assignment.changeRequiresPlatformAdmin === true
  const adminTransferEvidence = protectedAssignment && hostDeviceId !== '' && hostAssignedAt !== ''
  const losesHost =
    before.isHost &&
    previousHostId !== '' &&
    (role === 'unassigned' ||
      !hostDeviceId ||
      (hostDeviceId !== previousHostId && !adminTransferEvidence) ||
      (role === 'terminal' && hostDeviceId === previousHostId))
  const terminalOfAnother =
    role === 'terminal' && protectedAssignment && deviceId !== '' && hostDeviceId !== '' && deviceId !== hostDeviceId
  if (losesHost && !terminalOfAnother) {
    setSetting('host_role_guard_last_blocked_at', now())
    setSetting(
      'host_role_guard_last_payload',
      JSON.stringify({
        previousRole: before.role,
        previousHostId,
        requestedRole: role,
        requestedHostId: hostDeviceId,
        protectedAssignment,
        adminTransferEvidence,
      }),
    )
    appendRuntimeLog(
      `Proteção do Host: alteração automática ignorada (${before.role}/${previousHostId} -> ${role}/${hostDeviceId || 'sem-host'}). A transferência exige confirmação do administrador da plataforma.`,
    )
    return before
  }

  state.db
    .transaction(() => {
      const newlyHost =
        assignment.bootstrapRequired === true ||
        before.role !== 'host' ||
        before.hostDeviceId !== hostDeviceId ||
        (before.hostAssignedAt !== '' && before.hostAssignedAt !== hostAssignedAt)
      if (role === 'host' && newlyHost) setSetting('host_bootstrap_pending544', '1')
      if (deviceId) setSetting('cloud_device_id', deviceId)
      setSetting('device_role', role)
      setSetting('host_device_id', hostDeviceId)
      setSetting('host_device_name', textOf(assignment.hostName))
      setSetting('host_assigned_at', hostAssignedAt)
      if (role === 'terminal' && (before.role !== 'terminal' || before.hostDeviceId !== hostDeviceId)) awaitHostCopy()
    })
    .immediate()
  return deviceRoleState()
}

/** A new Host's data replace everything that came from the former one, and its numbers mean other records. */
export function awaitHostCopy(): void {
  awaitOtherHost()
  setSettings({
    host_master_revision: '0',
    host_master_ready: '0',
    host_operators_ready: '0',
    host_operators_revision: '0',
    initial_master_sync_completed: '0',
    catalog_force_reconcile: '1',
  })
}

/**
 * Which computer: why a terminal may not change this. Its master data come from the Host, and a change would be
 * overwritten. Empty everywhere else.
 */
export function hostMasterRefusal(label: string): string {
  const { role, hostName } = deviceRoleState()
  if (role !== 'terminal') return ''
  const host = hostName ? ` (${hostName})` : ''
  return `${label} são gerenciados pelo computador Host${host}. Este caixa continua livre para vender, abrir turno e trabalhar offline.`
}

export function assertHostMasterWrite(label: string): void {
  const refusal = hostMasterRefusal(label)
  if (refusal) throw new Error(refusal)
}
