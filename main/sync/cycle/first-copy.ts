import { deviceRoleState } from '../../computer/role'
import { getSetting } from '../../frame/settings'

/** A terminal sells only what the Host has: until its first whole copy is here, nobody works on it. */
export const awaitsFirstHostCopy = (): boolean =>
  deviceRoleState().role === 'terminal' && getSetting('initial_master_sync_completed') !== '1'

/**
 * Of a till that has worked before: the new Host's people and rules are here, and its catalog was read from the beginning.
 * At a new one somebody waits before the PIN screen, and sees it come.
 */
export const hasNewHostCopy = (): boolean =>
  awaitsFirstHostCopy() &&
  getSetting('initial_master_sync_completed_at') !== '' &&
  getSetting('host_master_ready') === '1' &&
  getSetting('catalog_force_reconcile') !== '1'
