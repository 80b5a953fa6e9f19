import type { DeviceRoleState } from '../../common/device-role'
import { assertCurrentOperatorOwnerAdmin, currentOperatorIsOwnerAdmin } from '../access/rights'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'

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

/**
 * Stands before every change of master data: on a terminal such data come from the Host and would be overwritten.
 * With a right, its holders may change the record; without one, owners and administrators alone. Work that runs with
 * nobody logged in is the program's own.
 */
export function assertHostMasterWrite(label = 'dados mestres', right = ''): DeviceRoleState {
  if (right) {
    if (!currentOperatorIsOwnerAdmin() && !state.currentOperator?.permissions.includes(right))
      throw new Error('Seu funcionário não tem permissão para alterar este cadastro.')
  } else if (state.currentOperator)
    assertCurrentOperatorOwnerAdmin(`alterar ${label.trim().toLowerCase() || 'os dados mestres'}`)

  const role = deviceRoleState()
  if (role.role === 'terminal') throw new Error(hostManagedMessage(label, role))
  return role
}

/** The sentence that a terminal shows for what only the Host may change. */
export function hostManagedMessage(label: string, { hostName }: DeviceRoleState = deviceRoleState()): string {
  const host = hostName ? ` (${hostName})` : ''
  return `${label} são gerenciados pelo computador Host${host}. Este caixa continua livre para vender, abrir turno e trabalhar offline.`
}
