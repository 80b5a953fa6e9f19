import { type Fields, textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'

/** A technician's access to the open company; without one it is just `active` false. */
export type MaintenanceSessionState = {
  active: boolean
  /** Its time is over, and nobody has ended it yet. */
  expired?: boolean
  expiresAt?: string
  /** The company's account, as the cloud told it with the access. */
  subscription?: Fields
  tenantId?: string
  tenantName?: string
}

/** One that is over counts until it was ended: the settings are still the technician's. */
export const hasTechnician = (): boolean => state.databaseOpen && getSetting('maintenance_active') === '1'

export function maintenanceSessionState(): MaintenanceSessionState {
  if (!hasTechnician()) return { active: false }
  const expiresAt = getSetting('maintenance_expires_at')
  // Without an hour that can be read it lasts until somebody ends it.
  const expired = Date.parse(expiresAt) <= Date.now()
  return {
    active: !expired,
    expired,
    expiresAt,
    subscription: storedRecord(getSetting('maintenance_subscription')),
    tenantId: textOf(getSetting('maintenance_tenant_id')),
    tenantName: textOf(getSetting('maintenance_tenant_name')),
  }
}

/** Stands before whatever would change who is signed in here: the end of the access would undo it, or be lost. */
export function assertNoTechnician(): void {
  if (hasTechnician()) throw new Error('Encerre primeiro o acesso técnico pelo botão de manutenção no topo do sistema.')
}
