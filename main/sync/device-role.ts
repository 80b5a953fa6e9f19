import type { DeviceRoleState } from '../../common/device-role'
import { isOwnerAdminRole } from '../../common/roles'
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
  const operator = state.currentOperator
  const manages = !!operator && (isOwnerAdminRole(operator.role) || operator.permissions.includes('*'))
  if (right && !manages && !operator?.permissions.includes(right))
    throw new Error('Seu funcionário não tem permissão para alterar este cadastro.')
  if (!right && operator && !manages)
    throw new Error(
      `Somente o proprietário ou administrador pode alterar ${label.trim().toLowerCase() || 'os dados mestres'}.`,
    )

  const role = deviceRoleState()
  if (role.role === 'terminal') {
    const host = role.hostName ? ` (${role.hostName})` : ''
    throw new Error(
      `${label} são gerenciados pelo computador Host${host}. Este caixa continua livre para vender, abrir turno e trabalhar offline.`,
    )
  }
  return role
}
