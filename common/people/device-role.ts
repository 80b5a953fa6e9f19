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
  /** For the page: it was the Host, and still has a workshop's records that no other computer knows. */
  endsWorkshop?: true
  /** For the page: others of the company sell, too, and may have what is looked for here. */
  isOneOfSeveral?: true
}

/** Why a forgotten PIN gets no new one here; empty where it does. A terminal has the Host's people, PINs included. */
export const pinRecoveryRefusal = ({ role, hostName }: Pick<DeviceRoleState, 'role' | 'hostName'>): string =>
  role === 'terminal'
    ? `Recupere o PIN no computador Host${hostName && ` (${hostName})`}. Este caixa recebe o novo PIN sozinho.`
    : ''
