import { deviceRoleState } from '../../../computer/role'
import { getSetting } from '../../../frame/settings'

/**
 * Whether products that the cloud doesn't know will never get there: a terminal sends none, and what it has of them is from
 * the time before it was one. Until it has read the Host's catalog it can't tell.
 */
export const holdsLeftovers = (): boolean =>
  deviceRoleState().role === 'terminal' &&
  getSetting('catalog_force_reconcile') !== '1' &&
  Number(getSetting('catalog_cloud_revision')) > 0
