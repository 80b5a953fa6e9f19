import { byAnybody } from '../../access/guards'
import { ensureMaintenanceOperator } from './operator'
import { endTechnicianSession } from './session'
import { hasTechnician, maintenanceSessionState } from './state'

function sessionStatus() {
  const operator = ensureMaintenanceOperator()
  return { ...maintenanceSessionState(), operator: operator?.maintenance ? operator : null }
}

const endSession = () =>
  hasTechnician()
    ? { ...endTechnicianSession('manual'), active: false as const }
    : { ok: true as const, active: false as const }

/** Whoever sits at this computer ends a technician's access, also from the PIN screen. */
export const technicianChannels = byAnybody({
  'maintenance:status': sessionStatus,
  'maintenance:end': endSession,
})
