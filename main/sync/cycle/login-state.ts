/*
 * Keeps the last state of a PIN login's synchronisation in the settings and pushes the whole of
 * it, summary and progress included, to the pages.
 */
import type { CompanyBootstrap } from '../../company/bootstrap'
import { now } from '../../frame/clock'
import { push } from '../../frame/push'
import { setSetting } from '../../frame/settings'

export type PinLoginSync = {
  status: 'syncing' | 'skipped' | 'completed' | 'offline' | 'error' | 'background'
  message: string
  operatorId?: number | null
  operatorName?: string
  sessionId?: number | null
  startedAt?: string
  finishedAt?: string
  error?: string
  progress?: { stage: string; current: number; total: number; percent: number }
  summary?: unknown
  companyBootstrap?: CompanyBootstrap
  fiscalState?: unknown
  fiscalRetry?: unknown
}

/** Tells the person at the gate how far the synchronisation of their login is. */
export function emitPinLoginSyncState<State extends PinLoginSync>(fields: State) {
  // `fields` come last, so an `at` among them replaces the current time.
  const login = { source: 'pin_login' as const, at: now(), ...fields }
  try {
    setSetting('pin_login_sync_last_status', login.status)
    // Times are written only when given, so a progress message without them leaves the earlier
    // ones. The error is written on each call, and a state without one clears it.
    if (login.startedAt) setSetting('pin_login_sync_last_attempt_at', login.startedAt)
    if (login.finishedAt) setSetting('pin_login_sync_last_at', login.finishedAt)
    setSetting('pin_login_sync_last_error', login.error ?? '')
  } catch {
    // The work that it tells of goes on.
  }
  push('sync:login-state', login)
  return login
}
