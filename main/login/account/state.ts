import { endTechnicianSession } from '../../support/technician/session'
import { maintenanceSessionState } from '../../support/technician/state'
import { type AccountStatus, refreshAccountRecord } from './record'

/** How the company's account stands, for whoever asks. A technician's access whose time is over ends with the question. */
export async function accountState({
  forceOnline = false,
  allowOffline = true,
  backgroundSync = true,
}: {
  forceOnline?: boolean
  allowOffline?: boolean
  backgroundSync?: boolean
} = {}): Promise<AccountStatus> {
  const isOver = maintenanceSessionState().expired
  if (isOver) endTechnicianSession('expired')
  const status = await refreshAccountRecord({
    allowOffline: !forceOnline && allowOffline !== false,
    backgroundSync: backgroundSync !== false,
  })
  return isOver ? { ...status, sessionRestored: true } : status
}
