/*
 * Holds the one updater status that the check, the download and the installation share. Each
 * change goes through tellStatus, which also pushes the new status to the page.
 */
import { messageOf } from '../../frame/failure'
import { programVersion } from '../../frame/program-version'
import { push } from '../../frame/push'
import type { OlderManifest } from './manifest'

export type OlderUpdaterStatus = {
  phase:
    | 'idle'
    | 'checking'
    | 'available'
    | 'current'
    | 'error'
    | 'downloading'
    | 'downloaded'
    | 'backup'
    | 'installing'
  currentVersion: string
  remoteVersion: string
  relation: 'newer' | 'older' | 'equal' | 'unknown'
  message: string
  progress: number
  downloadedPath: string
  manifest: OlderManifest | null
  checkedAt: string
  error: string
  bytesReceived?: number
  bytesTotal?: number
}

let current: Omit<OlderUpdaterStatus, 'currentVersion'> = {
  phase: 'idle',
  remoteVersion: '',
  relation: 'unknown',
  message: 'Verificação ainda não executada.',
  progress: 0,
  downloadedPath: '',
  manifest: null,
  checkedAt: '',
  error: '',
}

export const olderUpdaterStatus = (): OlderUpdaterStatus => ({ ...current, currentVersion: programVersion() })

/**
 * Fields that the patch leaves out keep their value: a new check does not forget the manifest or
 * downloadedPath. A currentVersion in the patch has no effect, since olderUpdaterStatus sets it
 * anew.
 */
export function tellStatus(patch: Partial<OlderUpdaterStatus>): OlderUpdaterStatus {
  current = { ...current, ...patch }
  const told = olderUpdaterStatus()
  push('v653:updater-status', told)
  return told
}

/**
 * Only phase, error and message change, so a download can be tried again with the manifest still
 * there.
 */
export function tellFailure(error: unknown, message = messageOf(error)): OlderUpdaterStatus {
  return tellStatus({ phase: 'error', error: messageOf(error), message })
}
