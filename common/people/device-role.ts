/** Which part this computer plays in its company. */
export type DeviceRoleState = {
  role: 'legacy' | 'host' | 'terminal' | 'unassigned'
  /** Owns the master data: the Host itself, or a computer of a company that manages no roles. */
  isHost: boolean
  deviceId: string
  hostDeviceId: string
  hostName: string
  hostAssignedAt: string
  managed: boolean
  requiresAdminAssignment: boolean
}
