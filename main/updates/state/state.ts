import { programVersion } from '../../frame/program-version'
import { push } from '../../frame/push'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import type { ToldUpdateState, UpdateState } from '../records'

/** As every start begins. */
export const untouched: Omit<UpdateState, 'currentVersion'> = {
  status: 'idle',
  availableVersion: '',
  publishedVersion: '',
  relation: 'unknown',
  message: 'Aguardando verificação.',
  checkedAt: null,
  source: '',
  reason: '',
  error: '',
  mandatory: false,
  notes: '',
  publicUrl: '',
  installerAvailable: false,
  progress: 0,
  bytesReceived: 0,
  bytesTotal: 0,
}

let current = untouched

export const updateState = (): ToldUpdateState => ({
  ...current,
  currentVersion: programVersion(),
  dismissedVersion: dismissedVersion(),
})

/** What the patch doesn't name stays. The page hears of every change. */
export function setUpdateState(patch: Partial<UpdateState>): ToldUpdateState {
  current = { ...current, ...patch }
  const told = updateState()
  push('app:update-state', told)
  return told
}

/** The version whose notice somebody closed in the company that is open. */
function dismissedVersion(): string {
  try {
    return state.databaseOpen ? getSetting('update_dismissed_version') : ''
  } catch {
    // A notice too many is better than a download that ends here.
    return ''
  }
}
