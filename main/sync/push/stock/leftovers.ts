import { deviceRoleState } from '../../../computer/role'
import { getSetting } from '../../../frame/settings'

/**
 * Whether products here that the cloud doesn't know are left over from before: a terminal sends none. Until it has read
 * the Host's catalog it can't tell.
 */
export const holdsLeftovers = (): boolean =>
  deviceRoleState().role === 'terminal' &&
  getSetting('catalog_force_reconcile') !== '1' &&
  Number(getSetting('catalog_cloud_revision')) > 0
